namespace Stage.Scenes;

/// <summary>A handle to a scene. After unloading it is invalid and empty, but keeps its name.</summary>
public readonly record struct Scene
{
    internal Scene(LoadedScene? loaded) => Loaded = loaded;

    internal LoadedScene? Loaded { get; }

    /// <summary>Unique in the process; 0 for no scene.</summary>
    public int Handle => Loaded?.Handle ?? 0;
    public bool IsValid => Loaded is { IsGone: false };

    /// <summary>False as soon as unloading has been requested.</summary>
    public bool IsLoaded => Loaded is { IsGone: false, IsLeaving: false };
    public string Name => Loaded?.Name ?? "";

    /// <summary>The scene's name in the content, without a folder or extension.</summary>
    public string Path => Name;

    /// <summary>The index in the content's list of scenes, or -1 if the scene is not listed.</summary>
    public int BuildIndex => StageHost.Current.Scenes.BuildList.IndexOf(Name);
    public int RootCount => Loaded?.Roots.Count ?? 0;

    public SceneObject[] GetRootObjects() => Loaded?.Roots.Select(node => node.Owner).ToArray() ?? [];

    public override string ToString() => Name;
}
