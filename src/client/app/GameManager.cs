namespace AppFrame;

/// <summary>Leads the program from its first scene to the running game, and from then on tells the scripts what happens to the program.</summary>
public partial class GameManager : Manager
{
    private readonly Dictionary<string, Action?> m_OnApplicationQuitDic = [];
    private bool m_gameStarted { get; set; }
    private SceneObject? m_reportGo { get; set; }

    private static LuaManager? Scripts => ApplicationFrame.GetManager<LuaManager>("LuaManager");

    public IReadOnlyDictionary<string, Action?> OnApplicationQuitDic => m_OnApplicationQuitDic;
    public bool IsCanQuit { get; set; }

    /// <summary>Whether the log viewer shows, when the scene has one.</summary>
    public bool EnableReportUI
    {
        get => m_reportGo != null && m_reportGo.ActiveSelf;
        set { if (m_reportGo != null) m_reportGo.SetActive(value); }
    }

    private void Tell(string function, params object?[] arguments)
    {
        if (m_gameStarted) Util.CallMethod("GameMain", function, arguments);
    }

    protected override void WhenFocused(bool focused) => Tell("OnApplicationFocus", focused);
    protected override void WhenPaused(bool paused) => Tell("OnApplicationPause", paused);
    protected override void WhenQuitting() => Tell("OnApplicationQuit");

    /// <summary>The scripts hear of it; their answer cannot keep the program running.</summary>
    private bool OnWantsToQuit()
    {
        Tell("OnWantsToQuit");
        return true;
    }

    protected override void WhenDestroyed()
    {
        LuaManager? scripts = Scripts;
        if (scripts != null) scripts.Close();
        VQDebug.Log(this, "~GameManager was destroyed");
    }

    /// <summary>The first action of a name stays.</summary>
    public void AddOnApplicationQuit(string scriptName, Action? action) => m_OnApplicationQuitDic.TryAdd(scriptName, action);

    public void ExecuteAllOnApplicationQuit()
    {
        foreach (Action? action in m_OnApplicationQuitDic.Values) action?.Invoke();
    }
}
