using Stage.Scenes;

namespace VQ.Resource;

/// <summary>
/// A source of assets and scenes behind <see cref="Manager.VQ_ResourceManagerNew"/>. Main thread only.
/// </summary>
public interface VQ_BaseLoader
{
    void InitLoader(Action? callback);

    void PreloadBundle(
        string? bundleName,
        Action<string, AssetArchive?>? callback,
        LoadPriority priority,
        bool isAsync,
        bool IsSceneLoader
    );

    /// <param name="priority">A <see cref="LoadPriority"/>.</param>
    void LoadScene(string? sceneName, Action? callback, bool isAsync, SceneLoadMode loadSceneMode, int priority);

    /// <param name="priority">A <see cref="LoadPriority"/>.</param>
    void LoadAsset(string? assetName, Action<string, StageObject?>? callback, int priority, bool isAsync);

    void ReleaseAsset(string assetName, StageObject? obj);

    /// <summary>Deletes the data folder with everything in it.</summary>
    void FixRes();

    /// <summary>Returns true once the combat actions have been read.</summary>
    bool IsLoadActionFinish();
}
