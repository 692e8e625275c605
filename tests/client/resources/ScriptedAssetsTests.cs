/*
 * Runs Lua snippets against the resource, clone and cache classes and checks what they print or
 * assert. The constructor switches archives on, starts the game and defines the Lua globals that
 * the tests share. Tell prints a clone's parent and world x, and Name prints an asset's name or
 * "nothing"; the tests read these lines back from Heard. They skip its first entry, which doesn't
 * come from their own calls.
 */
using Stage;

namespace Client.Tests;

/// <summary>The resource classes as scripts call them, over packaged archives.</summary>
public sealed class ScriptedAssetsTests : GameTest
{
    public ScriptedAssetsTests()
        : base(
            ("pack.json", """{ "scenes": ["Boot", "game"], "archives": { "permanent": { "holds": ["always/"] } } }"""),
            ("things/sword.template.json", """{ "VQ_SceneObjectRefrences": { "Refrences1": ["things/hilt"] } }"""),
            ("things/hilt.template.json", "{}"),
            ("always/torch.template.json", "{}")
        )
    {
        // The setting has to be changed before StartGame, so that the game starts with archives in
        // use.
        Configure(Host.Options.Data, ini => ini.Replace("EnableUseBundle = false", "EnableUseBundle = true"));
        StartGame();
        Lua.DoString(
            """
            Assets, Archives = VQ.Manager.VQ_ResourceManager, VQ.AB.VQ_ResourceManager_AB
            Clones, Cache = VQ.AB.VQ_SceneObject_AB, VQ.Manager.VQ_CacheManager.GetInstance()
            Parent, Place, Turn = Stage.SceneObject.New('parent').Node, Vector3.New(1, 2, 3), Quaternion.New(0, 0, 0, 1)
            Parent.Position = Vector3.New(10, 0, 0)
            function Tell(made) print('> ' .. (made.Node.Parent and made.Node.Parent.Owner.Name or 'root') .. ' ' .. made.Node.Position.x) end
            function Name(asset) print('> ' .. (asset and asset.Name or 'nothing')) end
            """
        );
    }

    /// <summary>
    /// Parent stands at x = 10 and Place has x = 1. A clone given only a parent keeps its local
    /// offset of 0 and lands at 10; with true it keeps its world position of 0. Place is a world
    /// position, so x stays 1 even under Parent.
    /// </summary>
    [Theory]
    [InlineData("", "root 0")]
    [InlineData(", Parent", "parent 10")]
    [InlineData(", Parent, true", "parent 0")]
    [InlineData(", Place, Turn", "root 1")]
    [InlineData(", Place, Turn, Parent", "parent 1")]
    public void Every_way_to_clone_takes_every_placement(string placement, string expected)
    {
        // The placement text is pasted into three calls: an asynchronous clone, a synchronous one
        // and a clone of an asset loaded beforehand. The asynchronous line may come later than the
        // others, but the order doesn't matter as all three must be equal.
        Lua.DoString(
            $"""
            Clones.CreateInstantiateAsyncLua('sword'{placement}, Tell)
            Tell(Clones.CreateInstantiateLua('sword'{placement}))
            Tell(Clones.InstantiateLua(Assets.LoadAsset('sword', 0){placement}))
            """
        );
        // One earlier entry plus three answers makes four.
        StepUntil(() => Heard.Length > 3);
        Assert.Equal([expected, expected, expected], Heard[1..]);
    }

