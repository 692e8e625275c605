using System.Collections;

namespace VQ.AB;

// Loads the archives of scenes. The caller loads the scene itself afterwards, and releases the archive when the scene
// is unloaded.
public partial class VQ_ResourceManager_AB
{
    /// <summary>Calls back before it returns, also when the archive does not open.</summary>
    public void LoadScene(string? assetName, Action? callback)
    {
        string name = Lower(assetName);
        if (!TakeKnown(name, typeof(StageObject), out _))
            _BundleLoader.LoadArchive(name, true);
        callback?.Invoke();
    }

    public void LoadSceneAsync(string? sceneName, Action? callback) =>
        StartRoutine(LoadSceneBundleAsync(sceneName, callback));

    public IEnumerator LoadSceneBundle(string? name, Action? callback) => LoadSceneBundleAsync(name, callback);

    public IEnumerator LoadSceneBundleAsync(string? sceneName, Action? callback)
    {
        string name = Lower(sceneName);
        if (TakeKnown(name, typeof(StageObject), out _))
            callback?.Invoke();
        else
            yield return _BundleLoader.LoadSceneBundleAsync(name, callback);
    }

    public void UnLoadSceneBundle(string? sceneName) => _BundleLoader.UnloadSceneBundle(Lower(sceneName));

    /// <summary>Only undoes a scene load that found an asset of that name. It never calls back.</summary>
    public IEnumerator UnLoadSceneBundleAsync(string? name, Action? callback)
    {
        _AssetsDic.GetValueOrDefault(Lower(name))?.Release();
        yield break;
    }

    private static string Lower(string? name) => name?.ToLowerInvariant() ?? "";
}
