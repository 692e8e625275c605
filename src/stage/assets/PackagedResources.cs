namespace Stage;

/// <summary>Packaged resources by path name, read only.</summary>
public static class PackagedResources
{
    private static Assets.ContentStore Store => StageHost.Current.Content;

    public static StageObject? Load(string path) => Store.Load(path, typeof(StageObject));

    public static StageObject? Load(string path, Type type) => Store.Load(path, type);

    public static T? Load<T>(string path)
        where T : StageObject => (T?)Store.Load(path, typeof(T));

    public static Content.PendingLoad<StageObject?> LoadAsync(string path, Type? type = null) =>
        Store.LoadAsync(path, type ?? typeof(StageObject));

    /// <summary>Loads the assets of that path, and all in the folder of that name.</summary>
    public static StageObject[] LoadAll(string path, Type? type = null) =>
        Store.LoadAll(path, type ?? typeof(StageObject));

    /// <summary>Every living object of a class: assets, templates and inactive objects too.</summary>
    public static StageObject[] FindAll(Type type) =>
        [.. ObjectTable.OfType<StageObject>().Where(type.IsInstanceOfType)];

    public static StageObject? FindById(int instanceId) => ObjectTable.Find(instanceId);

    /// <summary>
    /// Destroys an asset that was loaded from any content; loading it again makes a new one. Templates stay.
    /// </summary>
    public static void UnloadAsset(StageObject asset)
    {
        if (asset == null || asset is SceneObject or Component)
            return;
        foreach (Assets.AssetLibrary library in Libraries)
            if (library.Unload(asset))
                return;
    }

    /// <summary>
    /// Frees every asset that no scene, no script and no code refers to. The stage does this itself after a scene has
    /// replaced all others.
    /// </summary>
    public static AsyncOperation UnloadUnusedAssets()
    {
        List<Assets.AssetLibrary> libraries = [.. Libraries];
        foreach (var library in libraries)
            library.WeakenReferences();
        return StageHost.Current.Loads.Start(
            () =>
            {
                CollectInBackground();
                return libraries;
            },
            all =>
            {
                foreach (var library in all)
                    library.RestoreReferences();
                return true;
            },
            "search for unused assets"
        );
    }

    /// <summary>Collects all garbage while the other threads go on, and returns when that is done.</summary>
    private static void CollectInBackground()
    {
        long last = LastFullCollection;
        GC.Collect(GC.MaxGeneration, GCCollectionMode.Forced, blocking: false);
        while (LastFullCollection == last)
            Thread.Sleep(1);
    }

    private static long LastFullCollection =>
        Math.Max(GC.GetGCMemoryInfo(GCKind.Background).Index, GC.GetGCMemoryInfo(GCKind.FullBlocking).Index);

    private static IEnumerable<Assets.AssetLibrary> Libraries =>
        Store.Library is { } own ? AssetArchive.Libraries.Prepend(own) : AssetArchive.Libraries;
}
