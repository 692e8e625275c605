namespace Stage.Scenes;

/// <summary>A scene that was loaded or made. Once unloaded it is invalid and empty, but still tells its name.</summary>
public readonly record struct Scene
{
    internal Scene(LoadedScene? loaded) => Loaded = loaded;

    internal LoadedScene? Loaded { get; }

    /// <summary>Unique in the process; 0 for no scene.</summary>
    public int Handle => Loaded?.Handle ?? 0;
    public bool IsValid => Loaded is { IsGone: false };
    public bool IsLoaded => IsValid;
    public string Name => Loaded?.Name ?? "";

    /// <summary>What content finds it by: its bare name.</summary>
    public string Path => Name;

    /// <summary>Place in the content's list of scenes; -1 when it stands in none.</summary>
    public int BuildIndex => StageHost.Current.Scenes.BuildList.IndexOf(Name);
    public int RootCount => Loaded?.Roots.Count ?? 0;

    public SceneObject[] GetRootObjects() => Loaded?.Roots.Select(node => node.Owner).ToArray() ?? [];

    public override string ToString() => Name;
}
