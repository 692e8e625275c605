/*
 * Loads from packaged resources with archives left off, and tests the pools of VQ_CacheManager on
 * top of them. A pool is created for a template name, New lends an instance, and Recycle takes it
 * back, at once or after a delay. An instance left idle for the pool's time is destroyed. Time
 * passes only through Frames, at about 50 frames a second, so the frame counts in the tests are
 * chosen to fall just before or after a limit.
 */
using Packer;
using Stage;
using Stage.Scenes;
using VQ.AB;
using VQ.Manager;

namespace Client.Tests;

/// <summary>Packaged resources without archives, and the pools over them.</summary>
public sealed class ObjectCacheTests : HostTest
{
    private static readonly (string Path, string Text)[] Sources =
    [
        ("fx.template.json", "{}"),
        ("UI/spark.template.json", "{}"),
        ("steel.asset.json", """{ "class": "SceneMaterial", "Shader": "Sprites/Default" }"""),
        ("steel.png", ""),
        ("empty.scene.json", """{ "objects": [] }"""),
    ];

    private readonly VQ_CacheManager cache;

    public ObjectCacheTests()
        : base(Pack()) => cache = VQ_CacheManager.GetInstance();

    /// <summary>
    /// The output lies inside the temporary folder, so Dispose can delete sources and output
    /// together by going one level up from the content.
    /// </summary>
    private static string Pack()
    {
        string root = Directory.CreateTempSubdirectory("stage-cache-").FullName;
        ArchiveTest.Write(root, Sources);
        Assert.Empty(ContentPacker.Pack([root], Path.Combine(root, ".out")));
        return Path.Combine(root, ".out");
    }

    public override void Dispose()
    {
        base.Dispose();
        Directory.Delete(Path.GetDirectoryName(Host.Options.Content)!, true);
    }

    [Fact]
    public void Without_archives_names_are_paths_and_each_class_has_its_own()
    {
        Assert.Null(VQ_ResourceManager.LoadAsset<SceneObject>(""));
        Assert.Contains(Log, line => line.Text == "LoadAsset-Name is empty !!! ,type = Stage.SceneObject");
        // The folder is part of the name here, unlike with archives, where the last part is
        // enough.
        Assert.True(
            VQ_ResourceManager.LoadAsset<SceneObject>("spark") == null
                && VQ_ResourceManager.LoadAsset<SceneObject>("UI/spark") != null
        );
        SceneMaterial steel = VQ_ResourceManager.LoadAsset<SceneMaterial>("steel")!;
        // "steel" is both a material and a picture but no template, so the kind decides whether
        // and what a load returns.
        Assert.Null(VQ_ResourceManager.LoadAsset("steel", 0));
        Assert.Same(steel, VQ_ResourceManager.LoadAsset("steel", 3));
        Assert.True(VQ_ResourceManager.LoadAsset("steel", 1) is Sprite);
        PackagedResources.UnloadAsset(steel);
        Assert.True(VQ_ResourceManager.LoadAsset<SceneMaterial>("steel") != null);
        Assert.Null(VQ_ResourceManager.LoadAsset("fx", 3));
        Assert.True(VQ_ResourceManager.LoadAsset("Sprites/Default", 6) is Shader);
        StageObject? got = null;
        VQ_ResourceManager.LoadAssetAsync("UI/spark", 0, asset => got = asset);
        // No frame has passed, so the callback ran before LoadAssetAsync returned. IsAssetExist
        // says yes even to an unknown name when archives are off.
        Assert.True(got != null && VQ_ResourceManager.IsAssetExist("nothing"));
        // Unlike the direct load with the same kind above, which gives null, this one falls back
        // to some asset of that name.
        VQ_ResourceManager.LoadAssetAsync("steel", 0, asset => got = asset);
        Assert.True(got is SceneMaterial or Sprite or Texture2D); // there is no template
        Assert.True(VQ_ResourceManager.LoadAsset("fx", 8) is SceneObject);
        Assert.True(VQ_ResourceManager.LoadAsset("fx", 0) != null);
    }

