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
    /// <summary>Begins with the first scene of the content.</summary>
    /// <param name="phone">None: one that answers in its own ways.</param>
    public static void Start(StageHost host, PhoneWorld? phone = null)
    {
        JavaBridge.World = phone ?? new PhoneWorld();
        LuaBinder.Install();
        _ = typeof(Main).Assembly; // scenes name the client's classes
        SceneManager.LoadScene(0);
    }
}
