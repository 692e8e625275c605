using System.Collections;
using Stage.Scenes;
using VQ.AB;
using VQ.Manager;

namespace VQScene.Divider;

// Adds and removes scenes by name, for the chunks and for scripts.
public partial class SceneDivider
{
    private readonly HashSet<string> m_AdditiveScenes = [];

    /// <summary>The scenes to whose archive this divider holds a reference.</summary>
    private readonly HashSet<string> heldArchives = [];

    /// <summary>The scenes that are being loaded or unloaded, each with the requests that wait for that.</summary>
    private readonly Dictionary<string, List<Action>> inProgress = [];

    /// <summary>The last frame in which a load or an unload began.</summary>
    private int lastTurn = -1;

    public bool AdditiveSceneHasLoaded(string? sceneName) =>
        sceneName is not null && m_AdditiveScenes.Contains(sceneName);

    /// <summary>Opens a scene's archive, adds the scene and calls back, also if the scene could not be read.</summary>
    public void LoadAdditiveSceneAsync(string? sceneName, Action? onFinish) =>
        Load(sceneName, OpenArchiveAsync, onFinish);

    /// <summary>Like <see cref="LoadAdditiveSceneAsync"/>, but opens the archive synchronously.</summary>
    public void LoadAdditiveScene(string? sceneName, Action? onFinish) =>
        Load(sceneName, VQ_ResourceManager.GetInstance().LoadScene, onFinish);

    /// <summary>Unloads a scene that this divider has added, releases its archive and calls back.</summary>
    public void ReleaseAdditiveScene(string? chunkName, Action? OnReleaseFinish)
    {
        if (chunkName is null || OnReleaseFinish is null)
            return;
        if (!m_AdditiveScenes.Contains(chunkName))
            OnReleaseFinish();
        else if (inProgress.TryGetValue(chunkName, out List<Action>? waiting))
            waiting.Add(() => ReleaseAdditiveScene(chunkName, OnReleaseFinish));
        else
        {
            inProgress[chunkName] = [OnReleaseFinish];
            Run(RemoveScene(chunkName));
        }
    }

    public IEnumerator UnLoadNoUsedResources()
    {
        yield return PackagedResources.UnloadUnusedAssets();
    }

    private static void OpenArchiveAsync(string name, Action opened) =>
        VQ_ResourceManager_AB.GetInstance().LoadSceneAsync(name, opened);

    /// <param name="openArchive">Null if the scene comes from the packaged resources.</param>
    private void Load(string? name, Action<string, Action>? openArchive, Action? onFinish)
    {
        if (name is null || onFinish is null)
            return;
        if (inProgress.TryGetValue(name, out List<Action>? waiting))
            waiting.Add(() => Load(name, openArchive, onFinish));
        else if (m_AdditiveScenes.Contains(name))
            onFinish();
        else
        {
            inProgress[name] = [onFinish];
            if (openArchive is null)
                Run(AddScene(name));
            else
                openArchive(name, () => OnArchiveOpened(name));
        }
    }

    private void OnArchiveOpened(string name)
    {
        heldArchives.Add(name);
        Run(AddScene(name));
    }

    private void ReleaseArchive(string name)
    {
        if (heldArchives.Remove(name) && VQ_ResourceManager_AB.HasInstance)
            VQ_ResourceManager_AB.GetInstance().UnLoadSceneBundle(name);
    }

    /// <summary>The divider's own routines would end if it were deactivated, and leave a scene half loaded.</summary>
    private static void Run(IEnumerator steps) => VQ_ResourceManager.GetInstance().StartRoutine(steps);

    /// <summary>
    /// Returns true if a load or unload may begin now. A border asks for several, and each takes the main thread's
    /// time, so they begin one to a frame. Nothing waits while the target has no ground, as after a teleport.
    /// </summary>
    private bool TakeTurn()
    {
        if (lastTurn == Time.FrameCount && this != null && m_CurChunk is { m_State: ChunkState.Loaded })
            return false;
        lastTurn = Time.FrameCount;
        return true;
    }

    private IEnumerator AddScene(string name)
    {
        while (!TakeTurn())
            yield return null;
        // The map may have been left while the archive was opening.
        if (this == null)
        {
            ReleaseArchive(name);
            yield break;
        }
        yield return SceneManager.LoadSceneAsync(name, SceneLoadMode.Additive);
        if (SceneManager.GetSceneByName(name).IsLoaded)
            m_AdditiveScenes.Add(name);
        else
            ReleaseArchive(name);
        // A chunk that arrives after its map has been left must not stay in the next one.
        if (this == null)
            yield return RemoveScene(name);
        else
            Finish(name);
    }

    private IEnumerator RemoveScene(string name)
    {
        // By the time of its turn, the name could be that of the next map's chunk.
        Scene scene = SceneManager.GetSceneByName(name);
        while (!TakeTurn())
            yield return null;
        yield return SceneManager.UnloadSceneAsync(scene);
        m_AdditiveScenes.Remove(name);
        ReleaseArchive(name);
        Finish(name);
    }

    private void Finish(string name)
    {
        if (!inProgress.Remove(name, out List<Action>? waiting))
            return;
        foreach (Action next in waiting)
            if (this != null)
                DebugLog.Guard(next);
    }
}
