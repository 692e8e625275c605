using Stage.Events;

namespace Stage.Scenes;

/// <summary>
/// Loads, unloads and finds scenes. Loads take effect at the start of a frame, in the order in which they were asked
/// for.
/// </summary>
public sealed partial class SceneManager
{
    private static SceneWorld World => StageHost.Current.Scenes;

    [PerHost]
    public static event StageAction<Scene, SceneLoadMode>? SceneLoaded;

    [PerHost]
    public static event StageAction<Scene>? SceneUnloaded;

    /// <summary>Raised with the previous and the new active scene.</summary>
    [PerHost]
    public static event StageAction<Scene, Scene>? ActiveSceneChanged;

    public static int SceneCount => World.Open.Count;

    /// <summary>How many scenes can be loaded by number.</summary>
    public static int PackagedSceneCount => World.BuildList.Count;

    /// <summary>The scene in which new objects are created.</summary>
    public static Scene ActiveScene => new(World.Active);

    public static bool SetActiveScene(Scene scene) => World.Activate(scene.Loaded);

    public static Scene GetSceneAt(int index) => new(World.Open[index]);

    /// <summary>Returns an invalid scene if no scene of that name is loaded.</summary>
    public static Scene GetSceneByName(string name) => new(World.Open.Find(scene => scene.Name == name));

    public static Scene GetSceneByBuildIndex(int buildIndex) =>
        World.BuildList.ElementAtOrDefault(buildIndex) is { } name ? GetSceneByName(name) : default;

    public static Scene CreateScene(string name) => new(World.Add(name));

    /// <summary>Loads a scene at the start of the next frame, blocking then if it has not been read yet.</summary>
    public static void LoadScene(string name, SceneLoadMode mode = SceneLoadMode.Single) =>
        World.Load(name, mode, true);

    public static void LoadScene(int buildIndex, SceneLoadMode mode = SceneLoadMode.Single) =>
        LoadScene(NameOf(buildIndex), mode);

    public static SceneLoad LoadSceneAsync(string name, SceneLoadMode mode = SceneLoadMode.Single) =>
        World.Load(name, mode, false);

    public static SceneLoad LoadSceneAsync(int buildIndex, SceneLoadMode mode = SceneLoadMode.Single) =>
        LoadSceneAsync(NameOf(buildIndex), mode);

    /// <summary>The operation completes at the start of the next frame, even if there is no such scene.</summary>
    public static AsyncOperation UnloadSceneAsync(Scene scene) => World.Unload(scene.Loaded);

    public static AsyncOperation UnloadSceneAsync(string name) => UnloadSceneAsync(GetSceneByName(name));

    public static AsyncOperation UnloadSceneAsync(int buildIndex) => UnloadSceneAsync(GetSceneByBuildIndex(buildIndex));

    public static void MoveToScene(SceneObject root, Scene scene)
    {
        if (!root.Scene.IsValid || root.Node.Parent != null || !scene.IsValid)
            throw new ArgumentException($"{root.Name} cannot move to that scene.");
        scene.Loaded!.Add(root);
    }

    /// <summary>Moves all objects over and unloads the source.</summary>
    public static void MergeScenes(Scene source, Scene target)
    {
        if (source == target)
            return;
        foreach (SceneObject root in source.GetRootObjects())
            MoveToScene(root, target);
        UnloadSceneAsync(source);
    }

    private static string NameOf(int buildIndex) =>
        World.BuildList.ElementAtOrDefault(buildIndex)
        ?? throw new ArgumentException($"The content has no scene number {buildIndex}.");

    internal static void RaiseLoaded(Scene scene, SceneLoadMode mode) =>
        Listeners.Raise(SceneLoaded, listener => listener(scene, mode));

    internal static void RaiseUnloaded(Scene scene) => Listeners.Raise(SceneUnloaded, listener => listener(scene));

    internal static void RaiseActiveChanged(Scene old, Scene now) =>
        Listeners.Raise(ActiveSceneChanged, listener => listener(old, now));
}
