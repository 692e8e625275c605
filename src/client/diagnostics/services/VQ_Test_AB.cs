using Stage.Scenes;

namespace VQ.AB;

/// <summary>A column of buttons that load and release a sprite, a template and a scene through the archives.</summary>
public class VQ_Test_AB : ScriptComponent
{
    private const string SceneName = "scene_101_xsc_final";

    /// <summary>The latest clone of the one-key test. An earlier one stays in the scene.</summary>
    public SceneObject? instantiateGoA;
    public SceneObject? instantiateGoB;
    public SceneObject? instantiateGoC;

    private static VQ_ResourceManager_AB Resources => VQ_ResourceManager_AB.GetInstance();

    protected override void EachGuiPass()
    {
        if (GuiLayout.Button("Init"))
            Resources.Init(() => DebugLog.Info("初始化完成"));
        if (GuiLayout.Button("Load"))
            LogName(Resources.LoadAsset<Sprite>("Main_Scene_ShiShiHP"));
        if (GuiLayout.Button("Log"))
        {
            DebugLog.Info(Resources.ToString());
            DebugLog.Info(VQ_SceneObject_AB.Dump());
        }
        if (GuiLayout.Button("卸载 Assets A"))
            VQ_SceneObject_AB.DestroyLua(instantiateGoA);
        if (GuiLayout.Button("卸载 Assets B"))
            VQ_SceneObject_AB.DestroyLua(instantiateGoB);
        GuiLayout.Button("GC");
        if (GuiLayout.Button("一键测试 Assets"))
            TestAssets();
        if (GuiLayout.Button("一键测试 场景"))
            Resources.Init(() => Resources.LoadSceneAsync(SceneName, AddScene));
        if (GuiLayout.Button("卸载 场景"))
        {
            SceneManager.UnloadSceneAsync(SceneName);
            Resources.UnLoadSceneBundle(SceneName);
        }
    }

    private void TestAssets()
    {
        DebugLog.Error("一键测试 Assets");
        try
        {
            Resources.Init(CloneTemplate);
        }
        catch (Exception) { } // this button stays quiet; "Init" shows the same failure
    }

    private void CloneTemplate()
    {
        DebugLog.Info("初始化完成");
        SceneObject? template = Resources.LoadAsset<SceneObject>("UIServerListView");
        instantiateGoA = VQ_SceneObject_AB.InstantiateLua<SceneObject>(template);
        if (instantiateGoA != null)
            instantiateGoA.Name = template!.Name + " - instantiate";
        LogName(template);
    }

    private static void AddScene()
    {
        DebugLog.Info("场景加载完成");
        SceneManager.LoadScene(SceneName, SceneLoadMode.Additive);
    }

    /// <summary>The resource manager has already named an asset that is missing.</summary>
    private static void LogName(StageObject? asset)
    {
        if (asset != null)
            DebugLog.Info(asset.Name);
    }
}
