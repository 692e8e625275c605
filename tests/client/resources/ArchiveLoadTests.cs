/*
 * Loads assets and scenes by name from a small packed set and checks the counts that the managers
 * report for assets and archives. The base constructor packs the content anew for each test, as
 * xUnit makes one instance per test. Loads go through VQ_ResourceManager or the inherited
 * Resources, which share their entries, so what one loaded the other can release. A release lowers
 * the counts at once, but an archive at 0 stays listed until a later frame closes it, so tests
 * step frames before they expect it gone.
 */
using Stage;
using VQ.AB;
using VQ.Manager;

namespace Client.Tests;

/// <summary>
/// Tests which archive a name resolves to, reference counting, and when assets and archives are released.
/// </summary>
public sealed class ArchiveLoadTests()
    : ArchiveTest(
        ("pack.json", """{ "archives": { "mainatlas": { "holds": ["main/"] } } }"""),
        ("things/sword.template.json", """{ "SpriteRenderer": { "Sprite": "things/sword_tex" } }"""),
        ("things/sword_tex.png", ""),
        ("things/shield.template.json", "{}"),
        ("icons/Shield.png", ""),
        ("things/coin.template.json", "{}"),
        ("main/coin.png", ""),
        ("main/camp.png", ""),
        ("moves/run_clone@hero.asset.json", """{ "class": "AnimationClip" }"""),
        ("camp.scene.json", """{ "objects": [] }""")
    )
{
    /// <summary>
    /// Gives lines such as "1 sword", sorted as text. "mainatlas" is left out because it is opened
    /// at start-up and would otherwise turn up in each expected list.
    /// </summary>
    private string[] Open =>
        [
            .. Counts()
                .Archives.Where(archive => archive.Key != "mainatlas")
                .Select(archive => $"{archive.Value} {archive.Key}")
                .Order(),
        ];

    [Fact]
    public void Two_loads_share_an_entry_and_the_second_release_closes_the_archives()
    {
        // The folder and the capitals do not matter: both names lead to the entry "sword", whose
        // count becomes 2. The archive "sword" still has one reference, because the entry holds it
        // once.
        StageObject sword = VQ_ResourceManager.LoadAsset("UI/Icons/Sword", 0)!;
        Assert.Same(sword, VQ_ResourceManager.LoadAsset("sword", 0));
        Frames(2);
        Assert.Contains("\n2 | sword\n", Resources.ToString());
        Assert.Equal(["1 sword", "1 sword_tex"], Open);

        // The first release goes by name and the second by object, and both lower the same entry,
        // 2 to 1 to 0. "sword_tex" drops along with "sword", which was what needed it.
        Resources.UnloadAsset("UI/Icons/Sword");
        Assert.Equal(1, Counts().Assets["sword"]);
        Resources.UnloadAsset(sword);
        Assert.Equal(["0 sword", "0 sword_tex"], Open);
        Frames(2);
        Assert.Equal((0, false), (Open.Length, Counts().Assets.ContainsKey("sword")));
        // A destroyed object compares equal to null, so this shows that closing the archive leaves
        // the loaded template alive.
        Assert.True(sword != null);
    }

    [Theory]
    [InlineData("Run_Clone@Hero", 8, "1 run")]
    [InlineData("run_clone@hero", 99, null)] // only clips are looked for in the archive they were cut from
    [InlineData("sword_tex", 99, "1 sword_tex")]
    [InlineData("sword_tex", 3, null)]
    [InlineData("", 0, null)]
    [InlineData(null, 0, null)]
    public void A_load_holds_the_archive_of_its_name_and_kind_or_nothing(string? name, int kind, string? archive)
    {
        // Both passes use the same managers, so the release at the end of the first must bring
        // everything back to zero, or the second would count too much. A failed load passes null
        // to UnloadAsset, which has to accept it.
        foreach (bool later in new[] { false, true })
        {
            List<StageObject?> got = [];
            if (later)
                VQ_ResourceManager.LoadAssetAsync(name!, kind, got.Add);
            else
                got.Add(VQ_ResourceManager.LoadAsset(name!, kind));
            StepUntil(() => got.Count > 0);
            Frames(2);
            Assert.Equal(archive is not null, got.Single() != null);
            // SingleOrDefault throws if there are two or more, so this also checks that no further
            // archive was opened.
            Assert.Equal(archive, Open.SingleOrDefault());
            Resources.UnloadAsset(got[0]);
            Frames(2);
        }
    }

    [Theory]
    [InlineData("shield")]
    [InlineData("coin")] // its icon lies in an archive that is opened at start-up
    public void A_model_its_icon_and_the_icons_picture_may_share_a_name(string name)
    {
        // The three loads share one name but not one entry. They are given back by object, since a
        // name alone could not say which of them is meant.
        foreach (bool later in new[] { false, true })
        {
            List<StageObject?> got = [];
            foreach (int kind in new[] { 1, 0, 99 })
                if (later)
                    VQ_ResourceManager.LoadAssetAsync(name, kind, got.Add);
                else
                    got.Add(VQ_ResourceManager.LoadAsset(name, kind));
            StepUntil(() => got.Count == 3);
            Assert.True(got.Exists(one => one is Sprite) && got.Exists(one => one is SceneObject));
            got.ForEach(Resources.UnloadAsset);
            Frames(2);
            Assert.Empty(Open);
        }
    }

    [Fact]
    public void A_name_gives_back_what_was_loaded_last()
    {
        // The template ends up with two references and the icon with one. Both releases by name
        // must go to the template, loaded last; if one went to the icon, the template would keep a
        // reference and its archive would stay open.
        VQ_ResourceManager.LoadAsset("shield", 0);
        StageObject icon = VQ_ResourceManager.LoadAsset("shield", 1)!;
        VQ_ResourceManager.LoadAsset("shield", 0);
        Resources.UnloadAsset("shield");
        Resources.UnloadAsset("shield");
        Resources.UnloadAsset(icon);
        Frames(2);
        Assert.Empty(Open);
    }

    [Fact]
    public void An_asset_that_a_user_destroyed_is_loaded_again()
    {
        // Destroys the asset without telling the managers, whose entry then points to a dead
        // object. The next load must replace it, and the final count of 1 shows that references to
        // the dead ones are not carried over.
        PackagedResources.UnloadAsset(VQ_ResourceManager.LoadAsset("sword_tex", 5)!);
        StageObject? again = VQ_ResourceManager.LoadAsset("sword_tex", 5);
        Assert.True(again != null);
        PackagedResources.UnloadAsset(again!);
        VQ_ResourceManager.LoadAssetAsync("sword_tex", 5, asset => again = asset);
        // "again" already compares equal to null here, as its object was just destroyed, so the
        // wait ends when the callback brings a live one.
        StepUntil(() => again != null);
        Assert.Equal((1, "1 sword_tex"), (Counts().Assets["sword_tex"], Open.Single()));
    }

    [Fact]
    public void Archives_opened_at_the_start_and_the_sprite_table_survive_clearing()
    {
        VQ_ResourceManager.Clear();
        Assert.True(VQ_ResourceManager.IsAssetExist("coin") && VQ_ResourceManager.LoadAsset("coin", 5) != null);
        Assert.True(
            ObjectTable.OfType<SpriteDataAssetObject>().Exists(table => table.SpriteDataDictionary.ContainsKey("coin"))
        );
    }

    [Fact]
    public void Clearing_destroys_what_was_loaded_and_what_that_needed()
    {
        // The sprite is fetched through the template and never loaded by the test itself, so its
        // end shows that Clear reaches dependencies too.
        SceneObject sword = Resources.LoadAsset<SceneObject>("sword")!;
        Sprite look = sword.GetComponent<SpriteRenderer>()!.Sprite!;
        VQ_ResourceManager.Clear();
        Assert.True(sword == null && look == null);
    }

    [Fact]
    public void Archives_that_found_no_time_wait_and_go_when_there_is()
    {
        // At this setting three frames close nothing, and the released archives wait at 0. Loading
        // "sword_tex" takes its waiting archive back into use, so once the setting is 0 the other
        // two close and this one stays at 1.
        Host.TargetFrameRate = -1;
        Resources.UnloadAsset(Resources.LoadAsset<SceneObject>("sword"));
        Frames(3);
        Assert.Equal(["0 spritedata", "0 sword", "0 sword_tex"], Open);
        Resources.LoadAsset<Sprite>("sword_tex");
        Host.TargetFrameRate = 0;
        Frames(2);
        Assert.Equal(["1 sword_tex"], Open);
    }

    [Fact]
    public void Scene_loads_call_back_whatever_became_of_the_archive()
    {
        // Four names loaded in two ways make 8 callbacks, also for the unknown and the empty name.
        // "camp" is held by its two scene loads. "coin" has one reference from the sprite and two
        // from the scene loads of that name. Both sprites lie in "mainatlas", which Open leaves
        // out.
        int calls = 0;
        Resources.LoadAsset<Sprite>("coin");
        Resources.LoadAsset<Sprite>("camp"); // the scene's icon
        foreach (string name in new[] { "Camp", "nowhere", "coin", "" })
        {
            Resources.LoadScene(name, () => calls++);
            Resources.LoadSceneAsync(name, () => calls++);
        }
        StepUntil(() => calls == 8);
        Frames(2);
        Assert.Equal((8, "2 camp", 3), (calls, Open.Single(), Counts().Assets["coin"]));
    }

    [Fact]
    public void A_template_goes_back_with_its_last_clone_also_when_others_destroy_that()
    {
        // The test never unloads the template. Its single reference from LoadAsset passes to the
        // bookkeeping of the clones, which gives it back.
        SceneObject template = Resources.LoadAsset<SceneObject>("sword")!;
        SceneObject[] clones = [.. Enumerable.Range(0, 3).Select(_ => VQ_SceneObject_AB.InstantiateLua(template)!)];
        VQ_SceneObject_AB.DestroyLua(clones[0], 2f);
        // The clone with a delay of 2 seconds is no longer counted, though its time has not yet
        // come.
        Assert.Equal("[ VQ_SceneObject ]: Count 2\nsword\n\t\t2\n", VQ_SceneObject_AB.Dump());
        StageObject.DestroyNow(clones[1]);
        VQ_SceneObject_AB.Clear();
        // These frames stay just short of thirty seconds, and the template must still be held.
        Frames(1400);
        Assert.Equal(1, Counts().Assets["sword"]);
        Assert.Contains(Log, line => line.Text == "[ SceneObjectk ]: sword");
        Frames(200); // past thirty seconds
        Assert.Equal((0, "[ VQ_SceneObject ]: Count 0\n"), (Open.Length, VQ_SceneObject_AB.Dump()));
    }

    [Fact]
    public void Clones_made_by_name_hold_their_template_together()
    {
        // Two clones made at once and one made later share a single reference to the template.
        // Destroying all three releases it, which closes both archives.
        SceneObject?[] clones =
        [
            VQ_SceneObject_AB.CreateInstantiateLua("sword"),
            VQ_SceneObject_AB.CreateInstantiateLua("sword"),
            null,
        ];
        VQ_SceneObject_AB.CreateInstantiateAsyncLua("sword", clone => clones[2] = clone);
        StepUntil(() => clones[2] != null);
        Assert.Equal(1, Counts().Assets["sword"]);
        foreach (SceneObject? clone in clones)
            VQ_SceneObject_AB.DestroyLua(clone);
        Frames(2);
        Assert.Empty(Open);
    }

    [Fact]
    public void A_clone_whose_parent_is_gone_by_the_time_it_is_loaded_is_not_made()
    {
        // The parent is destroyed while the load is under way. The callback must still come, with
        // null, and the template must be released. As the template has a SpriteRenderer, finding
        // none shows that no stray clone was left.
        SceneObject window = new("window");
        List<SceneObject?> made = [];
        VQ_SceneObject_AB.CreateInstantiateAsyncLua("sword", window.Node, made.Add);
        StageObject.DestroyNow(window);
        StepUntil(() => made.Count > 0);
        Assert.True(made.Single() == null);
        Frames(2);
        Assert.Empty(Open);
        Assert.Empty(StageObject.FindAll<SpriteRenderer>());
    }

    [Fact]
    public void A_pool_holds_its_template_once_however_many_requests_created_it()
    {
        // No frame passes between the three requests. Each gets its own callback, but together
        // they take one reference.
        int calls = 0;
        for (int i = 0; i < 3; i++)
            VQ_CacheManager.GetInstance().CreateCacheAsync("sword", () => calls++);
        StepUntil(() => calls == 3);
        Assert.Equal(1, Counts().Assets["sword"]);
    }

    [Fact]
    public void Of_two_records_for_an_archive_the_last_with_dependencies_counts()
    {
        // For "a" the sizes are 1, 2 and 3, and the record of size 2 is the last with
        // dependencies, so it wins over the later one without. For "b" neither record has any, and
        // the first, of size 4, stays. "A" is unknown and gives 0, as names are compared with
        // their case here.
        static VQ_BundleInfo Record(string name, int size, params string[] needs) =>
            new()
            {
                bundleName = name,
                size = size,
                dependencies = needs,
            };
        VQ_Manifest_AB manifest = new()
        {
            bundles = [Record("a", 1, "x"), Record("a", 2, "y"), Record("a", 3), Record("b", 4), Record("b", 5)],
        };
        manifest.Init();
        Assert.Equal(
            (2, 4, 0),
            (manifest.GetBundleSize("a"), manifest.GetBundleSize("b"), manifest.GetBundleSize("A"))
        );
    }
}
