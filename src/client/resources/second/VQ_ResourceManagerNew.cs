using Stage.Scenes;
using VQ.Resource;

namespace VQ.Manager;

/// <summary>
/// The front of the second loader generation, which is independent of <see cref="VQ_ResourceManager"/> and which the
/// client itself does not use. It does nothing until <see cref="EnableUseBundle"/> has been set.
/// </summary>
public class VQ_ResourceManagerNew : VQ_Singleton<VQ_ResourceManagerNew>
{
    private VQ_BaseLoader? m_Loader;

    /// <summary>Setting it picks the loader: the one for archives, or the one for packaged resources.</summary>
    public bool EnableUseBundle
    {
        get => m_Loader is VQ_BundleLoaderManager;
        set => m_Loader = value ? VQ_BundleLoaderManager.Instance : VQ_NoBundleLoaderManager.Instance;
    }

    public void InitLoader(Action? callback) => m_Loader?.InitLoader(callback);

    public void LoadScene(
        string? sceneName,
        Action? callback,
        bool isAsync,
        SceneLoadMode loadSceneMode,
        int priority
    ) => m_Loader?.LoadScene(sceneName, callback, isAsync, loadSceneMode, priority);

    public void LoadAsset(string? assetName, Action<string, StageObject?>? callback, int priority, bool isAsync) =>
        m_Loader?.LoadAsset(assetName, callback, priority, isAsync);

    public void ReleaseAsset(string assetName, StageObject? obj) => m_Loader?.ReleaseAsset(assetName, obj);

    public void FixRes() => m_Loader?.FixRes();

    public bool IsLoadActionFinish() => m_Loader?.IsLoadActionFinish() ?? false;
}
