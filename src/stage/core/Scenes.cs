namespace Stage.Scenes;

public enum SceneLoadMode { Single, Additive }

/// <summary>A loaded scene, by handle. Once unloaded it is invalid.</summary>
public readonly struct Scene(int handle) : IEquatable<Scene>
{
    public int Handle { get; } = handle;
    private SceneWorld.Entry? Entry => StageHost.IsRunning ? StageHost.Current.Scenes.Entries.Find(Is) : null;
    private bool Is(SceneWorld.Entry entry) => entry.Handle == Handle;

    public bool IsValid => Entry is not null;
    public bool IsLoaded => IsValid;
    public string Name => Entry?.Name ?? "";
    public string Path => Name;
    /// <summary>Place in the content's list of scenes; -1 when it stands in none.</summary>
    public int BuildIndex => StageHost.Current.Scenes.BuildList.IndexOf(Name);
    public int RootCount => Entry?.Roots.Count ?? 0;
    public SceneObject[] GetRootObjects() => Entry?.Roots.Select(node => node.Owner).ToArray() ?? [];

    public static bool operator ==(Scene a, Scene b) => a.Handle == b.Handle;
    public static bool operator !=(Scene a, Scene b) => a.Handle != b.Handle;
    public bool Equals(Scene other) => Handle == other.Handle;
    public override bool Equals(object? other) => other is Scene scene && Equals(scene);
    public override int GetHashCode() => Handle;
    public override string ToString() => Name;
}

/// <summary>Loads, unloads and finds scenes. A load takes effect at the start of the next frame.</summary>
public static class SceneManager
{
    private static SceneWorld World => StageHost.Current.Scenes;

    public static event Action<Scene, SceneLoadMode>? SceneLoaded;
    public static event Action<Scene>? SceneUnloaded;
    /// <summary>The old scene, then the new one.</summary>
    public static event Action<Scene, Scene>? ActiveSceneChanged;

    public static int SceneCount => World.Entries.Count(e => e != World.Persistent);
    public static Scene ActiveScene => new(World.ActiveEntry.Handle);
    public static bool SetActiveScene(Scene scene) => World.SetActive(scene.Handle);
    public static Scene GetSceneAt(int index) => new(World.Entries.Where(e => e != World.Persistent).ElementAt(index).Handle);
    public static Scene GetSceneByName(string name) => new(World.Entries.Find(e => e.Name == name)?.Handle ?? 0);
    public static Scene CreateScene(string name) => new(World.Add(name).Handle);

    public static void LoadScene(string name, SceneLoadMode mode = SceneLoadMode.Single) => LoadSceneAsync(name, mode).Urgent = true;
    public static SceneLoad LoadSceneAsync(string name, SceneLoadMode mode = SceneLoadMode.Single) => World.Load(name, mode);
    public static void LoadScene(int buildIndex, SceneLoadMode mode = SceneLoadMode.Single) => LoadScene(World.BuildList[buildIndex], mode);

    /// <summary>Ends at the start of the next frame, also when there is no such scene.</summary>
    public static AsyncOperation UnloadSceneAsync(Scene scene) => World.Unload(scene.Handle);
    public static AsyncOperation UnloadSceneAsync(string name) => UnloadSceneAsync(GetSceneByName(name));

    public static void MoveToScene(SceneObject root, Scene scene) => World.MoveTo(root, scene.Handle);
    public static void MergeScenes(Scene source, Scene target) { foreach (SceneObject root in source.GetRootObjects()) MoveToScene(root, target); UnloadSceneAsync(source); }

    internal static void TellLoaded(Scene scene, SceneLoadMode mode) => Each(SceneLoaded, l => ((Action<Scene, SceneLoadMode>)l)(scene, mode));
    internal static void TellUnloaded(Scene scene) => Each(SceneUnloaded, l => ((Action<Scene>)l)(scene));
    internal static void TellActiveChanged(Scene old, Scene now) => Each(ActiveSceneChanged, l => ((Action<Scene, Scene>)l)(old, now));
    internal static void Forget() { SceneLoaded = null; SceneUnloaded = null; ActiveSceneChanged = null; }

