/*
 * Checks that the second loader answers requests in the right order and with fully linked assets,
 * including on failures, cycles and level changes. Most tests queue requests with Request, which
 * collects the answers in Got, then step frames or time and compare Got, OpenFiles and Complaints.
 * Several lower MaxLoader or set IsLoadingMainScene to hold work back, so that a particular queue
 * order can be seen. The last test mixes these operations at random and checks that no request
 * goes unanswered or is answered twice.
 */
using Stage;
using Stage.Scenes;
using VQ.Resource;

namespace Client.Tests;

/// <summary>Tests requests for assets, archives and scenes: their order, and that each one is answered.</summary>
public sealed class SecondLoaderLoadTests : SecondLoaderTest
{
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void An_asset_arrives_with_its_dependency_linked_whichever_entry_is_ahead(bool isAsync)
    {
        Request("Steel"); // Its asynchronous pass is still running when a synchronous one for the sword is done.
        Request("Sword", isAsync);
        Wait(2);
        Assert.Equal(["Steel", "Sword"], Got.Select(got => got.Name));
        Assert.True(ShowsSprite(Got[1].Object));
        // The link is recorded on the dependency: steel knows that sword uses it.
        Assert.Equal([Cache["sword.bundle"]!], Cache["steel.bundle"]!.ReferencedBy);
        Assert.Empty(Complaints);
    }

    [Fact]
    public void Dependencies_finish_first_even_if_their_entries_are_queued_behind()
    {
        // While this is set, the synchronous entries wait in the queue. Clearing it lets sword and
        // its dependency be handled in a single frame, so their order in the queue can't be hidden
        // by time passing.
        Loader.IsLoadingMainScene = true;
        Request("Sword", isAsync: false);
        Wait(2);
        Assert.Empty(Got);
        Loader.IsLoadingMainScene = false;
        Frames(1);
        Assert.True(ShowsSprite(Assert.Single(Got).Object) && Cache["steel.bundle"]!.HasReference);
        Assert.Empty(Complaints);
    }

    [Fact]
    public void Only_wanted_assets_are_loaded_and_a_request_at_any_later_frame_is_served()
    {
        // Each delay makes the second request meet the archive at another stage, from not yet
        // opened to fully loaded.
        for (int delay = 0; delay < 8; delay++)
        {
            Request("One");
            Frames(delay);
            // The entry is null while the archive isn't cached, and null also passes; only a
            // loaded Two fails.
            Assert.NotEqual(true, Cache["notes.bundle"]?["Two"]?.AssetValid);
            Request("Two");
            Wait(2);
            Assert.Equal(["1", "2"], Got.Select(got => ((TextAsset)got.Object!).Text));
            Assert.Equal(["notes"], OpenFiles);
            Got.Clear();
            // With a limit of 0 the level change empties the cache, so the next delay starts with
            // a closed archive again.
            Cache.PreferedCacheSize = 0;
            Loader.ReleaseOnLeaveLevel();
        }
    }

    [Fact]
    public void Archives_open_by_priority_and_those_with_dependencies_last()
    {
        // One loader at a time makes the opening order visible.
        Loader.MaxLoader = 1;
        Request("Sword", priority: 2);
        Request("Rock", priority: -1);
        Request("Rules", priority: 0);
        Request("One", priority: -1);
        Request("Two", priority: 1);
        List<string> opened = [];
        while (!Loader.IsFree)
        {
            Frames(1);
            // At most one new archive may appear per frame; SingleOrDefault throws if there are
            // two. Frames without one add an empty string, which is dropped below.
            opened.Add(OpenFiles.Except(opened).SingleOrDefault(""));
        }
        // Steel inherits priority 2 from Sword. Notes is first asked for at -1, then raised to 1
        // by Two, so it goes ahead of kept at 0 and rock at -1. Sword has the highest priority but
        // dependencies, so it comes last.
        Assert.Equal(["steel", "notes", "kept", "rock", "sword"], opened.Where(name => name != ""));
    }

    [Fact]
    public void A_loader_with_dependencies_is_queued_before_its_dependent_or_else_at_the_front()
    {
        // The added dependency makes ring1 go before sword. The queue grows from sword to axe,
        // sword, because axe has nothing depending on it and takes the front, and then to axe,
        // ring1, sword.
        Map.GetBundle("sword.bundle")!.DependsOn.Add("ring1.bundle");
        foreach (string name in new[] { "sword", "axe", "ring1" })
            Loader.AddLoader(name + ".bundle");
        List<string> queued = [];
        Loader.ForeachAndBreakWaitForDependLoaders(loader =>
        {
            queued.Add(loader.Name);
            // Returning false goes on to the next loader, so the whole queue is listed.
            return false;
        });
        Assert.Equal(["axe.bundle", "ring1.bundle", "sword.bundle"], queued);
    }

