using System.Collections;
using AppFrame;
using Stage.Scenes;
using VQEngine.Engine.Event.Command;
using VQEngine.Logger;

/// <summary>
/// The entry component of the first scene. It opens the log file, registers the event commands and loads the scene
/// "game" with the managers.
/// </summary>
public class Main : ScriptComponent
{
    internal const string GameScene = "game";
    private static readonly string[] Keywords =
    [
        "_NORMALMAP_NEW",
        "_ALPHATEST_ON_NEW",
        "_ALPHABLEND_ON_NEW",
        "_ALPHAPREMULTIPLY_ON_NEW",
        "_SPECGLOSSMAP_NEW",
        "_EMISSION_NEW",
        "_METALLICGLOSSMAP_NEW",
    ];

    protected override void WhenCreated()
    {
        Application.RunInBackground = true;
        Application.TargetFrameRate = AppConst.GameFrameRate;
        KeepAcrossScenes(this);
        VQ_LogFile.GetInstance().Save(Util.DataPath + "Log");
        SpriteAtlas.Requested += RequestedAtlas;
        VQ.Manager.DamageRecord.Begin();
        VQ_CommandManager.InitCommand();
        OrxPostProcess.ScreenEffects.Install();
    }

    private static void RequestedAtlas(string tag, Action<SpriteAtlas> callback)
    {
        SpriteAtlas? atlas = VQ.Manager.VQ_ResourceManager.LoadAsset<SpriteAtlas>(tag);
        if (atlas != null)
            callback(atlas);
    }

    protected override void WhenStarted()
    {
        FPSListener.EnableFPSListener(false, null);
        SceneManager.ActiveSceneChanged += OnLoadScene;
        SceneManager.LoadScene(GameScene);
        EnableKeyword();
        InitGlobalShaderParams();
        StartRoutine(ExpectManagers());
    }

    /// <summary>A requested scene is loaded by the next frame; if it is not, the load has failed.</summary>
    private static IEnumerator ExpectManagers()
    {
        yield return null;
        if (ApplicationFrame.Game == null)
            StartFailure.Show($"The scene \"{GameScene}\" did not load.");
    }

    /// <summary>Starts the game in the current scene, for a first scene that has a start button.</summary>
    public void OnButton()
    {
        Application.RunInBackground = true;
        KeepAcrossScenes(this);
        ApplicationFrame.StartUp();
    }

    /// <summary>Handles only the first scene change.</summary>
    private void OnLoadScene(Scene previous, Scene next)
    {
        SceneManager.ActiveSceneChanged -= OnLoadScene;
        if (next.Name == GameScene)
            ApplicationFrame.StartUp();
    }

    private static void EnableKeyword()
    {
        foreach (string keyword in Keywords)
            Shader.EnableKeyword(keyword);
    }

    private static void InitGlobalShaderParams() => ESystem.ResetGlobalParams();
}
