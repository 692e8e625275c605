/*
 * Checks when the second loader's cache lets archives go and what survives. The tests load and
 * release assets through helpers of the base class, move time on with Wait, and trigger a release
 * by a due collection, ForceGC or a level change. They then look at the cached entries, the open
 * files and whether sprites still show. The preferred size steers most of them: at 0 the cache
 * counts as full as soon as it holds anything.
 */
using Stage;
using Stage.Scenes;

namespace Client.Tests;

/// <summary>Tests what collections and level changes release, and that it can be loaded again.</summary>
public sealed class SecondLoaderCacheTests : SecondLoaderTest
{
    [Fact]
    public void A_full_cache_keeps_what_is_handed_out_and_releases_it_with_its_dependencies_afterwards()
    {
        // With a limit of 0 only the handed-out sword can be what keeps its archive, and through
        // it steel, in the cache.
        Cache.PreferedCacheSize = 0;
        Map.GetBundle("sword.bundle")!.m_CanReleased = false;
        StageObject? sword = Load("Sword");
        Wait(16);
        Resources.ReleaseAsset("Rules", Load("Rules"));
        Wait(6);
        // The three are sword, its dependency steel, and kept, which holds Rules.
        Assert.True(ShowsSprite(sword) && Cache.CachedBundleCount == 3);

        Resources.ReleaseAsset("Sword", sword);
        Wait(16);
        Load("Rock"); // Only a new archive makes a collection due.
        Frames(2);
        Assert.Equal(["kept", "rock"], OpenFiles);
        Assert.Equal(Map.GetBundle("kept.bundle")!.m_Size + Map.GetBundle("rock.bundle")!.m_Size, Cache.CachedSize);
        // Stage objects compare equal to null once destroyed, so the old sword is gone although
        // the variable still refers to it. Loading it again must bring back its dependency too.
        Assert.True(sword == null && ShowsSprite(Load("Sword")));
        Assert.Empty(Complaints);
    }

    /// <summary>
    /// ReleaseAsset is never called here; destroying the instance has to be enough to free its
    /// archive.
    /// </summary>
    [Fact]
    public void An_instance_that_is_destroyed_instead_of_given_back_keeps_nothing_cached()
    {
        StageObject.DestroyNow(Load("Rock"));
        Wait(16);
        Cache.ForceGC();
        Assert.Null(Cache["rock.bundle"]);
    }

    [Fact]
    public void Exactly_at_the_preferred_size_only_a_level_change_releases_and_it_ignores_handed_out_objects()
    {
        Resources.ReleaseAsset("One", Load("One"));
        Wait(16);
        // After Rock is loaded the cache is exactly at its limit, and a collection needs more than
        // that.
        Cache.PreferedCacheSize = (int)Cache.CachedSize + Map.GetBundle("rock.bundle")!.m_Size;
        Load("Rock");
        Wait(6);
        Assert.Equal(2, Cache.CachedBundleCount);

        Load("One");
        // One has just been handed out again, but a level change pays no heed to that. Without
        // notes the cache is below its limit, and rock stays.
        Loader.ReleaseOnLeaveLevel();
        Assert.Equal(["rock"], OpenFiles);
        Assert.Null(Cache["notes.bundle"]);
    }

    [Fact]
    public void A_collection_waits_for_the_minimal_interval()
    {
        (Cache.PreferedCacheSize, Cache.MinimalGCInterval) = (0, 30f);
        Resources.ReleaseAsset("One", Load("One"));
        // 25 seconds is short of the interval of 30; the 6 after it bring the total to 31.
        Wait(25);
        Assert.Equal(1, Cache.CachedBundleCount);
        Wait(6);
        Assert.Equal(0, Cache.CachedBundleCount);
    }

    /// <summary>
    /// Rock is never given back, so only the level change can have cleared its count. Rules lies in
    /// a permanent archive, which stays open even at a limit of 0.
    /// </summary>
    [Fact]
    public void A_level_change_stops_counting_instances_and_never_releases_a_permanent_archive()
    {
        Load("Rock");
        Loader.ReleaseOnLeaveLevel();
        Wait(16);
        Cache.ForceGC();
        Assert.Null(Cache["rock.bundle"]);

        Load("Rules");
        Cache.PreferedCacheSize = 0;
        Loader.ReleaseOnLeaveLevel();
        Assert.Equal(["kept"], OpenFiles);
    }

    [Fact]
    public void An_archive_that_was_closed_early_keeps_its_assets_and_opens_again_when_needed()
    {
        StageObject? one = Load("One");
        Load("Steel");
        LoadScene("Camp");
        LoadScene("Cave");
        Wait(16);
        Cache["camp.stage.bundle"]!.ReleaseArchive(forceRelease: true);
        Load("Rock");
        Wait(1);
        // The notes archive is already closed here while One lives on. Loading Two has to open it
        // again without replacing or destroying One.
        Assert.Equal(["cave.stage", "rock", "steel"], OpenFiles);
        Assert.Same(one, Load("One"));
        Assert.True(Load("Two") != null && one != null);

        // Both the scene's archive and its dependency have now been closed by force, so the second
        // visit must reopen both.
        Cache["steel.bundle"]!.ReleaseArchive(forceRelease: true);
        LoadScene("Camp");
        Assert.True(ShowsSprite(SceneObject.Find("Anvil")));
        Assert.Empty(Complaints);
    }

    [Fact]
    public void An_additive_scene_marks_its_archive_as_the_main_one_only_when_it_has_to_open_it()
    {
        LoadScene("Cave", SceneLoadMode.Additive);
        Assert.True(Cache["cave.stage.bundle"]!.IsMainSceneBundle);
        SceneManager.UnloadSceneAsync("Cave");
        Frames(1);
        // The scene was unloaded but its archive is still cached, so this load needn't open it and
        // the mark is not set again.
        LoadScene("Cave", SceneLoadMode.Additive);
        Assert.False(Cache["cave.stage.bundle"]!.IsMainSceneBundle);
    }

    [Fact]
    public void Collections_keep_what_a_loaded_scene_uses_even_if_its_archive_is_not_the_main_one()
    {
        foreach (string name in new[] { "camp.stage.bundle", "steel.bundle" })
            Map.GetBundle(name)!.m_CanReleased = false;
        LoadScene("Camp");
        // The damaged archive makes Cave fail, so Camp stays loaded although its archive has lost
        // the main mark.
        Download("cave.stage.bundle", "damaged");
        LoadScene("Cave");
        Assert.False(Cache["camp.stage.bundle"]!.IsMainSceneBundle);
        Wait(16);
        Cache.ForceGC();
        Assert.True(ShowsSprite(SceneObject.Find("Anvil")));
    }

    [Fact]
    public void The_pool_keeps_thirty_instances_and_skips_those_that_went_with_their_scene()
    {
        StageObject?[] rocks = [.. Enumerable.Range(0, 31).Select(_ => Load("Rock"))];
        foreach (StageObject? rock in rocks)
            Resources.ReleaseAsset("Rock", rock);
        // The surplus instance is counted as destroyed after a frame: 31 given back, 30 kept.
        Frames(1);
        Assert.Equal(30, rocks.Count(rock => rock != null));
        // The scene change destroys the pooled rocks, so the pool holds only dead entries and Load
        // must make a new one.
        LoadScene("Cave");
        Assert.True(Load("Rock") != null);
    }
}
