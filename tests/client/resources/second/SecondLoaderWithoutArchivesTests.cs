/*
 * Covers the loader used without bundles, which reads packaged resources directly, and the front
 * that forwards to whichever loader is picked. The loader is called without the front in the first
 * test, so its cache can be observed through object identity and HasLoaded.
 */
using Stage;
using VQ.Manager;
using VQ.Resource;

namespace Client.Tests;

public sealed class SecondLoaderWithoutArchivesTests()
    : HostTest(PackedContent.OfTexts(("a/Rock.template.json", "{}"), ("a/Rock.txt", ""), ("Note.txt", "")))
{
    [Fact]
    public void Typed_loads_are_cached_even_when_they_find_nothing_and_untyped_ones_are_not()
    {
        VQ_NoBundleLoaderManager loader = VQ_NoBundleLoaderManager.Instance;
        StageObject rock = Assert.IsType<SceneObject>(loader.LoadAssetLua("a/Rock", 0));
        // The miss for 5 must not disturb the object already found for 0 under the same name.
        Assert.Null(loader.LoadAssetLua("a/Rock", 5));
        Assert.Same(rock, loader.LoadAssetLua("a/Rock", 0));
        Assert.IsType<TextAsset>(loader.LoadAssetTyped<TextAsset>("a/Rock"));

        // Number 8 does find the text, yet HasLoaded stays false because this result is not kept.
        Assert.IsType<TextAsset>(loader.LoadAssetLua("Note", 8));
        Assert.False(loader.HasLoaded("Note"));
        Assert.Null(loader.LoadAssetTyped<Sprite>("Note"));

        Assert.Null(loader.LoadAssetLua("", 3));
        Assert.Equal("LoadAssetFromLua-Name is empty !!! ,type = Material", Assert.Single(Log).Text);

        loader.InitLoader(null);
        // After an unload the loader must hand out a live asset again, not the one just unloaded.
        PackagedResources.UnloadAsset(loader.LoadAssetTyped<TextAsset>("Note")!);
        Assert.True(loader.LoadAssetTyped<TextAsset>("Note") != null);
        Assert.Same(Shader.Find("Stage/Lit"), Assert.IsType<Shader>(loader.LoadAssetLua("Stage/Lit", 6)));
    }

    [Fact]
    public void The_front_does_nothing_until_a_loader_is_picked()
    {
        VQ_ResourceManagerNew resources = VQ_ResourceManagerNew.Instance;
        resources.LoadAsset("Note", (_, _) => Assert.Fail("There is no loader."), 0, false);
        resources.EnableUseBundle = false;
        Assert.Throws<NotImplementedException>(() => resources.LoadAsset("Note", null, 0, false));
    }
}