    [Fact]
    public void An_entry_waits_before_the_first_of_lower_priority_or_else_at_the_front()
    {
        Loader.IsLoadingMainScene = true;
        // One is alone at first. Rules finds nothing lower than 0 and goes to the front; Steel
        // goes before Rules, the first entry lower than 2. The wait keeps the entries arriving in
        // this order.
        foreach (var (name, priority) in new[] { ("One", 1), ("Rules", 0), ("Steel", 2) })
        {
            Request(name, isAsync: false, priority);
            Wait(1);
        }
        Loader.IsLoadingMainScene = false;
        Frames(2);
        // The order was Steel, Rules, One. The entry that moves into a finished one's place waits for a frame.
        Assert.Equal(["Steel", "One", "Rules"], Got.Select(got => got.Name));
    }

    [Fact]
    public void An_instance_is_made_after_the_first_of_lower_priority_or_else_last()
    {
        // These first requests set the priorities. The later ones pass none, yet Sword still goes
        // ahead of Axe, so its 2 is remembered. Axe finds nothing lower than 0 and goes last;
        // Sword goes right after Rock, the first one lower than 2.
        foreach (var (name, priority) in new[] { ("Rock", 0), ("Axe", 0), ("Sword", 2) })
        {
            Request(name, priority: priority);
            Wait(1);
        }
        Got.Clear();
        foreach (string name in new[] { "Rock", "Axe", "Sword" })
            Request(name);
        // One instance is made per frame, so three instances need three frames.
        Frames(3);
        Assert.Equal(["Rock", "Sword", "Axe"], Got.Select(got => got.Name));
    }

    /// <summary>
    /// Rock would be handed out as an instance and One as the asset itself, so both kinds are
    /// covered: the asset is loaded, but no reference is counted and nothing appears in the scene.
    /// </summary>
    [Theory]
    [InlineData("Rock")]
    [InlineData("One")]
    public void A_request_without_a_callback_loads_the_asset_but_hands_nothing_out(string name)
    {
        Resources.LoadAsset(name, null, 0, true);
        Wait(1);
        VQ_Asset asset = Cache[Map.GetBundleName(name)]![name]!;
        Assert.Equal((true, 0), (asset.AssetValid, asset.Reference));
        Assert.Empty(SceneManager.ActiveScene.GetRootObjects());
    }

    [Fact]
    public void One_instance_is_made_each_frame_and_pooled_ones_are_free()
    {
        Request("Rock");
        Request("Rock");
        Within(2, () => Got.Count > 0);
        Assert.Single(Got);
        Frames(1);
        var (first, second) = ((SceneObject)Got[0].Object!, Got[1].Object);
        Assert.NotSame(first, second);

        // The same object is given back twice on purpose. If it entered the pool twice, both
        // requests below would be answered at once and Got would hold 4.
        Resources.ReleaseAsset("Rock", first);
        Resources.ReleaseAsset("Rock", first);
        Frames(1);
        Assert.False(first.ActiveInHierarchy);
        Request("Rock");
        Request("Rock");
        // No frame has passed since the requests, so the third answer came straight from the pool.
        // The fourth request still waits for a new instance.
        Assert.Equal(3, Got.Count);
        Assert.True(Got[2].Object == first && first.ActiveInHierarchy);
    }

    [Fact]
    public void Callbacks_beyond_the_pool_and_the_budget_are_served_in_later_frames()
    {
        // Leaves exactly one rock in the pool.
        Resources.ReleaseAsset("Rock", Load("Rock"));
        Frames(1);
        Got.Clear();
        for (int i = 0; i < 3; i++)
            Loader.CacheManager.AddCallbackToDic("Rock", (string name, StageObject? rock) => Got.Add((name, rock)));
        Loader.CacheManager.DoEnqueueWaitting("rock.bundle", LoadPriority.Default, false, null);
        Frames(1);
        // The first frame serves one callback from the pool and one with a new instance; the third
        // has to wait for the next frame's instance.
        Assert.Equal(2, Got.Count);
        Frames(1);
        Assert.Equal(3, Got.Count);
    }