    /// <summary>
    /// The two results differ only for a position without a parent: a new instance stays at the
    /// root, while a reused one is put under the cache's own node, still at x = 1.
    /// </summary>
    [Theory]
    [InlineData("", "Cache UsedRoot 0", "Cache UsedRoot 0")]
    [InlineData(", true", "Cache UsedRoot 0", "Cache UsedRoot 0")]
    [InlineData(", Parent", "parent 10", "parent 10")]
    [InlineData(", Place, Turn", "root 1", "Cache UsedRoot 1")]
    [InlineData(", Place, Turn, Parent", "parent 1", "parent 1")]
    public void The_cache_places_new_and_used_instances(string placement, string first, string again)
    {
        // The assert proves that the second New returns the recycled instance, so the second line
        // really describes a reused one.
        Lua.DoString(
            $"""
            Cache:CreateCache('sword')
            local made = Cache:New('sword'{placement})
            Tell(made)
            Cache:Recycle('sword', made)
            assert(Cache:New('sword'{placement}) == made)
            Tell(made)
            """
        );
        Assert.Equal([first, again], Heard[1..]);
    }

    [Fact]
    public void Assets_go_back_by_object_name_or_number()
    {
        // Five loads are counted. The object, its name in another case and its instance number
        // each take one back, and nil takes none, which leaves 5 - 3 = 2.
        Lua.DoString(
            """
            for i = 1, 5 do Sword = Archives.LoadAsset('sword', 0) end
            Assets.GetInstance():UnloadAsset(Sword)
            Assets.GetInstance():UnloadAsset('Sword')
            Archives.GetInstance():UnloadAsset(Sword.InstanceId)
            Archives.GetInstance():UnloadAsset(nil)
            assert(Assets.MainAssetArchive == 'AssetArchives' and Archives.C_ALLOC_SIZE == 256 and Archives.GetInstance().Size > 0)
            Assets.GetInstance().IsUnloadBundle = false
            assert(Assets.IsUnloadBundle == false and Assets.GetInstance().m_AsyncLoadingBreak == false)
            """
        );
        Assert.Contains("\n2 | sword\n", Lua.DoString<string>("return Archives.GetInstance():ToString()"));
    }

    [Fact]
    public void The_older_way_needs_its_own_start_and_then_loads_without_counting()
    {
        // This load runs before OnInit, so the callback gets nil and the missing manifest is
        // logged.
        Lua.DoString(
            "function Run(steps) Assets.GetInstance():StartRoutine(steps) end Run(Assets.AsyncLoadAsset('Torch', 0, Name))"
        );
        StepUntil(() => Heard.Length > 1);
        Assert.Contains(Log, line => line.Text == "m_MainManifest is not loaded !!!");

        Lua.DoString("Assets.OnInit() Run(Assets.LoadAllPermanentResourcesAsync(function() print('> permanent') end))");
        StepUntil(() => Heard.Length > 2);
        // Torch still loads after its archive is unloaded, because the permanent assets are held
        // separately; once those are released it is gone. Sword brings its linked hilt along. The
        // unsupported kind 7 returns nil instead of steps to run.
        Lua.DoString(
            """
            Assets.UnloadPermanentBundles()
            Run(Assets.AsyncLoadAsset('Torch', 0, Name))
            Run(Assets.AsyncLoadAsset('Sword', 0, function(sword) Name(sword:GetComponent('VQ_SceneObjectRefrences'):Get1(0)) end))
            assert(Assets.AsyncLoadAsset('sword', 7, Name) == nil)
            Assets.ReleasePermanentAssets()
            Run(Assets.AsyncLoadAsset('Torch', 0, Name))
            """
        );
        StepUntil(() => Heard.Length > 5);
        Assert.Equal(["nothing", "permanent", "torch", "hilt", "nothing"], Heard[1..]);
        // Torch was packed into the permanent archive, so there is no torch.bundle to fall back
        // on.
        Assert.Contains(Log, line => line.Text == "Archive name torch.bundle is invalid !!!");
        // The hilt archive is in memory, yet the counting loader's listing below has no sword:
        // this way of loading bypasses its counts.
        Assert.Contains(ObjectTable.OfType<AssetArchive>(), archive => archive.Name == "hilt");
        Assert.DoesNotContain("sword", Lua.DoString<string>("return Archives.GetInstance():ToString()"));
    }
}
