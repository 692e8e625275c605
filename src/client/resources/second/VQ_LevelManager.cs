using System.Collections;
using Stage.Scenes;

namespace VQ.Resource;

/// <summary>Loads scenes from their archives, and keeps a record of each scene that is loading or loaded.</summary>
public class VQ_LevelManager(VQ_BundleLoaderManager manager)
{
    public class SceneMapping
    {
        public Action? m_Callback;
        public string m_Name = "";
        public bool m_SceneLoaded;

        /// <summary>The scene's archive is not open yet, so the load can still be cancelled.</summary>
        internal bool IsOpening { get; set; }

        public void OnLoaded()
        {
            m_SceneLoaded = true;
            Callbacks.CallOnce(ref m_Callback);
        }

        public void ResetLoad() => m_SceneLoaded = false;
    }

    /// <summary>A transitional scene, whose load is never reported.</summary>
    public const string TempSceneName = "interimScene";
    public const string SenceSuffix = ".stage";

    private readonly Dictionary<string, SceneMapping> m_CurSceneMappings = [];
    private readonly Dictionary<string, SceneMapping> m_CachedSceneMappings = [];

    /// <summary>
    /// What the stage is loading, oldest first. If one scene is loading twice, only the newer load is reported.
    /// </summary>
    private readonly List<SceneMapping> entering = [];

    /// <summary>The scene that was last requested in single mode, until it has loaded.</summary>
    private SceneMapping? next;

    /// <summary>True while a scene is loading in single mode.</summary>
    public bool IsLoading => next is not null;

    /// <summary>
    /// Calls back when the scene has loaded or its load has failed. A name that the bundle map does not know only logs
    /// an error.
    /// </summary>
    public void LoadScene(string? sceneName, Action? callback, bool isAsync, SceneLoadMode loadSceneMode, int priority)
    {
        if (string.IsNullOrEmpty(sceneName))
        {
            DebugLog.Error("#LoadScene# sceneName is null or empty !!!");
            return;
        }
        if (BundleOf(sceneName) is not { Length: > 0 } bundleName)
        {
            DebugLog.Error("#LoadScene# Cannot find scene:" + sceneName);
            return;
        }
        bool isSingle = loadSceneMode == SceneLoadMode.Single;
        if (FindUsable(sceneName, isSingle) is { } known)
        {
            known.m_Callback += callback;
            if (known.m_SceneLoaded)
                known.OnLoaded();
            return;
        }
        if (isSingle)
            manager.ReleaseOnLeaveLevel();
        SceneMapping mapping = AddMapping(sceneName, callback);
        if (isSingle)
            next = mapping;
        if (manager.CacheManager.ArchiveHasLoaded(bundleName))
            Enter(isMainScene: isSingle);
        else
        {
            mapping.IsOpening = true;
            manager.PreloadBundle(bundleName, OnArchiveLoaded, (LoadPriority)priority, isAsync, true);
        }

        // An archive that had to be opened is marked as the main scene's even in additive mode.
        void OnArchiveLoaded(string _, AssetArchive? archive)
        {
            mapping.IsOpening = false;
            if (archive == null)
                Fail(mapping);
            else
                Enter(isMainScene: true);
        }

        void Enter(bool isMainScene)
        {
            if (manager.CacheManager.Cache[bundleName] is { } record)
            {
                record.IsMainSceneBundle = isMainScene;
                record.Touch();
            }
            LoadLevel(sceneName, loadSceneMode, isAsync);
        }
    }

    /// <summary>Forgets the scenes whose archives are not open yet, without calling back.</summary>
    public void CancelOpening()
    {
        foreach (SceneMapping mapping in m_CurSceneMappings.Values.Where(mapping => mapping.IsOpening).ToArray())
            Forget(mapping);
    }

    /// <summary>Returns true if a scene of that archive is loading or loaded.</summary>
    public bool HasSceneOf(string bundleName) => m_CurSceneMappings.Keys.Any(scene => BundleOf(scene) == bundleName);

