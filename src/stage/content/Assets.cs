namespace Stage;

/// <summary>Packaged resources by path name, read only.</summary>
public static class PackagedResources
{
    private static Content.ContentStore Store => StageHost.Current.Content;

    public static StageObject? Load(string path) => Store.Load(path, typeof(StageObject));
    public static StageObject? Load(string path, Type type) => Store.Load(path, type);
    public static T? Load<T>(string path) where T : StageObject => (T?)Store.Load(path, typeof(T));
    public static Content.PendingLoad<StageObject?> LoadAsync(string path, Type type) => Store.LoadAsync(path, type);
    public static StageObject[] LoadAll(string path, Type type) => Store.LoadAll(path, type);

    /// <summary>Destroys an asset that was loaded from any content; loading it again makes a new one. Templates stay.</summary>
    public static void UnloadAsset(StageObject asset)
    {
        if (asset == null || asset is SceneObject or Component) return;
        foreach (Assets.AssetLibrary library in Libraries) if (library.Unload(asset)) return;
    }

    /// <summary>Frees every asset that no scene, no script and no code refers to.</summary>
    public static AsyncOperation UnloadUnusedAssets()
    {
        List<Assets.AssetLibrary> libraries = [.. Libraries];
        foreach (var library in libraries) library.Loosen();
        return StageHost.Current.Loads.Start(() => { GC.Collect(); return libraries; }, all => { foreach (var library in all) library.Tighten(); return true; });
    }

    private static IEnumerable<Assets.AssetLibrary> Libraries =>
        Store.Library is { } own ? AssetArchive.Libraries.Prepend(own) : AssetArchive.Libraries;
}

/// <summary>An asset made of plain fields, described by its class.</summary>
public abstract class DataAsset : StageObject
{
    public static T Create<T>() where T : DataAsset, new() => new();
    public static DataAsset Create(Type type) => (DataAsset)Activator.CreateInstance(type)!;
}

/// <summary>A file as it stands.</summary>
public sealed class TextAsset(byte[] bytes) : StageObject
{
    public byte[] Bytes { get; } = bytes;
    public string Text => System.Text.Encoding.UTF8.GetString(Bytes);
}

public sealed class AudioClip : StageObject;
public sealed class AnimationClip : StageObject;
public sealed class AnimatorController : StageObject;
