namespace AppFrame;

/// <summary>The managers of the program by name. All are components of one object that survives scene loads.</summary>
public static partial class ApplicationFrame
{
    private const string ObjectName = "GameManager";

    [PerHost]
    private static readonly Dictionary<string, Manager> managers = [];

    public static LuaManager? Scripts => GetManager<LuaManager>("LuaManager");
    public static GameManager? Game => GetManager<GameManager>("GameManager");

    /// <summary>
    /// Creates the managers, the script host first and the game manager last. Creating the game manager starts the
    /// game.
    /// </summary>
    public static void StartUp()
    {
        SceneObject? owner = SceneObject.Find(ObjectName);
        if (owner == null)
            owner = new SceneObject(ObjectName);
        Add<LuaManager>("LuaManager");
        Util.Scripts = Scripts;
        Add<PanelManager>("PanelManager");
        Add<SoundManager>("SoundManager");
        Add<TimerManager>("TimeManager");
        Add<ResourceManager>("ResourceManager");
        Add<ThreadManager>("ThreadManager");
        Add<ObjectPoolManager>("ObjectPoolManager");
        Add<GameManager>("GameManager");

        void Add<T>(string name)
            where T : Manager => managers[name] = owner.AddComponent<T>();
    }

    /// <summary>Returns null before <see cref="StartUp"/> has run and after the manager was destroyed.</summary>
    public static T? GetManager<T>(string name)
        where T : Manager => managers.TryGetValue(name, out Manager? manager) && manager != null ? manager as T : null;
}