    private static void Each(Delegate? listeners, Action<Delegate> call)
    {
        foreach (var listener in listeners?.GetInvocationList() ?? []) DebugLog.Guard(() => call(listener));
    }
}

/// <summary>A scene on its way. It ends in every case; a scene that cannot be read ends with an error in the log.</summary>
public sealed class SceneLoad(string name, SceneLoadMode mode) : AsyncOperation
{
    public string Name => name;
    public SceneLoadMode Mode => mode;
    internal bool Urgent;
    internal Content.PendingLoad<SceneObject[]>? Content;
    public override float Progress => IsDone ? 1f : Content?.IsDone == true ? 0.9f : 0.1f;
}

/// <summary>All loaded scenes of a host and what stands in them.</summary>
public sealed class SceneWorld
{
    internal sealed class Entry(string name, int handle)
    {
        public string Name => name;
        public int Handle => handle;
        public readonly List<SceneNode> Roots = [];
    }

    private static int lastHandle;
    private readonly List<SceneLoad> loads = [];
    private readonly List<(int Handle, AsyncOperation Done)> unloads = [];

    internal readonly List<Entry> Entries = [];
    internal Entry Persistent { get; }
    internal Entry ActiveEntry { get; private set; }

    internal SceneWorld() { Persistent = Add("KeptAcrossScenes"); ActiveEntry = Add(""); }

    /// <summary>Names of scenes that can be loaded by number.</summary>
    public List<string> BuildList { get; } = [];

    /// <summary>Where scenes come from, asked in order: the roots of the scene, detached, or none when the source has no such scene.</summary>
    public List<Func<string, Content.PendingLoad<SceneObject[]>?>> Sources { get; } = [];

    internal Entry Add(string name)
    {
        Entry entry = new(name, ++lastHandle);
        Entries.Add(entry);
        return entry;
    }

    internal SceneLoad Load(string name, SceneLoadMode mode)
    {
        SceneLoad load = new(name, mode);
        foreach (var source in Sources) if ((load.Content = source(name)) is not null) break;
        loads.Add(load);
        return load;
    }

    internal AsyncOperation Unload(int handle)
    {
        AsyncOperation done = new();
        unloads.Add((handle, done));
        return done;
    }

    /// <summary>The first step of a frame: what was asked for since the last one appears or goes.</summary>
    internal void TakeEffect()
    {
        foreach (var (handle, done) in unloads.ToArray())
        {
            if (Entries.Find(e => e.Handle == handle && e != Persistent) is { } entry) Drop(entry);
            done.Complete();
        }
        unloads.Clear();
        foreach (SceneLoad load in loads.ToArray())
        {
            if (!load.AllowSceneActivation || !(load.Urgent || load.Content is null || load.Content.IsDone)) continue;
            loads.Remove(load);
            Appear(load);
        }
    }

    private void Appear(SceneLoad load)
    {
        SceneObject[]? roots = null;
        try { roots = load.Content?.Result ?? throw new FileNotFoundException($"There is no scene \"{load.Name}\"."); }
        catch (Exception error) { DebugLog.Exception(error); }
        if (roots is not null)
        {
            Entry old = ActiveEntry, entry = Add(load.Name);
            if (load.Mode == SceneLoadMode.Single)
            {
                ActiveEntry = entry;
                foreach (Entry other in Entries.ToArray()) if (other != entry && other != Persistent) Drop(other);
                StageHost.Current.Clock.SceneLoadedAt = StageHost.Current.Clock.Now;
            }
            foreach (SceneObject root in roots) { root.SceneHandle = entry.Handle; entry.Roots.Add(root.Node); }
            foreach (SceneObject root in roots) MarkPlaced(root, entry.Handle);
            foreach (SceneObject root in roots) root.RefreshActive();
            if (ActiveEntry == entry) SceneManager.TellActiveChanged(new(old.Handle), new(entry.Handle));
            SceneManager.TellLoaded(new(entry.Handle), load.Mode);
        }
        load.Complete();
    }

