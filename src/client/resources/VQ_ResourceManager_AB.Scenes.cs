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
        if (!TakeAssetInstead(name))
            _BundleLoader.LoadArchive(name, true);
        callback?.Invoke();
    }

    public void LoadSceneAsync(string? sceneName, Action? callback) =>
        StartRoutine(LoadSceneBundleAsync(sceneName, callback));

    public IEnumerator LoadSceneBundle(string? name, Action? callback) => LoadSceneBundleAsync(name, callback);

    public IEnumerator LoadSceneBundleAsync(string? sceneName, Action? callback)
    {
        string name = Lower(sceneName);
        if (TakeAssetInstead(name))
            callback?.Invoke();
        else
            yield return _BundleLoader.LoadSceneBundleAsync(name, callback);
    }

    public void UnLoadSceneBundle(string? sceneName) => _BundleLoader.UnloadSceneBundle(Lower(sceneName));

    /// <summary>Only undoes a scene load that found an asset of that name. It never calls back.</summary>
    public IEnumerator UnLoadSceneBundleAsync(string? name, Action? callback)
    {
        if (!_BundleLoader.IsBundleExist(Lower(name), true))
            FindEntry(Lower(name), typeof(StageObject))?.Release();
        yield break;
    }

    /// <summary>
    /// If the scene has no archive, adds a reference to a loaded asset of that name. A scene and a sprite, for example
    /// its icon on a map, may share a name.
    /// </summary>
    private bool TakeAssetInstead(string name) =>
        !_BundleLoader.IsBundleExist(name, true) && TakeKnown(name, typeof(StageObject), out _);

    private static string Lower(string? name) => name?.ToLowerInvariant() ?? "";
}
