/*
 * Checks two kinds of singleton that are created on first access: Lamp as a scene object component
 * and Bell as a component singleton. The tests cover where the instance comes from, how long it
 * lives, and what the next access returns once it has been destroyed.
 */
using Stage;
using VQ.Base;

namespace Client.Tests;

public sealed class SingletonTests : HostTest
{
    private sealed class Lamp : VQ_SingletonSceneObject<Lamp>;

    private sealed class Bell : SingletonComponent<Bell>;

    [Fact]
    public void First_access_makes_an_object_that_survives_scene_loads()
    {
        Lamp lamp = Lamp.GetInstance();
        Assert.Equal("S_Lamp", lamp.Owner.Name);
        Stage.Scenes.SceneManager.UnloadSceneAsync(Stage.Scenes.SceneManager.ActiveScene);
        Frames(1);
        Assert.Same(lamp, Lamp.Instance);
    }

    /// <summary>
    /// An adopted instance gets the singleton's name but not its protection from scene unloading,
    /// unlike one made by first access.
    /// </summary>
    [Fact]
    public void One_in_the_scene_is_adopted_and_goes_with_it()
    {
        Lamp lamp = new SceneObject("Ceiling").AddComponent<Lamp>();
        Assert.Same(lamp, Lamp.Instance);
        Assert.Equal("S_Lamp", lamp.Owner.Name);
        Stage.Scenes.SceneManager.UnloadSceneAsync(Stage.Scenes.SceneManager.ActiveScene);
        Frames(1);
        // A destroyed object compares equal to null although the reference remains, so NotSame
        // below still has an object to compare.
        Assert.True(lamp == null);
        Assert.NotSame(lamp, Lamp.Instance);
    }

    /// <summary>
    /// With two candidates neither is chosen: both are destroyed by the next frame and a new one is
    /// made.
    /// </summary>
    [Fact]
    public void Two_in_the_scene_give_way_to_a_third()
    {
        Lamp a = new SceneObject("A").AddComponent<Lamp>();
        Lamp b = new SceneObject("B").AddComponent<Lamp>();
        Lamp third = Lamp.Instance;
        Frames(1);
        Assert.True(a == null && b == null && third != null);
    }

    [Fact]
    public void A_destroyed_one_is_not_adopted_again_in_the_same_frame()
    {
        // The object may still exist until the frame ends, so the next access must skip it, or the
        // new instance would vanish with that frame.
        Lamp.Instance.Destory();
        Lamp next = Lamp.Instance;
        Frames(1);
        Assert.True(next != null);
        Assert.Same(next, Lamp.Instance);
    }

    [Fact]
    public void A_singleton_component_is_made_again_once_it_is_destroyed()
    {
        Bell first = Bell.Instance;
        Assert.Same(first, Bell.Instance);
        Assert.Equal("Bell(Singleton)", first.Name);
        StageObject.DestroyNow(first);
        Assert.NotSame(first, Bell.Instance);
    }
}
