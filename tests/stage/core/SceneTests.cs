/*
 * Checks scene loading, unloading and activation, and the order of the notices they raise. The
 * constructor registers a source that builds a scene from its name, writes scene notices into the
 * same list as the probes' hooks, and loads "town" as the starting scene. After steps the host
 * until an operation is done and returns the lines that matter, so one string shows how hooks and
 * notices interleave.
 */
using Stage.Scenes;

namespace Stage.Tests;

public sealed class SceneTests : HostTest
{
    public SceneTests()
    {
        // Null means that the source does not know the scene. Otherwise the name is handed on to
        // Build, which may throw.
        Host.Scenes.Sources.Add(name => name == "missing" ? null : Host.Loads.Start(() => name, Build));
        SceneManager.SceneLoaded += (scene, mode) => Probe.Heard.Add($"loaded {scene.Name} {mode}");
        SceneManager.SceneUnloaded += scene => Probe.Heard.Add($"unloaded {scene.Name}");
        SceneManager.ActiveSceneChanged += (old, now) => Probe.Heard.Add($"active {old.Name}>{now.Name}");
        SceneManager.LoadScene("town");
        Frames(1);
        Probe.Take();
    }

    private static SceneObject[] Build(string name)
    {
        if (name == "broken")
            throw new InvalidDataException("on purpose");
        // The root is made detached, outside the active scene. Its created hook is heard only when
        // its own scene comes in, after the old one is unloaded in a single load.
        SceneObject root = SceneObject.Detached(name);
        root.AddComponent<Probe>();
        return [root];
    }

    private static string[] Loaded =>
        [.. Enumerable.Range(0, SceneManager.SceneCount).Select(i => SceneManager.GetSceneAt(i).Name)];

    private string After(AsyncOperation operation)
    {
        StepUntil(() => operation.IsDone);
        // Drops the hooks that are not compared here by their second word, so object names must
        // not contain spaces. Notices stay, because their second word is a scene name.
        Probe.Heard.RemoveAll(line =>
            line.Split(' ')[1] is "fixed" or "frame" or "late" or "enabled" or "disabled" or "started"
        );
        return Probe.Take();
    }

    [Fact]
    public void A_single_load_replaces_all_but_what_is_kept()
    {
        Probe kept = Probe.Awake("kept");
        Probe below = Probe.Awake("below", kept);
        StageObject.KeepAcrossScenes(kept);
        Scene town = SceneManager.ActiveScene;
        Probe.Take();
        Assert.Equal(
            "town destroyed, unloaded town, cave created, active town>cave, loaded cave Single",
            After(SceneManager.LoadSceneAsync("cave"))
        );
        // The child survives because the probe above it was kept, while the handle to the replaced
        // scene turns invalid.
        Assert.True(below != null && !town.IsValid);
        Assert.Equal(["cave"], Loaded);
    }

    [Fact]
    public void An_additive_scene_joins_and_goes_with_its_own_objects()
    {
        Assert.Equal(
            "cave created, loaded cave Additive",
            After(SceneManager.LoadSceneAsync("cave", SceneLoadMode.Additive))
        );
        Assert.Equal(["town", "cave"], Loaded);
        // New objects join the active scene, so the change of active scene between the two decides
        // which one is destroyed with the cave.
        SceneObject inTown = new();
        SceneManager.SetActiveScene(SceneManager.GetSceneByName("cave"));
        SceneObject inCave = new();
        Assert.Equal(
            "active town>cave, cave destroyed, active cave>town, unloaded cave",
            After(SceneManager.UnloadSceneAsync("cave"))
        );
        Assert.True(inTown != null && inCave == null);
    }

    [Fact]
    public void Loads_take_effect_in_their_order_and_a_held_one_waits()
    {
        SceneLoad held = SceneManager.LoadSceneAsync("held", SceneLoadMode.Additive);
        held.AllowSceneActivation = false;
        SceneManager.LoadSceneAsync("cave");
        SceneManager.LoadScene("chunk", SceneLoadMode.Additive);
        Frames(3);
        // The held load was asked for first but does not block the later ones, and the single load
        // does not cancel it.
        Assert.Equal(["cave", "chunk"], Loaded);
        // A held load stops at 0.9 and does not count as done until its activation is allowed.
        Assert.Equal((false, 0.9f), (held.IsDone, held.Progress));
        held.AllowSceneActivation = true;
        // Only the end is compared, as the list still holds the lines of the two earlier loads.
        Assert.EndsWith("loaded held Additive", After(held));
    }

    [Theory]
    [InlineData("missing")]
    [InlineData("broken")]
    public void A_load_that_fails_ends_its_wait_and_changes_nothing(string name)
    {
        // The operation must reach its done state even on failure, or code waiting for it would
        // hang. No hook or notice may be heard.
        Assert.Equal("", After(SceneManager.LoadSceneAsync(name)));
        Assert.Equal(["town"], Loaded);
        Assert.Equal(LogKind.Exception, Assert.Single(Log).Kind);
    }

    [Fact]
    public void An_unload_that_a_notice_asks_for_ends_too()
    {
        SceneManager.CreateScene("extra");
        AsyncOperation? second = null;
        // The second unload is requested while the first is still reporting its completion, and
        // must neither be lost nor stay unfinished.
        SceneManager.UnloadSceneAsync("extra").Completed += _ => second = SceneManager.UnloadSceneAsync("town");
        Frames(2);
        Assert.True(second!.IsDone && SceneObject.Find("town") == null);
    }

    [Fact]
    public void Loads_that_are_ready_together_finish_by_priority()
    {
        List<int> finished = [];
        // The priority is set only after Start has returned, so the finishing step must read it
        // late. The largest goes first, whatever the order of the starts.
        foreach (int priority in (int[])[0, 5, -1])
            Host
                .Loads.Start(
                    () => priority,
                    read =>
                    {
                        finished.Add(read);
                        return read;
                    }
                )
                .Priority = priority;
        StepUntil(() => finished.Count == 3);
        Assert.Equal([5, 0, -1], finished);
    }
}
