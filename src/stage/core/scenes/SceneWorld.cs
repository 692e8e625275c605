using Stage.Content;

namespace Stage.Scenes;

/// <summary>All loaded scenes of a host, with their objects.</summary>
public sealed class SceneWorld
{
    /// <summary>
    /// The seconds that scripts have after a scene change to load what they need and to close the previous archives.
    /// </summary>
    private const double ReleaseDelay = 1;

    private readonly LoadedScene kept = new("KeptAcrossScenes");
    private readonly List<SceneLoad> loads = [];
    private readonly Queue<(LoadedScene? Scene, AsyncOperation Done)> unloads = new();

    /// <summary>When the assets of the scenes that were left are released, in unscaled time.</summary>
    private double releaseAt = double.PositiveInfinity;

    internal SceneWorld() => Active = Add("");

    /// <summary>Names of scenes that can be loaded by number.</summary>
    public List<string> BuildList { get; } = [];

    /// <summary>
    /// The scene sources, tried in order. Each returns the scene's detached roots, or null if it has no such scene.
    /// </summary>
    public List<Func<string, PendingLoad<SceneObject[]>?>> Sources { get; } = [];

    /// <summary>Raised when a requested scene cannot be read. The scenes that are open stay.</summary>
    public event Action<SceneLoad>? LoadFailed;

    /// <summary>The loaded scenes; never empty. Objects kept across scenes belong to none of them.</summary>
    internal List<LoadedScene> Open { get; } = [];
    internal LoadedScene Active { get; private set; }

    /// <summary>Returns all components of a type, scene by scene and depth first.</summary>
    public List<T> Components<T>(bool includeInactive)
        where T : class
    {
        List<T> found = [];
        foreach (SceneNode root in Roots)
            root.Owner.CollectInChildren(found, includeInactive);
        return found;
    }

    private IEnumerable<SceneNode> Roots => Open.Prepend(kept).SelectMany(scene => scene.Roots);

    /// <summary>A path that begins with "/" begins at a root.</summary>
    internal SceneObject? Find(string path)
    {
        foreach (SceneNode root in Roots)
        {
            SceneNode? found = Find(root, path.AsSpan().Trim('/'), !path.StartsWith('/'));
            if (found != null)
                return found.Owner;
        }
        return null;
    }

    private static SceneNode? Find(SceneNode node, ReadOnlySpan<char> path, bool alsoBelow)
    {
        if (!node.Owner.ActiveInHierarchy)
            return null;
        if (path.SequenceEqual(node.Name))
            return node;
        int slash = path.IndexOf('/');
        SceneNode? found =
            slash >= 0 && path[..slash].SequenceEqual(node.Name) ? node.Find(path[(slash + 1)..], true) : null;
        for (int i = 0; found == null && alsoBelow && i < node.ChildCount; i++)
            found = Find(node.GetChild(i), path, true);
        return found;
    }

    internal LoadedScene Add(string name)
    {
        Open.Add(new(name));
        return Open[^1];
    }

    /// <summary>Brings a detached object to the root of the active scene. No hook runs.</summary>
    internal void Place(SceneObject root) => Active.Add(root);

    internal void Keep(SceneObject o)
    {
        if (o.Home is not null && o.Home != kept)
            kept.Add(o.Node.Root.Owner);
    }

    internal bool Activate(LoadedScene? scene)
    {
        if (scene is null || !Open.Contains(scene))
            return false;
        (LoadedScene old, Active) = (Active, scene);
        if (old != scene)
            SceneManager.RaiseActiveChanged(new(old), new(scene));
        return true;
    }

    internal SceneLoad Load(string name, SceneLoadMode mode, bool isUrgent)
    {
        loads.Add(
            new(
                name,
                mode,
                Sources.Select(source => source(name)).FirstOrDefault(content => content is not null),
                isUrgent
            )
        );
        return loads[^1];
    }

    internal AsyncOperation Unload(LoadedScene? scene)
    {
        AsyncOperation done = new();
        if (scene is not null)
            scene.IsLeaving = true;
        unloads.Enqueue((scene, done));
        return done;
    }

    /// <summary>
    /// Applies the loads and unloads requested since the previous frame. Runs at the start of a frame.
    /// </summary>
    internal void TakeEffect()
    {
        if (StageHost.Current.Clock.UnscaledNow >= releaseAt)
        {
            releaseAt = double.PositiveInfinity;
            PackagedResources.UnloadUnusedAssets();
        }
        for (int left = unloads.Count; left > 0; left--)
        {
            var (scene, done) = unloads.Dequeue();
            if (scene is not null && Open.Contains(scene))
                Drop(scene);
            done.Complete();
        }
        if (loads.Count == 0)
            return;
        // When a load is ready, earlier loads are finished synchronously, so the order never depends on read speed.
        List<SceneLoad> allowed = loads.FindAll(load => load.AllowSceneActivation);
        foreach (SceneLoad load in allowed[..(allowed.FindLastIndex(load => load.IsReady) + 1)])
        {
            loads.Remove(load);
            if (load.TakeRoots() is { } roots)
                Appear(load, roots);
            else
                Listeners.Raise(LoadFailed, listener => listener(load));
            load.Complete();
        }
    }

    private void Appear(SceneLoad load, SceneObject[] roots)
    {
        LoadedScene old = Active;
        LoadedScene scene = Add(load.Name);
        if (load.Mode == SceneLoadMode.Single)
        {
            Active = scene;
            foreach (LoadedScene other in Open.FindAll(other => other != scene))
                Drop(other);
            StageHost.Current.Clock.SceneLoadedAt = StageHost.Current.Clock.Now;
            releaseAt = Math.Min(releaseAt, StageHost.Current.Clock.UnscaledNow + ReleaseDelay);
        }
        foreach (SceneObject root in roots)
            scene.Add(root);
        Activation.Refresh(roots);
        if (load.Mode == SceneLoadMode.Single)
            SceneManager.RaiseActiveChanged(new(old), new(scene));
        SceneManager.RaiseLoaded(new(scene), load.Mode);
    }

    private void Drop(LoadedScene scene)
    {
        scene.DestroyAll();
        scene.IsGone = true;
        Open.Remove(scene);
        if (Active == scene)
            Activate(Open.Count > 0 ? Open[0] : Add(""));
        SceneManager.RaiseUnloaded(new(scene));
    }

    /// <summary>
    /// Destroys everything. Objects kept across scenes go last, because the hooks of others may still need them.
    /// </summary>
    internal void Clear()
    {
        for (int pass = 0; pass < 2; pass++)
            foreach (LoadedScene scene in Open.Append(kept).ToArray())
                scene.DestroyAll();
    }
}