    private void Drop(Entry entry)
    {
        foreach (SceneNode root in entry.Roots.ToArray()) StageObject.DestroyNow(root.Owner);
        Entries.Remove(entry);
        if (ActiveEntry == entry) ActiveEntry = Entries.Find(e => e != Persistent) ?? Add("");
        SceneManager.TellUnloaded(new(entry.Handle));
    }

    internal bool SetActive(int handle)
    {
        if (Entries.Find(e => e.Handle == handle) is not { } entry) return false;
        Entry old = ActiveEntry;
        ActiveEntry = entry;
        if (old != entry) SceneManager.TellActiveChanged(new(old.Handle), new(entry.Handle));
        return true;
    }

    private static void MarkPlaced(SceneObject o, int handle)
    {
        o.IsPlaced = handle != 0;
        o.SceneHandle = handle;
        foreach (SceneNode child in o.Node.Children) MarkPlaced(child.Owner, handle);
    }

    /// <summary>Brings a detached object into a scene, under a parent or at the active scene's root, and runs its hooks.</summary>
    internal void Place(SceneObject o, SceneNode? parent, bool keepWorld = false)
    {
        if (parent != null) { o.Node.SetParent(parent, keepWorld); return; }
        ActiveEntry.Roots.Add(o.Node);
        MarkPlaced(o, ActiveEntry.Handle);
        o.RefreshActive();
    }

    /// <summary>Keeps the lists of roots right after an object changed its parent.</summary>
    internal void Moved(SceneObject o)
    {
        SceneNode? parent = o.Node.Parent;
        Entry? old = Entries.Find(e => e.Handle == o.SceneHandle);
        if (parent != null) { old?.Roots.Remove(o.Node); MarkPlaced(o, parent.Owner.SceneHandle); }
        else if (old is not null && !old.Roots.Contains(o.Node)) old.Roots.Add(o.Node);
    }

    internal void Remove(SceneObject o) => Entries.Find(e => e.Handle == o.SceneHandle)?.Roots.Remove(o.Node);
    internal IList<SceneNode> RootsBeside(SceneObject o) => (IList<SceneNode>?)Entries.Find(e => e.Handle == o.SceneHandle)?.Roots ?? [];
    internal void Keep(SceneObject o) => MoveTo(o.Node.Root.Owner, Persistent.Handle);

    internal void MoveTo(SceneObject root, int handle)
    {
        if (root.Node.Parent != null || Entries.Find(e => e.Handle == handle) is not { } target) throw new ArgumentException($"{root.Name} cannot move to that scene.");
        Remove(root);
        target.Roots.Add(root.Node);
        MarkPlaced(root, handle);
    }

    /// <summary>All active objects, scene by scene, depth first.</summary>
    public IEnumerable<SceneObject> Active()
    {
        foreach (Entry entry in Entries.ToArray())
            foreach (SceneNode root in entry.Roots.ToArray())
                foreach (SceneObject o in Walk(root)) yield return o;
    }

    private static IEnumerable<SceneObject> Walk(SceneNode node)
    {
        if (!node.Owner.ActiveInHierarchy) yield break;
        yield return node.Owner;
        for (int i = 0; i < node.ChildCount; i++)
            foreach (SceneObject below in Walk(node.GetChild(i))) yield return below;
    }

    public List<T> Components<T>(bool includeInactive) where T : class
    {
        List<T> found = [];
        foreach (Entry entry in Entries)
            foreach (SceneNode root in entry.Roots) root.Owner.CollectInChildren(found, includeInactive);
        return found;
    }

    internal SceneObject? Find(string name)
    {
        string[] path = name.Trim('/').Split('/');
        foreach (SceneObject o in Active())
        {
            if (o.Name != path[0] || (name.StartsWith('/') && o.Node.Parent != null)) continue;
            if (path.Length == 1) return o;
            SceneNode? below = o.Node.Find(string.Join('/', path[1..]));
            if (below != null && below.Owner.ActiveInHierarchy) return below.Owner;
        }
        return null;
    }

    internal void Clear() { foreach (Entry entry in Entries.ToArray()) foreach (SceneNode root in entry.Roots.ToArray()) StageObject.DestroyNow(root.Owner); }
}
