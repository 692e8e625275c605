namespace VQScene.Divider;

/// <summary>
/// Stands on a chunk's root. It collects the chunk's combined meshes, one filter a frame, and destroys them when the
/// chunk is unloaded.
/// </summary>
public class SceneCombinedMeshController : ScriptComponent
{
    public const string COMBINED_MESH = "Combined Mesh";

    public MeshFilter?[] m_MeshFilters = [];

    /// <summary>How many filters are examined at most.</summary>
    public int m_MaxFinder = 30;

    private readonly HashSet<Mesh> m_CombinedMeshArray = [];

    /// <summary>The next filter to examine.</summary>
    private int m_Index;
    private int steppedInFrame = -1;

    private int LastMaxIndex => Math.Min(m_MeshFilters.Length, m_MaxFinder);

    public bool IsDone() => m_Index >= LastMaxIndex;

    protected override void EachFrame() => Step();

    /// <summary>Examines the next filter, unless one has been examined in this frame already.</summary>
    internal void Step()
    {
        if (IsDone() || steppedInFrame == Time.FrameCount)
            return;
        steppedInFrame = Time.FrameCount;
        MeshFilter? filter = m_MeshFilters[m_Index++];
        Mesh? mesh = filter != null ? filter.SharedMesh : null;
        if (mesh != null && mesh.Name.StartsWith(COMBINED_MESH, StringComparison.Ordinal))
            m_CombinedMeshArray.Add(mesh);
    }

    internal void Display(bool shown)
    {
        foreach (MeshFilter? filter in m_MeshFilters)
            if (filter != null && filter.Owner.TryGetComponent(out Renderer? renderer))
                renderer.Enabled = shown;
    }

    protected override void WhenDestroyed()
    {
        foreach (MeshFilter? filter in m_MeshFilters)
            if (filter != null)
                filter.SharedMesh = null;
        foreach (Mesh mesh in m_CombinedMeshArray)
            DestroyNow(mesh);
        m_CombinedMeshArray.Clear();
    }
}
