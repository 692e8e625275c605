using Phone;
using ScriptApi;
using Stage;
using Stage.Scenes;

namespace Player;

/// <summary>
/// The one place where client, script API and phone are put together. The program and the tests start here.
/// </summary>
public static class ClientProgram
{
    /// <summary>
    /// Loads the content's first scene. If <paramref name="phone"/> is null, a phone with default answers is used.
    /// </summary>
    public static void Start(StageHost host, PhoneWorld? phone = null)
    {
        JavaBridge.World = phone ?? new PhoneWorld();
        LuaBinder.Install();
        _ = typeof(Main).Assembly; // loads the client's assembly, whose classes scenes refer to by name
        SceneManager.LoadScene(0);
    }
}
