using Stage.Content;

namespace Stage;

/// <summary>A file of packed assets, found by bare name and type without regard to case. An open archive holds what was loaded from it,
/// so loading again gives the same object.</summary>
public sealed class AssetArchive : StageObject
{
    private AssetArchive() { }

    /// <summary>Sixteen characters, set once before the first archive opens. With another key an archive does not open.</summary>
    public static void SetKey(string key) => throw new NotImplementedException();

    /// <summary>The archive, or none with a line in the log; never an exception. Takes paths and packaged addresses.</summary>
    public static AssetArchive? LoadFromFile(string path) => throw new NotImplementedException();
    public static PendingLoad<AssetArchive?> LoadFromFileAsync(string path) => throw new NotImplementedException();
    public static AssetArchive? LoadFromMemory(byte[] bytes) => throw new NotImplementedException();
    public static PendingLoad<AssetArchive?> LoadFromMemoryAsync(byte[] bytes) => throw new NotImplementedException();

    public bool IsSceneArchive => throw new NotImplementedException();
    public string[] GetAllAssetNames() => throw new NotImplementedException();
    public bool Contains(string name) => throw new NotImplementedException();
    public StageObject? LoadAsset(string name, Type type) => throw new NotImplementedException();
    public T? LoadAsset<T>(string name) where T : StageObject => (T?)LoadAsset(name, typeof(T));
    public PendingLoad<StageObject?> LoadAssetAsync(string name, Type type) => throw new NotImplementedException();
    public StageObject[] LoadAllAssets() => throw new NotImplementedException();
    public PendingLoad<StageObject[]> LoadAllAssetsAsync() => throw new NotImplementedException();

    /// <summary>Closes the archive; what was loaded from it stays alive, or goes too.</summary>
    public void Unload(bool destroyLoaded) => throw new NotImplementedException();
    public static void UnloadAll(bool destroyLoaded) => throw new NotImplementedException();
}