    [Fact]
    public void A_cycle_of_archives_loads_with_a_single_loader_and_is_linked()
    {
        // With a single loader, an archive that held its place while waiting for its dependencies
        // would block the cycle forever.
        Loader.MaxLoader = 1;
        Request("Second", isAsync: false);
        Request("Third", isAsync: false);
        Assert.True(ShowsSprite(Load("First", isAsync: false)));
        Wait(1);
        Assert.All(Got, got => Assert.True(ShowsSprite(got.Object)));
        // Each ring is used by exactly one other, so a link recorded twice or not at all fails
        // here.
        Assert.All([1, 2, 3], ring => Assert.Single(Cache[$"ring{ring}.bundle"]!.ReferencedBy));
        Assert.Empty(Complaints);
    }

    /// <summary>
    /// The level change happens while the loader is still calling back for the rings, and none of
    /// the three may be closed by it.
    /// </summary>
    [Fact]
    public void A_level_change_from_the_callback_of_a_cycle_leaves_it_whole()
    {
        foreach (string ring in new[] { "ring1.bundle", "ring2.bundle", "ring3.bundle" })
            Loader.PreloadBundle(ring, (_, _) => Loader.ReleaseOnLeaveLevel(), LoadPriority.Default, true, true);
        Wait(1);
        Assert.Equal(["ring1", "ring2", "ring3"], OpenFiles);
    }

    /// <summary>
    /// The damaged file is in turn the asset's own archive, its dependency and another member of a
    /// cycle. In each case the request must end with null and not wait for good.
    /// </summary>
    [Theory]
    [InlineData("Sword", "sword.bundle", true)]
    [InlineData("Sword", "steel.bundle", false)]
    [InlineData("First", "ring3.bundle", true)]
    public void A_dead_link_answers_null_and_the_next_request_tries_again(string asset, string damaged, bool isAsync)
    {
        Download(damaged, "damaged");
        Assert.Null(Load(asset, isAsync));
        // The null answer comes only after about 30 seconds, when the loader gives up.
        Assert.InRange(Time.Now, 30, 32);
        Wait(1);
        Assert.Single(Complaints, "#BundleLoader#dead link: " + damaged);
        Assert.True(Loader.IsFree);
        // Steel may stay open, as it is sound when only sword is damaged. Nothing else may be left
        // behind.
        Assert.Empty(OpenFiles.Except(["steel"]));

        Resources.FixRes();
        Assert.True(ShowsSprite(Load(asset, isAsync)));
    }