    [Fact]
    public void An_instance_given_back_is_used_again_and_goes_when_it_was_idle_for_long()
    {
        // The pool keeps an idle instance for one second. Size counts lent and idle instances
        // alike, UseSize just the lent ones.
        cache.CreateCache("fx", 1);
        SceneObject fx = cache.New("fx")!;
        Frames(2);
        Assert.Equal(("Cache UsedRoot", "fx", 1, 1), (fx.Node.Parent!.Owner.Name, fx.Name, cache.Size, cache.UseSize));
        cache.Recycle("fx", fx);
        Frames(2);
        Assert.Equal(("Cache UnusedRoot", false, 0), (fx.Node.Parent!.Owner.Name, fx.ActiveSelf, cache.UseSize));
        // The same object comes back, placed and shown again, and its idle time starts over at the
        // next Recycle.
        Assert.Same(fx, cache.New("fx", new Vector3(1, 2, 3), Quaternion.Identity));
        Assert.Equal((new Vector3(1, 2, 3), true), (fx.Node.Position, fx.ActiveSelf));
        cache.Recycle("fx", fx);
        Frames(45);
        Assert.Equal(1, cache.Size);
        Frames(6); // a second of idling in all
        Assert.True(fx == null && cache.Size == 0);
    }

    [Fact]
    public void Instances_come_back_once_at_the_time_set_last_and_never_from_a_later_user()
    {
        cache.CreateCache("fx");
        SceneObject fx = cache.New("fx")!;
        // The second call replaces the first. After 20 frames, about 0.4 seconds, the 0.2 have
        // passed but the instance is still shown; 10 more frames pass the 0.5.
        cache.Recycle("fx", fx, 0.2f);
        cache.Recycle("fx", fx, 0.5f);
        Frames(20);
        Assert.True(fx.ActiveSelf);
        Frames(10);
        Assert.False(fx.ActiveSelf);
        Assert.Same(fx, cache.New("fx"));
        // The immediate return must cancel the delayed one. Otherwise the instance would be taken
        // from its next user 0.2 seconds later.
        cache.Recycle("fx", fx, 0.2f);
        cache.Recycle("fx", fx);
        Assert.Same(fx, cache.New("fx"));
        Frames(20);
        Assert.True(fx.ActiveSelf);
    }

    /// <summary>
    /// Calls Recycle from within the pool's own work: showing an instance asks for a delayed
    /// return, and hiding it, which Recycle itself does, returns it once more.
    /// </summary>
    private sealed class ReturnsItself : ScriptComponent
    {
        public float Delay = 0.2f;

        protected override void WhenEnabled() => VQ_CacheManager.GetInstance().Recycle("fx", Owner, Delay);

        protected override void WhenDisabled() => VQ_CacheManager.GetInstance().Recycle("fx", Owner);
    }

    [Fact]
    public void An_instance_may_return_itself_from_its_own_hooks()
    {
        SceneObject fx = cache.New("fx", true)!;
        fx.AddComponent<ReturnsItself>();
        cache.Recycle("fx", fx);
        Frames(2);
        // Lending it again enables it, which starts a new delay of 0.2 seconds. It is still shown
        // after 5 frames and hidden after 15. A Size of 1 shows that the nested calls neither
        // destroyed nor doubled it.
        Assert.Same(fx, cache.New("fx"));
        Frames(5);
        Assert.True(fx.ActiveSelf);
        Frames(10);
        Assert.True(!fx.ActiveSelf && cache.Size == 1);
    }

    [Fact]
    public void An_instance_that_is_about_to_be_destroyed_is_not_handed_out()
    {
        SceneObject fx = cache.New("fx", true)!;
        cache.Recycle("fx", fx);
        cache.Recycle("fx", fx); // the pool no longer lends it, so it is destroyed
        // Asked for in the same frame, before the destruction takes effect. Had the pool handed
        // out the doomed instance, it would be null two frames later.
        SceneObject next = cache.New("fx")!;
        Frames(2);
        Assert.True(next != null);
    }

