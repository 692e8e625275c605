using LuaRuntime;
using Stage.Content;

namespace AppFrame;

/// <summary>The application frame's small helpers for scripts.</summary>
public static class FrameUtility
{
    /// <summary>
    /// Finds a component or asset class by its simple or full name. Returns null if there is no such class.
    /// </summary>
    public static Type? FindType(string name) => ContentTypes.Find(name);

    public static PanelManager? GetPanelManager() => ApplicationFrame.GetManager<PanelManager>("PanelManager");

    public static ResourceManager? GetResourceManager() =>
        ApplicationFrame.GetManager<ResourceManager>("ResourceManager");

    public static SoundManager? GetSoundManager() => ApplicationFrame.GetManager<SoundManager>("SoundManager");

    /// <summary>Calls the function at once, passing the bytes as a Lua string.</summary>
    public static void CallScript(byte[] data, LuaFunction? function) => CallOnce(function, new LuaByteBuffer(data));

    public static void CallScriptWithJson(string json, LuaFunction? function) => CallOnce(function, json);

    private static void CallOnce<T>(LuaFunction? function, T argument)
    {
        using (function)
            function?.Call(argument);
    }
}
