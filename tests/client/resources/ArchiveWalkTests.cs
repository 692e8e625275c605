/*
 * Drives the managers with 600 random steps per seed and keeps a model of them in held, clones and
 * scene. Each step changes the managers and the model together, and Expected turns the model into
 * archive counts. After most steps AssertUsedOnesAreOpen checks a lower bound, since loads under
 * way and archives waiting to close may add to the real counts. Every 25th step Settle waits for
 * all callbacks and demands exact equality. At the end everything is given back and no archive may
 * remain open.
 */
using Stage;
using Stage.Scenes;
using VQ.AB;

namespace Client.Tests;

/// <summary>
/// Runs random loads, releases, clones and scene changes, and compares the reference counts with a simple model.
/// </summary>
public sealed class ArchiveWalkTests() : ArchiveTest(Sources())
{
    // Each template's dependencies. "5" cannot be opened, and "1" to "4" form cycles.
    private static readonly Dictionary<string, string[]> Needs = new()
    {
        ["0"] = [],
        ["1"] = ["0", "2"],
        ["2"] = ["0", "1", "3"],
        ["3"] = ["4"],
        ["4"] = ["3", "2"],
        ["5"] = ["0"],
        ["6"] = ["5", "0"],
        ["7"] = ["4", "6", "1"],
        ["arena"] = ["6"],
        ["camp"] = ["7"],
        ["icons"] = [],
    };
    private static readonly string[] Scenes = ["arena", "camp"];
    /// <summary>
    /// "nothing" has no content at all, and "5" is damaged by the test, so loads of these two must
    /// fail. "blade" and "shield" are pictures that share the archive "icons".
    /// </summary>
    private static readonly string[] Names = ["0", "1", "2", "3", "4", "5", "6", "7", "blade", "shield", "nothing"];

    /// <summary>
    /// The references expected on each asset: one for each successful load, and one more while the
    /// name has any clones.
    /// </summary>
    private readonly Dictionary<string, int> held = Names.ToDictionary(name => name, _ => 0);
    /// <summary>
    /// The object last received for each name. It may be out of date once held is 0, so Got
    /// compares it only while the name is held.
    /// </summary>
    private readonly Dictionary<string, StageObject> assets = [];
    private readonly List<(string Name, SceneObject Clone)> clones = [];
    /// <summary>
    /// One slot for each asynchronous load, counting how often its callback ran.
    /// </summary>
    private readonly List<int> calls = [];
    private string? scene;

    /// <summary>
    /// Writes Needs out as content, so that the packed dependencies and the model cannot differ.
    /// "3", for example, becomes a template whose Refrences1 is ["world/4"].
    /// </summary>
    private static (string, string)[] Sources()
    {
        static string Holder(string name) =>
            $$"""{ "VQ_SceneObjectRefrences": { "Refrences1": [{{string.Join(", ", Needs[name].Select(need => $"\"world/{need}\""))}}] } }""";
        return
        [
            ("pack.json", """{ "archives": { "icons": { "holds": ["icons/"] } } }"""),
            ("icons/blade.png", ""),
            ("icons/shield.png", ""),
            .. Needs.Keys.Where(name => name.Length == 1).Select(name => ($"world/{name}.template.json", Holder(name))),
            .. Scenes.Select(name => ($"{name}.scene.json", $$"""{ "objects": [{{Holder(name)}}] }""")),
        ];
    }

    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    [InlineData(3)]
    [InlineData(4)]
    public void Counts_balance_nothing_used_closes_and_in_the_end_all_is_closed(int seed)
    {
        // Done after packing and before the first load, so that "5" is a known archive that fails
        // to open. "6" needs it and must load all the same.
        File.WriteAllText(Packaged("5"), "damaged");
        Random random = new(seed);
        for (int step = 0; step < 600; step++)
        {
            string name = Names[random.Next(Names.Length)];
            // The values 6 and 7 both give back, which works against the loads piling up. A 4
            // without clones does nothing, and a 5 changes the scene one time in ten.
            switch (random.Next(8))
            {
                case 0:
                    Got(name, VQ_ResourceManager_AB.LoadAsset("Some/Folder/" + name, Kind(name)));
                    break;
                case 1:
                    LoadLater(name);
                    break;
                case 2:
                    // The second load overtakes the first, which may still be under way. Both must
                    // deliver the same object, and each counts as a reference.
                    LoadLater(name);
                    Got(name, VQ_ResourceManager_AB.LoadAsset(name, Kind(name)));
                    break;
                case 3:
                    Clone(name);
                    break;
                case 4 when clones.Count > 0:
                    Destroy(random.Next(clones.Count));
                    break;
                case 5 when random.Next(10) == 0:
                    ChangeScene(Scenes[random.Next(2)], random.Next(2) == 0);
                    break;
                case > 5:
                    GiveBack(name);
                    break;
            }
            if (random.Next(3) == 0)
                Frames(random.Next(4));
            if (step % 25 == 0)
                Settle();
            else
                AssertUsedOnesAreOpen();
        }
        // Clones have to go first: GiveBack refuses the last reference of a name that has clones,
        // so the loop below would not end.
        while (clones.Count > 0)
            Destroy(0);
        foreach (string name in Names)
            while (held[name] > 0)
                GiveBack(name);
        if (scene is not null)
            Resources.UnLoadSceneBundle(scene);
        scene = null;
        Settle();
        Assert.Equal((0, 0.0), (OpenFiles, Resources.Size));
        Assert.DoesNotContain(Log, line => line.Kind == LogKind.Exception);
    }