    /// <summary>
    /// In order: an empty name, a name that differs only in case, an archive whose dependency isn't
    /// in the map, and an asset the map lists but the archive lacks. The last gives null without a
    /// complaint.
    /// </summary>
    [Theory]
    [InlineData("", "#LoadAsset# asset name is null or empty !!!")]
    [InlineData("sword", "#LoadAsset# Can not find bundle,assetName =sword")]
    [InlineData("Rock", "#PreloadBundle#Cannot find bundle:gone.bundle")]
    [InlineData("Three", null)]
    public void What_the_map_or_the_archive_lacks_answers_null_each_time(string asset, string? error)
    {
        // Both changes to the map are made for all four cases, but each matters only to the case
        // that asks for Rock or Three.
        Map.GetBundle("rock.bundle")!.DependsOn.Add("gone.bundle");
        Map.RegisterBundleAsset("Three", "notes.bundle", 0, false, false);
        Assert.Null(Load(asset));
        // The second request must fail in the same way, which shows that the first left no pending
        // state behind; hence two equal complaints.
        Assert.Null(Load(asset));
        Assert.Equal(error is null ? [] : [error, error], Complaints);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_scene_loads_with_its_dependencies_whose_assets_can_be_requested_meanwhile(bool isAsync)
    {
        int calls = 0;
        Resources.LoadScene("Camp", () => calls++, isAsync, SceneLoadMode.Single, 0);
        // Steel is already on its way as the scene's dependency, so this request joins a load in
        // progress and must still get its own answer.
        Request("Steel");
        Assert.True(Loader.MainSceneLoading);
        Wait(2);
        Assert.Equal((1, false), (calls, Loader.MainSceneLoading));
        Assert.True(ShowsSprite(SceneObject.Find("Anvil")) && Assert.Single(Got).Object is Texture2D);

        Resources.LoadScene("Camp", () => calls++, isAsync, SceneLoadMode.Single, 0);
        // The scene is already loaded, so the callback runs inside the call, without a frame in
        // between.
        Assert.Equal(2, calls);
        LoadScene("Cave", isAsync: isAsync);
        LoadScene("Camp", isAsync: isAsync);
        Assert.Equal("Camp", SceneManager.ActiveScene.Name);
        Assert.Empty(Complaints);
    }

    /// <summary>
    /// Camp fails because its dependency is damaged. Lost fails later: its archive opens, but holds
    /// no scene of that name. In both cases the active scene's name stays empty and the loading
    /// state must end.
    /// </summary>
    [Theory]
    [InlineData("Camp", true)]
    [InlineData("Lost", true)]
    [InlineData("Lost", false)]
    public void A_scene_that_cannot_load_calls_back_and_ends_the_loading_state(string scene, bool isAsync)
    {
        Download("steel.bundle", "damaged");
        Map.RegisterBundleAsset("Lost.stage", "cave.stage.bundle", 0, false, false);
        LoadScene(scene, isAsync: isAsync);
        Assert.Equal(("", false), (SceneManager.ActiveScene.Name, Loader.MainSceneLoading));
    }

    [Fact]
    public void A_level_change_at_any_frame_drops_old_callbacks_serves_new_ones_and_leaks_no_archive()
    {
        Cache.PreferedCacheSize = 0;
        for (int delay = 0; delay < 10; delay++)
        {
            Request("Sword");
            Frames(delay);
            // The first request may have been answered during the delay. Clearing here leaves room
            // for the second answer only, so an old callback that survives the level change makes
            // Assert.Single fail.
            Got.Clear();
            Loader.ReleaseOnLeaveLevel();
            Request("Sword");
            Wait(2);
            Assert.True(ShowsSprite(Assert.Single(Got).Object));
            Assert.Equal(["steel", "sword"], OpenFiles);
            // Together with the limit of 0 this empties the cache before the next delay.
            Loader.ReleaseOnLeaveLevel();
        }
        Assert.Empty(Complaints);
    }

    /// <summary>
    /// The seed fixes the random sequence and is also the number of loaders. Seed 1 never fills the
    /// cache; the other two collect as eagerly as possible.
    /// </summary>
    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    [InlineData(3)]
    public void In_a_random_mix_every_request_since_the_last_level_change_gets_a_whole_asset(int seed)
    {
        string[] names = ["One", "Two", "Rules", "Steel", "Sword", "Axe", "Rock", "First", "Second", "Third"];
        Random random = new(seed);
        // Holds the steps whose request still awaits its answer. A level change clears it, since
        // callbacks from before it must not run any more.
        HashSet<int> unanswered = [];
        Cache.PreferedCacheSize = seed == 1 ? int.MaxValue : 0;
        Loader.MaxLoader = seed;
        for (int step = 0; step < 1500; step++)
            Act(step);
        // Gives the requests of the last steps time to finish before the final checks.
        Wait(20);
        Assert.Empty(Complaints);
        Assert.Empty(unanswered);
        // An archive opened twice would be listed twice.
        Assert.Equal(OpenFiles.Distinct(), OpenFiles);

        void Act(int id)
        {
            bool isAsync = random.Next(2) == 0;
            string name = names[random.Next(names.Length)];
            // Of 40 draws, one is a level change, one a long wait, one a collection, three preload
            // an archive (3 to 5), fourteen load an asset (6 to 19) and twenty let a frame pass.
            switch (random.Next(40))
            {
                case 0:
                    // Cleared before the call, so that an old callback running during the level
                    // change is caught as well.
                    unanswered.Clear();
                    Loader.ReleaseOnLeaveLevel();
                    break;
                case 1:
                    Wait(16);
                    break;
                case 2:
                    Cache.ForceGC();
                    break;
                case < 6:
                    unanswered.Add(id);
                    Loader.PreloadBundle(
                        Map.GetBundleName(name),
                        (_, archive) => Answer(id, archive),
                        0,
                        isAsync,
                        id % 2 == 0
                    );
                    break;
                case < 20:
                    // Added before the call, because a pooled instance can be answered inside it.
                    unanswered.Add(id);
                    Resources.LoadAsset(name, (_, asset) => Use(id, name, asset), random.Next(-1, 3), isAsync);
                    break;
                default:
                    Frames(1);
                    break;
            }
        }

        // Remove returns false for a second answer or for one dropped by a level change, so either
        // fails here, with the step that asked for it.
        void Answer(int id, StageObject? result) => Assert.True(unanswered.Remove(id) && result != null, $"step {id}");

        void Use(int id, string name, StageObject? asset)
        {
            Answer(id, asset);
            // Rock is the one instance without a sprite to check; assets that aren't scene objects
            // pass too.
            Assert.True(asset is not SceneObject || name == "Rock" || ShowsSprite(asset), $"step {id}: {name}");
            Resources.ReleaseAsset(name, asset);
            // About one answer in 40 changes the level from inside the callback, while the loader
            // is still busy handing out results.
            if (random.Next(40) != 0)
                return;
            unanswered.Clear();
            Loader.ReleaseOnLeaveLevel();
        }
    }
}
