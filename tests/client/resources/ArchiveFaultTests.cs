using Phone;
using Stage;
using VQ.AB;
using VQ.IO;
using VQ.Manager;
using VQ.Words;

namespace Client.Tests;

/// <summary>
/// Tests archives that fail to open, are force-closed, form a cycle, exist in two places or are locked.
/// </summary>
public sealed class ArchiveFaultTests()
    : ArchiveTest(
        (
            "pack.json",
            """{ "archives": { "commonatlas": { "holds": ["common/"], "permanent": true }, "icons": { "holds": ["icons/"] } } }"""
        ),
        ("common/lamp.template.json", """{ "VQ_SceneObjectRefrences": { "Refrences1": ["things/bulb"] } }"""),
        ("things/bulb.template.json", "{}"),
        ("things/sword.template.json", """{ "VQ_SceneObjectRefrences": { "Refrences1": ["things/hilt"] } }"""),
        ("things/hilt.template.json", "{}"),
        ("things/egg.template.json", """{ "VQ_SceneObjectRefrences": { "Refrences1": ["things/hen"] } }"""),
        ("things/hen.template.json", """{ "VQ_SceneObjectRefrences": { "Refrences1": ["things/egg"] } }"""),
        (
            "Loot.asset.json",
            """{ "class": "SpriteDataAssetObject", "SpriteDataList": [{ "SpriteName": "coin", "BundleName": "a" }, { "SpriteName": "coin", "BundleName": "b" }] }"""
        ),
        (
            "common/BadWord.asset.json",
            """{ "class": "BadWordAssetObject", "Keywords": ["a"], "Guides": [{}, { "guides": [0] }], "Keys": [0, 1], "Next": [0, 0], "Check": [0, 1], "Dict": [@] }""".Replace(
                "@",
                string.Join(",", Enumerable.Range(0, 'a' + 1).Select(unit => unit / 'a'))
            )
        ),
        ("icons/blade.png", ""),
        ("icons/Prices.asset.json", """{ "class": "SpriteDataAssetObject" }""")
    )
{
    private StageObject? Later(string name)
    {
        StageObject? got = null;
        int calls = 0;
        VQ_ResourceManager.LoadAssetAsync(
            name,
            0,
            asset =>
            {
                got = asset;
                calls++;
            }
        );
        StepUntil(() => calls > 0);
        Frames(3);
        Assert.Equal(1, calls);
        return got;
    }

    [Fact]
    public void A_file_that_did_not_open_is_tried_again_by_the_next_load()
    {
        byte[] good = File.ReadAllBytes(Packaged("sword"));
        File.WriteAllText(Packaged("sword"), "half a download");
        Assert.True(Later("sword") == null && Resources.LoadAsset<SceneObject>("sword") == null);
        Assert.DoesNotContain("sword", Counts().Archives.Keys);
        File.WriteAllBytes(Packaged("sword"), good);
        Assert.True(Later("sword") != null);
    }

    [Fact]
    public void Archives_that_need_each_other_load_in_both_ways_and_close_together()
    {
        Assert.True(Later("egg") != null && Resources.LoadAsset<SceneObject>("hen") != null);
        Assert.Equal((2, 2), (Counts().Archives["egg"], Counts().Archives["hen"]));
        Resources.UnloadAsset("egg");
        Frames(2);
        Assert.Equal((1, 2), (Counts().Archives["egg"], Counts().Archives["hen"]));
        Resources.UnloadAsset("hen");
        Frames(2);
        Assert.Equal(["bulb", "commonatlas"], Counts().Archives.Keys.Order());
    }

    [Fact]
    public void What_a_scene_change_closes_by_force_is_loaded_anew()
    {
        SceneObject old = Resources.LoadAsset<SceneObject>("sword")!;
        ObjectTable
            .OfType<VQ_Manifest_AB>()
            .MaxBy(manifest => manifest.InstanceId)!
            .AddChangeSceneSkipBundlesItem("sword");
        StageObject? other = old;
        VQ_ResourceManager.LoadAssetAsync("hilt", 0, asset => other = asset); // on its way, and not touched
        Resources.RemoveLoadingBundles();
        SceneObject now = Resources.LoadAsset<SceneObject>("sword")!;
        Assert.True(old == null && now != null);
        StepUntil(() => other != null);
        Resources.UnloadAsset(now);
        Frames(3);
        Assert.Equal(
            ("hilt", 1),
            Counts().Archives.Where(a => a.Key is "sword" or "hilt").Select(a => (a.Key, a.Value)).Single()
        );
    }

    [Fact]
    public void Clearing_leaves_permanent_archives_with_what_they_need_and_tables_that_were_read()
    {
        Resources.LoadAsset<SceneObject>("sword");
        Resources.LoadAsset<SceneObject>("bulb");
        VQ_ResourceManager.LoadAssetAsync("egg", 0, _ => Assert.Fail("Nobody waits any more."));
        VQ_ResourceManager.Clear();
        Frames(5);
        Assert.Equal([("bulb", 1), ("commonatlas", 1)], Counts().Archives.Select(a => (a.Key, a.Value)).Order());
        Assert.Equal(2, OpenFiles);
        Assert.True(Resources.LoadAsset<SceneObject>("lamp")!.GetComponent<VQ_SceneObjectRefrences>()!.Get1(0) != null);
        Assert.True(Resources.LoadAsset<Sprite>("blade") != null);
    }

    [Fact]
    public void Players_words_are_still_filtered_after_clearing()
    {
        BadWordManager.GetInstance().Init();
        Frames(2);
        Assert.True(BadWordManager.GetInstance().ContainsAny("a"));
        VQ_ResourceManager.Clear();
        Assert.True(BadWordManager.GetInstance().ContainsAny("a"));
    }

    [Fact]
    public void The_author_learns_of_a_table_that_lies_where_names_are_not_looked_for()
    {
        List<string> hints = [];
        DebugLog.Hinted += hints.Add;
        Assert.Null(VQ_ResourceManager.LoadAssetData<SpriteDataAssetObject>("Prices"));
        Assert.Null(VQ_ResourceManager.LoadAssetData<SpriteDataAssetObject>("Nothing")); // a game need not have it
        Assert.Null(VQ_ResourceManager.LoadPlainAssetData<SceneMaterial>("Nothing"));
        DebugLog.Hinted -= hints.Add;
        Assert.Equal(2, hints.Count);
        Assert.Contains("archive \"icons\"", hints[0]);
    }

    [Fact]
    public void A_table_outlives_its_archive_and_giving_it_back_closes_nothing_else()
    {
        var loot = VQ_ResourceManager.LoadAssetData<SpriteDataAssetObject>("Loot")!;
        Frames(2);
        Assert.Equal("a", loot.SpriteDataDictionary["coin"]);
        Resources.LoadAsset<SceneObject>("sword"); // takes over the table's old record
        Resources.UnloadAsset(loot);
        Frames(2);
        Assert.Equal(1, Counts().Archives["sword"]);
    }

    [Fact]
    public void One_object_under_two_names_has_one_entry()
    {
        var table = VQ_ResourceManager.LoadAssetData<SpriteDataAssetObject>("Loot")!;
        Assert.Same(table, Resources.LoadAsset<SpriteDataAssetObject>("Loot"));
        Resources.UnloadAsset(table);
        Resources.UnloadAsset("Loot");
        Assert.DoesNotContain(Counts().Assets.Keys, name => name.Equals("Loot", StringComparison.OrdinalIgnoreCase));
    }

    [Fact]
    public void The_data_folder_comes_before_the_package()
    {
        string own = Path.Combine(AppFrame.Util.DataPath, "AssetArchives/sword.bundle");
        Directory.CreateDirectory(Path.GetDirectoryName(own)!);
        File.Copy(Packaged("sword"), own);
        Assert.True(
            VQ_ResourceManager.IsAssetExist("UI/Sword")
                && VQ_ResourceManager.IsAssetExist("hilt")
                && !VQ_ResourceManager.IsAssetExist("shield")
        );
        Assert.True(Resources.LoadAsset<SceneObject>("sword") != null);
        Assert.Contains(Log, line => line.Text == "GetBundlePath====> " + own);
    }

    [Theory]
    [InlineData("another key 16 !")]
    [InlineData("short")]
    [InlineData(Key)]
    public void A_wrong_key_or_a_missing_manifest_is_told_and_the_game_goes_on(string key)
    {
        if (key == Key)
            File.Delete(Path.Combine(Host.Options.Content, "files/vq_manifest.bundle"));
        Resources.Destory();
        VQ_Config.GetInstance().LoadConfigINI(System.Text.Encoding.UTF8.GetBytes($"[Engine]\nAssetKey={key}\n"));
        int before = Log.Count;
        bool called = false;
        VQ_ResourceManager_AB.GetInstance().Init(() => called = true);
        Assert.Equal((true, key == Key), (called, VQ_ResourceManager.LoadAsset<SceneObject>("hilt") != null));
        int failed = Log.FindIndex(before, line => line.Text == "资源初始化失败");
        Assert.True(failed >= 0 && Log.FindIndex(failed, line => line.Text.StartsWith("初始化消耗时间：")) > 0);
        Assert.DoesNotContain(Log, line => line.Text.Contains(key));
    }

    [Fact]
    public void Repairing_deletes_the_data_folder_and_nothing_that_it_links_to()
    {
        PhoneWorld phone = new();
        JavaBridge.World = phone;
        string outside = Directory.CreateDirectory(Path.Combine(Folder, "photos")).FullName;
        File.WriteAllText(Path.Combine(outside, "mine"), "");
        Directory.CreateDirectory(AppFrame.Util.DataPath);
        Directory.CreateSymbolicLink(Path.Combine(AppFrame.Util.DataPath, "link"), outside);
        VQ_ResourceManager.FixRes();
        Assert.False(Directory.Exists(AppFrame.Util.DataPath));
        Assert.True(File.Exists(Path.Combine(outside, "mine")));
        Assert.Equal((1, 0), (StoredSettings.GetInt("IsFixRes"), StoredSettings.GetInt("NotNewPackage", -1)));
        Assert.Single(phone.Journal, call => call.ToString().Contains("Game_ResourceManager_FixRes"));
        JavaBridge.World = null;
    }
}
