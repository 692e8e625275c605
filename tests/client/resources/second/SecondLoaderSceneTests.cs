/*
 * Drives overlapping scene requests through the resource manager and compares the open scenes with
 * the callbacks counted in one shared field. Start only issues a request, so a test decides how
 * many frames pass before the next one, while the inherited LoadScene steps until its scene has
 * answered.
 */
using Stage;
using Stage.Scenes;

namespace Client.Tests;

/// <summary>Tests scene requests that overlap with other loads and unloads.</summary>
public sealed class SecondLoaderSceneTests : SecondLoaderTest
{
    private int calls;

    private static string[] OpenScenes =>
        [.. Enumerable.Range(0, SceneManager.SceneCount).Select(i => SceneManager.GetSceneAt(i).Name)];

    /// <summary>
    /// An unnamed scene is open at the beginning. A single load replaces it, an additive one leaves
    /// it in front of Camp.
    /// </summary>
    [Theory]
    [InlineData(SceneLoadMode.Single, new[] { "Camp" })]
    [InlineData(SceneLoadMode.Additive, new[] { "", "Camp" })]
    public void Two_requests_for_one_scene_load_it_once_and_are_both_answered(SceneLoadMode mode, string[] scenes)
    {
        Start("Camp", mode);
        Start("Camp", mode);
        Wait(1);
        Assert.Equal(2, calls);
        Assert.Equal(scenes, OpenScenes);
    }

    [Fact]
    public void The_scene_that_was_requested_last_stays_whenever_that_happens()
    {
        Cache.PreferedCacheSize = 0;
        // A delay of 0 puts the three requests into one frame; larger delays let the earlier loads
        // get further before the next request interrupts them. Loading Cave first gives each round
        // the same starting point.
        for (int delay = 0; delay < 5; delay++)
        {
            LoadScene("Cave");
            foreach (string name in new[] { "Camp", "Cave", "Camp" })
            {
                Start(name);
                Frames(delay);
            }
            Wait(1);
            Assert.Equal(["Camp"], OpenScenes);
            Assert.False(Loader.MainSceneLoading);
            Start("Camp", SceneLoadMode.Additive);
            Wait(1);
            Assert.Equal(["Camp"], OpenScenes);
        }
        Assert.Empty(Complaints);
    }

    [Fact]
    public void A_scene_can_be_requested_again_in_the_frame_of_its_unload()
    {
        LoadScene("Camp", SceneLoadMode.Additive);
        SceneManager.UnloadSceneAsync("Camp");
        Start("Camp", SceneLoadMode.Additive);
        Wait(1);
        Assert.True(calls == 1 && SceneObject.Find("Anvil") != null);
    }

    [Fact]
    public void A_cancelled_scene_is_no_longer_loading_and_never_calls_back()
    {
        Start("Camp");
        Loader.ReleaseOnLeaveLevel();
        Assert.False(Loader.MainSceneLoading);
        // With the bundle open again, Camp can be loaded directly by name. That load must not wake
        // the callback of the cancelled request.
        Loader.PreloadBundle("camp.stage.bundle", null, 0, false, true);
        Wait(1);
        SceneManager.LoadScene("Camp");
        Wait(1);
        Assert.Equal("Camp", SceneManager.ActiveScene.Name);
        Assert.Equal(0, calls);
    }

    private void Start(string name, SceneLoadMode mode = SceneLoadMode.Single) =>
        Resources.LoadScene(name, () => calls++, true, mode, 0);
}