    [Fact]
    public void A_pool_that_keeps_nothing_does_not_stop_the_others()
    {
        // With a time of 0 the instance goes within three frames. The second pool must go on
        // ageing its own after that.
        cache.CreateCache("fx", 0);
        cache.CreateCache("UI/spark", 0.1f);
        SceneObject[] both = [cache.New("fx")!, cache.New("UI/spark")!];
        cache.Recycle("fx", both[0]);
        cache.Recycle("UI/spark", both[1]);
        Frames(3);
        Assert.True(both[0] == null);
        Frames(150);
        Assert.True(both[1] == null);
    }

    [Fact]
    public void Callbacks_come_also_for_what_is_no_template()
    {
        int calls = 0;
        // Puts a loaded asset that is no template under the name. All three calls must report back
        // with null, without a frame passing, and no pool may remain.
        VQ_ResourceManager.LoadAsset<SceneMaterial>("steel");
        cache.CreateCacheAsync("steel", () => calls++);
        cache.NewAsync(
            "steel",
            made =>
            {
                Assert.Null(made);
                calls++;
            },
            true
        );
        VQ_SceneObject_AB.CreateInstantiateAsyncLua(
            "steel",
            made =>
            {
                Assert.Null(made);
                calls++;
            }
        );
        Assert.Equal((3, false), (calls, cache.IsHasPool("steel")));
    }

    [Fact]
    public void After_a_scene_change_pools_begin_afresh()
    {
        // One instance is idle and one is lent when the scene changes. Both are destroyed with it,
        // so the pool must forget them.
        SceneObject lost = cache.New("fx", true)!;
        cache.New("fx");
        cache.Recycle("fx", lost);
        SceneManager.LoadScene("empty");
        Frames(2);
        Assert.True(lost == null && cache.Size == 0);
        // ActiveInHierarchy also depends on the parents, so the pool must have a living, active
        // root again.
        Assert.True(cache.New("fx")!.ActiveInHierarchy);
    }

    [Fact]
    public void The_share_that_ages_shrinks_with_each_clone_and_grows_back()
    {
        VQ_PressureControl pressure = new(30, 1);
        pressure.Up();
        pressure.Up();
        // The ratio is the 30 given at the start divided by the current pressure, here 30/72 or
        // about 0.42.
        Assert.Equal((72, 30f / 72), (pressure.CurrentPressure, pressure.StepDownRatio));
        // There is one Down more than there were Ups, and the ratio ends at exactly 1, not above
        // it.
        for (int i = 0; i < 3; i++)
            pressure.Down();
        Assert.Equal(1f, pressure.StepDownRatio);
        Assert.Throws<ArgumentException>(() => new VQ_PressureControl(30, 0));
    }

    [Fact]
    public void Under_pressure_only_the_instance_idle_longest_ages()
    {
        cache.CreateCache("fx", 1);
        // Two clones push the ratio below 1, so not all idle instances age at once. both[0] is
        // returned first and is gone after about 1.1 seconds, while both[1] has been idle as long
        // but has not aged as much.
        SceneObject[] both = [cache.New("fx")!, cache.New("fx")!];
        foreach (SceneObject fx in both)
            cache.Recycle("fx", fx);
        Frames(55);
        Assert.True(both[0] == null && both[1] != null);
    }

    [Fact]
    public void All_objects_of_a_list_are_shown_and_hidden()
    {
        SceneObject[] listed = [new("a"), new("b")];
        var lists = new SceneObject("holder").AddComponent<VQ_SceneObjectRefrences>();
        lists.Refrences2 = [.. listed];
        lists.SetAllVisible2(false);
        Assert.All(listed, o => Assert.False(o.ActiveSelf));
        // An index just past the end of the two objects gives null instead of throwing.
        Assert.Null(lists.Get2(2));
    }
}