    private static int Kind(string name) => name is "blade" or "shield" ? 1 : 0;

    private void Got(string name, StageObject? asset)
    {
        // Exactly the damaged and the unknown name may fail.
        Assert.Equal(name is "5" or "nothing", asset == null);
        if (asset == null)
            return;
        if (assets.TryGetValue(name, out StageObject? known) && held[name] > 0)
            Assert.Same(known, asset);
        // The references must arrive in the order of Needs, with a gap where "5" is missing: "6"
        // yields just "0".
        if (asset is SceneObject template)
            Assert.Equal(
                Needs[name].Where(need => need != "5"),
                template.GetComponent<VQ_SceneObjectRefrences>()!.Refrences1.Where(o => o != null).Select(o => o!.Name)
            );
        held[name]++;
        assets[name] = asset;
    }

    private void LoadLater(string name)
    {
        // The slot exists before the load starts, so the callback finds it even if it runs at
        // once.
        int call = calls.Count;
        calls.Add(0);
        VQ_ResourceManager_AB.LoadAssetAsync(
            name,
            Kind(name),
            asset =>
            {
                calls[call]++;
                Got(name, asset);
            }
        );
    }

    private void Clone(string name)
    {
        if (Kind(name) == 1)
            return;
        SceneObject? clone = VQ_SceneObject_AB.CreateInstantiateLua(name);
        Got(name, clone == null ? null : Resources.LoadAsset<SceneObject>(name)); // a second reference, so that the model sees the template
        if (clone == null)
            return;
        // Must come before the clone is added to the list, as only the first clone of a name takes
        // a reference. Cloning "7" twice gives held 3: two loads and one for the clones.
        if (!clones.Exists(other => other.Name == name))
            held[name]++;
        clones.Add((name, clone));
    }

    private void Destroy(int index)
    {
        var (name, clone) = clones[index];
        clones.RemoveAt(index);
        VQ_SceneObject_AB.DestroyLua(clone);
        if (!clones.Exists(other => other.Name == name))
            held[name]--;
    }

    private void GiveBack(string name)
    {
        // The last clone releases the last reference.
        if (held[name] <= (clones.Exists(clone => clone.Name == name) ? 1 : 0))
            return;
        held[name]--;
        // Alternates between release by object and by name, so that both ways are mixed on the
        // same entry.
        if (held[name] % 2 == 0)
            Resources.UnloadAsset(assets[name]);
        else
            Resources.UnloadAsset(name);
    }

    private void ChangeScene(string next, bool later)
    {
        bool ready = false;
        if (later)
            Resources.LoadSceneAsync(next, () => ready = true);
        else
            Resources.LoadScene(next, () => ready = true);
        StepUntil(() => ready);
        SceneManager.LoadScene(next);
        Frames(2);
        Assert.Equal(next, SceneManager.ActiveScene.Name);
        // The old scene's archive is released once the new scene runs. If both are the same scene,
        // its archive briefly has two references and keeps one.
        if (scene is not null)
            Resources.UnLoadSceneBundle(scene);
        scene = next;
        // The scene change destroyed the clones without DestroyLua. GC then has to notice and
        // release each template once, however many clones it had.
        foreach (string name in clones.Select(clone => clone.Name).Distinct())
            held[name]--;
        clones.Clear();
        VQ_SceneObject_AB.GC();
    }

    /// <summary>The expected reference count of each archive, computed from what the test holds.</summary>
    private Dictionary<string, int> Expected()
    {
        Dictionary<string, int> counts = [];
        void Use(string archive)
        {
            if (archive == "5")
                return;
            // An archive takes one reference on each of its needs when first used, and none on
            // later uses, which also ends the recursion in cycles. With only "1" held, the counts
            // are 2 for "0", "1", "2" and "3", and 1 for "4". Since counting starts from what is
            // held, a cycle that nothing held leads to is expected to be closed.
            counts[archive] = counts.GetValueOrDefault(archive) + 1;
            if (counts[archive] == 1)
                foreach (string need in Needs[archive])
                    Use(need);
        }
        // An asset holds its archive once, whatever its own count. "blade" and "shield" together
        // give "icons" 2.
        foreach (string name in Names)
            if (held[name] > 0)
                Use(Kind(name) == 1 ? "icons" : name);
        if (scene is not null)
            Use(scene);
        return counts;
    }

    private void AssertUsedOnesAreOpen()
    {
        var open = Counts().Archives;
        foreach (var (name, count) in Expected())
            Assert.True(
                open.GetValueOrDefault(name) >= count,
                $"{name} has {open.GetValueOrDefault(name)} references, not {count}"
            );
    }

    private void Settle()
    {
        StepUntil(() => !calls.Contains(0), "the last callback");
        Frames(4);
        Assert.All(calls, times => Assert.Equal(1, times));
        var (entries, archives) = Counts();
        // "SpriteData" is an entry that the test did not load, so the model does not know it.
        Assert.Equal(
            held.Where(asset => asset.Value > 0).OrderBy(asset => asset.Key),
            entries.Where(entry => entry.Key != "SpriteData").OrderBy(entry => entry.Key)
        );
        Assert.Equal(Expected().OrderBy(archive => archive.Key), archives.OrderBy(archive => archive.Key));
        Assert.Equal(archives.Count, OpenFiles);
    }
}
