using ScriptApi;
using Stage;
using Stage.Scenes;

namespace Player;

/// <summary>The one place where client, script API and phone are put together. The program and the tests start here.</summary>
public static class ClientProgram
{
    /// <summary>Begins with the first scene of the content.</summary>
    public static void Start(StageHost host)
    {
        JavaBridge.World = new Phone.PhoneWorld();
        LuaBinder.Install();
        _ = typeof(Main).Assembly; // scenes name the client's classes
        SceneManager.LoadScene(0);
    }
}
