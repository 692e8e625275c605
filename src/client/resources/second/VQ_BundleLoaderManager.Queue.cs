namespace VQ.Resource;

// The queues of archive loaders. Archives without dependencies always start before those that have some.
public partial class VQ_BundleLoaderManager
{
    public delegate bool ActionAndResult(VQ_BundleLoader loader);

    private readonly Dictionary<string, VQ_BundleLoader> m_CachedLoaders = [];
    private readonly List<VQ_BundleLoader> m_WatiForNoDependLoaders = [];
    private readonly List<VQ_BundleLoader> m_WaitForDependLoaders = [];
    private readonly List<VQ_BundleLoader> m_DownLoaders = [];
    private bool m_SortDirty;

    /// <summary>How many files may be opening at once. Loaders that wait for other archives do not count.</summary>
    public int MaxLoader { get; set; } = 8;

    public bool IsFree => m_DownLoaders.Count + m_WatiForNoDependLoaders.Count + m_WaitForDependLoaders.Count == 0;

    /// <summary>Returns the archive's running or queued loader, and queues one if there is none.</summary>
    public VQ_BundleLoader AddLoader(string loaderName)
    {
        if (FindActive(loaderName) is { } active)
            return active;
        VQ_BundleLoader loader = GetResrouceLoader(loaderName);
        loader.State = LoaderState.Wait;
        if (loader.HasDependencies)
            AddWaitForDependLoaders(loader);
        else
        {
            m_WatiForNoDependLoaders.Add(loader);
            m_SortDirty = true;
        }
        return loader;
    }

    /// <summary>Reuses the archive's earlier loader, or creates one.</summary>
    public VQ_BundleLoader GetResrouceLoader(string loaderName)
    {
        if (!m_CachedLoaders.Remove(loaderName, out VQ_BundleLoader? loader))
            loader = new(this, loaderName);
        loader.Reset(Map.GetBundle(loaderName));
        return loader;
    }

    /// <summary>Queues the loader before the first one that depends on it, or else at the front.</summary>
    public void AddWaitForDependLoaders(VQ_BundleLoader loader)
    {
        int dependent = m_WaitForDependLoaders.FindIndex(other =>
            other.BundleInfo?.DependsOn.Contains(loader.Name) == true
        );
        m_WaitForDependLoaders.Insert(Math.Max(dependent, 0), loader);
    }

    /// <summary>Keeps a finished or dropped loader for reuse, unless another has already replaced it.</summary>
    public void CachedLoader(VQ_BundleLoader loader)
    {
        loader.State = LoaderState.Over;
        if (FindActive(loader.Name) is null)
            m_CachedLoaders[loader.Name] = loader;
    }

    public bool HasLoaderFinished(string loaderName) => m_CachedLoaders.ContainsKey(loaderName);

    /// <summary>Has no effect on an archive with dependencies, whose queue is not ordered by priority.</summary>
    public void SetLoaderPriority(VQ_BundleLoader? loader, LoadPriority priority)
    {
        if (loader is null || loader.Priority == priority || loader.HasDependencies)
            return;
        loader.Priority = priority;
        m_SortDirty = true;
    }

    public void SortLoader()
    {
        if (m_SortDirty)
            m_WatiForNoDependLoaders.Sort((a, b) => b.Priority.CompareTo(a.Priority));
        m_SortDirty = false;
    }

    public void UpdateDowning()
    {
        int free = MaxLoader - StepRunning();
        SortLoader();
        List<VQ_BundleLoader> queue =
            m_WatiForNoDependLoaders.Count > 0 ? m_WatiForNoDependLoaders : m_WaitForDependLoaders;
        for (; free > 0 && queue.Count > 0; free--)
        {
            VQ_BundleLoader loader = queue[0];
            queue.RemoveAt(0);
            if (loader.IsDestroyed)
            {
                CachedLoader(loader);
                continue;
            }
            m_DownLoaders.Add(loader);
            loader.State = LoaderState.Loading;
            loader.Update();
        }
    }

    // Each of these visits one list in order, and stops at the first loader for which the function returns true.
    public void ForeachAndBreakDownLoaders(ActionAndResult visit) => m_DownLoaders.Exists(visit.Invoke);

    public void ForeachAndBreakWaitForNoDependLoaders(ActionAndResult visit) =>
        m_WatiForNoDependLoaders.Exists(visit.Invoke);

    public void ForeachAndBreakWaitForDependLoaders(ActionAndResult visit) =>
        m_WaitForDependLoaders.Exists(visit.Invoke);

    private VQ_BundleLoader? FindActive(string loaderName) =>
        m_DownLoaders
            .Concat(m_WatiForNoDependLoaders)
            .Concat(m_WaitForDependLoaders)
            .FirstOrDefault(loader => loader.Name == loaderName && !loader.IsDestroyed);

    /// <summary>Steps the running loaders, and returns how many are still opening their files.</summary>
    private int StepRunning()
    {
        // All are stepped before any is reported, so that the members of a cycle finish in the same frame.
        foreach (VQ_BundleLoader loader in m_DownLoaders)
            loader.Update();
        foreach (VQ_BundleLoader loader in m_DownLoaders.FindAll(loader => loader.IsDestroyed || loader.IsFinished))
        {
            m_DownLoaders.Remove(loader);
            CachedLoader(loader);
            if (loader.IsFinished)
                loader.Resource?.OnLoadRes();
        }
        return m_DownLoaders.Count(loader => loader.IsLoading);
    }
}
