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

    /// <summary>True while a scene is loading in single mode.</summary>
    public bool IsLoading { get; private set; }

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
        if (HasLoaded(sceneName))
        {
            callback?.Invoke();
            return;
        }
        bool isSingle = loadSceneMode == SceneLoadMode.Single;
        if (isSingle)
        {
            IsLoading = true;
            manager.ReleaseOnLeaveLevel();
        }
        SceneMapping mapping = AddMapping(sceneName, callback);
        if (manager.CacheManager.ArchiveHasLoaded(bundleName))
            Enter(isMainScene: isSingle);
        else
            manager.PreloadBundle(bundleName, OnArchiveLoaded, (LoadPriority)priority, isAsync, true);

        // An archive that had to be opened is marked as the main scene's even in additive mode.
        void OnArchiveLoaded(string _, AssetArchive? archive)
        {
            if (archive == null)
                Fail(mapping, loadSceneMode);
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

    public bool HasLoaded(string name) => GetMapping(name) is { m_SceneLoaded: true };

    public SceneMapping? GetMapping(string name) => m_CurSceneMappings.GetValueOrDefault(name);

    public void LoadLevel(string sceneName, SceneLoadMode mode, bool isAsync)
    {
        SceneLoad? load = null;
        if (isAsync)
            load = SceneManager.LoadSceneAsync(sceneName, mode);
        else
            SceneManager.LoadScene(sceneName, mode);
        if (sceneName != TempSceneName && GetMapping(sceneName) is { } mapping)
            manager.StartRoutine(FailUnlessLoaded(load, mapping, mode));
    }

    public void SceneLoaded(Scene scene, SceneLoadMode mode)
    {
        if (scene.Name == TempSceneName || GetMapping(scene.Name) is not { } mapping)
            return;
        if (mode == SceneLoadMode.Single)
            IsLoading = false;
        mapping.OnLoaded();
    }

    public void SceneUnLoaded(Scene scene)
    {
        if (m_CurSceneMappings.Remove(scene.Name, out SceneMapping? mapping))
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

    private SceneMapping AddMapping(string sceneName, Action? callback)
    {
        if (!m_CachedSceneMappings.Remove(sceneName, out SceneMapping? mapping))
            mapping = new();
        (mapping.m_Name, mapping.m_Callback) = (sceneName, callback);
        return m_CurSceneMappings[sceneName] = mapping;
    }

    /// <summary>The stage logs a scene that is missing or damaged, but raises no event for it.</summary>
    /// <param name="load">Null for a synchronous load, which takes effect at the start of the next frame.</param>
    private IEnumerator FailUnlessLoaded(SceneLoad? load, SceneMapping mapping, SceneLoadMode mode)
    {
        yield return load;
        if (!mapping.m_SceneLoaded)
            Fail(mapping, mode);
    }

    private void Fail(SceneMapping mapping, SceneLoadMode mode)
    {
        if (GetMapping(mapping.m_Name) != mapping)
            return;
        m_CurSceneMappings.Remove(mapping.m_Name);
        if (mode == SceneLoadMode.Single)
            IsLoading = false;
        Callbacks.CallOnce(ref mapping.m_Callback);
    }
}
