using Stage.Content;

namespace VQ.Resource;

/// <summary>
/// Opens one archive after its dependencies. Members of a dependency cycle open without waiting for each other, and
/// finish once all of them are open.
/// </summary>
public partial class VQ_BundleLoader(VQ_BundleLoaderManager manager, string name)
{
    private MultiLoaderState m_State;
    private HashSet<string> cycle = [];
    private PendingLoad<AssetArchive?>? opening;
    private AssetArchive? archive;

    /// <summary>The seconds after which an archive that has not opened counts as a dead link.</summary>
    [PerHost]
    public static int MaxLoadTime { get; set; } = 30;

    public string Name => name;
    public VQ_Bundle? BundleInfo { get; private set; }
    public VQ_Resource? Resource { get; set; }
    public LoaderState State { get; set; }
    public LoadPriority Priority { get; set; }
    public bool IsAsync { get; set; }
    public bool IsDestroyed { get; private set; }

    /// <summary>The seconds spent in the load step so far.</summary>
    public float BeginLoadTime { get; private set; }

    public bool IsLoading => m_State == MultiLoaderState.Load;
    public bool IsDone => m_State == MultiLoaderState.Done;

    /// <summary>True once the archive can be used: it is open, and so is the rest of its cycle.</summary>
    public bool IsFinished => IsDone && cycle.All(member => PendingLoader(member)?.IsDone != false);

    public AssetArchive? Archive => opening is { IsDone: true } ? opening.Result : archive;

    internal bool HasDependencies => BundleInfo?.DependsOn.Count > 0;

    /// <summary>
    /// The direct dependencies, and all members of the cycle, which can only succeed or fail together.
    /// </summary>
    private IEnumerable<string> Dependencies => cycle.Union(BundleInfo?.DependsOn ?? []);

    public void BeginPreload()
    {
        m_State = MultiLoaderState.None;
        cycle = VQ_BundleInfoManager.Instance.CycleOf(name);
        foreach (string needed in Dependencies)
            manager.PreloadBundle(needed, null, Priority, IsAsync, Resource?.IsSceneRes == true);
        NextState();
    }

    public void Update()
    {
        if (m_State == MultiLoaderState.None)
            return;
        if (Dependencies.Any(HasFailed))
            manager.Fail(name);
        else if (m_State == MultiLoaderState.Preload && Dependencies.All(IsSettled))
        {
            BeginLoad();
            NextState();
        }
        else if (IsLoading)
            WaitForArchive();
    }

    public void BeginLoad()
    {
        string path = VQ_BundleInfoManager.Instance.GetFinalBundlePath(name);
        if (IsAsync)
            opening = AssetArchive.LoadFromFileAsync(path);
        else
            archive = AssetArchive.LoadFromFile(path);
        BeginLoadTime = 0f;
    }

    public bool IsAllDone() => Archive != null;

    public void NextState() => m_State++;

    /// <summary>Cancels the load. An archive that has not been passed on is closed, even if it opens later.</summary>
    public void Destroy()
    {
        if (State != LoaderState.Over)
        {
            Close(archive);
            if (opening is { } abandoned)
                abandoned.Completed += _ => Close(abandoned.Result);
        }
        Reset(null);
        IsDestroyed = true;
    }

    internal void Reset(VQ_Bundle? bundleInfo)
    {
        BundleInfo = bundleInfo;
        m_State = MultiLoaderState.None;
        opening = null;
        archive = null;
        IsDestroyed = false;
    }

    private static void Close(AssetArchive? unused)
    {
        if (unused != null)
            unused.Unload(true);
    }

    private void WaitForArchive()
    {
        if (IsAllDone())
            NextState();
        else if ((BeginLoadTime += Time.Delta) >= MaxLoadTime)
        {
            DebugLog.Error("#BundleLoader#dead link: " + name);
            manager.Fail(name);
        }
    }

    private VQ_BundleLoader? PendingLoader(string bundleName) =>
        manager.GetDownloadResource(bundleName) is { ResOK: false } request ? request.Loader : null;

    private bool IsSettled(string needed) => cycle.Contains(needed) || PendingLoader(needed) is null;

    private bool HasFailed(string needed) =>
        PendingLoader(needed) is null && manager.CacheManager.FindOpenArchive(needed) == null;
}