    /// <summary>Returns true if the stage is reading a scene from that archive.</summary>
    public bool IsReading(string bundleName) => entering.Exists(mapping => BundleOf(mapping.m_Name) == bundleName);

    public bool HasLoaded(string name) => GetMapping(name) is { m_SceneLoaded: true };

    public SceneMapping? GetMapping(string name) => m_CurSceneMappings.GetValueOrDefault(name);

    public void LoadLevel(string sceneName, SceneLoadMode mode, bool isAsync)
    {
        SceneLoad? load = null;
        if (isAsync)
            load = SceneManager.LoadSceneAsync(sceneName, mode);
        else
            SceneManager.LoadScene(sceneName, mode);
        if (GetMapping(sceneName) is not { } mapping)
            return;
        entering.Add(mapping);
        manager.StartRoutine(FailUnlessLoaded(load, mapping));
    }

    public void SceneLoaded(Scene scene, SceneLoadMode mode)
    {
        SceneMapping? mapping = entering.Find(loading => loading.m_Name == scene.Name) ?? GetMapping(scene.Name);
        if (mapping is null)
            return;
        entering.Remove(mapping);
        if (scene.Name == TempSceneName || mapping != GetMapping(scene.Name))
            return;
        if (mapping == next)
            next = null;
        mapping.OnLoaded();
    }

    public void SceneUnLoaded(Scene scene)
    {
        // A record that is still loading belongs to a newer scene of that name.
        if (GetMapping(scene.Name) is not { } mapping || !(mapping.m_SceneLoaded || scene.Name == TempSceneName))
            return;
        m_CurSceneMappings.Remove(scene.Name);
        AddCachedMapping(scene.Name, mapping);
    }

    /// <summary>Keeps the record of an unloaded scene for reuse.</summary>
    public void AddCachedMapping(string name, SceneMapping mapping)
    {
        mapping.ResetLoad();
        m_CachedSceneMappings.TryAdd(name, mapping);
    }

    private static string BundleOf(string sceneName)
    {
        VQ_BundleInfoManager map = VQ_BundleInfoManager.Instance;
        return map.GetBundleName(sceneName) is { Length: > 0 } exact
            ? exact
            : map.GetBundleName(sceneName + SenceSuffix);
    }

    /// <summary>
    /// Returns the record of a scene that is loaded or loading, unless it is about to be unloaded or replaced.
    /// </summary>
    private SceneMapping? FindUsable(string sceneName, bool isSingle)
    {
        SceneMapping? known = GetMapping(sceneName);
        if (known is { m_SceneLoaded: true })
            return SceneManager.GetSceneByName(sceneName).IsLoaded && !(isSingle && IsLoading) ? known : null;
        return !isSingle || known == next ? known : null;
    }

    private SceneMapping AddMapping(string sceneName, Action? callback)
    {
        if (!m_CachedSceneMappings.Remove(sceneName, out SceneMapping? mapping))
            mapping = new();
        (mapping.m_Name, mapping.m_Callback) = (sceneName, callback);
        return m_CurSceneMappings[sceneName] = mapping;
    }

    /// <summary>The stage logs a scene that is missing or damaged, but raises no event for it.</summary>
    /// <param name="load">Null for a synchronous load, which takes effect at the start of the next frame.</param>
    private IEnumerator FailUnlessLoaded(SceneLoad? load, SceneMapping mapping)
    {
        yield return load;
        if (entering.Remove(mapping))
            Fail(mapping);
    }

    private void Fail(SceneMapping mapping)
    {
        if (GetMapping(mapping.m_Name) != mapping)
            return;
        Forget(mapping);
        Callbacks.CallOnce(ref mapping.m_Callback);
    }

    private void Forget(SceneMapping mapping)
    {
        m_CurSceneMappings.Remove(mapping.m_Name);
        if (mapping == next)
            next = null;
    }
}
