using VQ.Manager;

/// <summary>
/// Swaps a model's mesh among levels of detail by its distance from one shared camera. Meshes are loaded by name when
/// they are needed, and those of other levels are unloaded after the model has been still or out of view for a while.
/// </summary>
public partial class CustomLODSwitcher : ScriptComponent
{
    [PerHost]
    private static Camera? m_CustomCamera;

    public SkinnedRenderer? m_SkinnedMeshRenderer;

    /// <summary>Used only when there is no skinned renderer.</summary>
    public MeshFilter? m_MeshFilter;

    /// <summary>The asset names of the meshes, the nearest level first.</summary>
    public string[] m_LodMeshNameArray = [];

    /// <summary>The metres beyond which the next level begins: one fewer than there are names.</summary>
    public float[] m_LodDistances = [];

    /// <summary>
    /// Seconds; 0 never unloads. It counts down once a check, so for a mesh filter it takes ten times as long.
    /// </summary>
    public float m_ReleaseTime = 45f;

    /// <summary>-1 chooses by distance.</summary>
    public int m_ForceLODLevel = -1;

    private int m_LodLevel = -1;
    private int m_FrameOffset;
    private int m_FrameInterval = 10;
    private Vector3 m_LastTargetPos;
    private Vector3 m_LastPos;
    private Mesh?[] m_LodMeshArray = [];
    private Renderer? m_CurRenderer;
    private Bounds m_CurBounds;
    private bool m_IsRendering;
    private float m_ReleaseTick;

    /// <summary>The mesh of each level, or null if it is not loaded.</summary>
    public IReadOnlyList<Mesh?> LoadedMeshes => m_LodMeshArray;

    private bool IsReady =>
        m_LodMeshNameArray.Length == m_LodDistances.Length + 1
        && (m_SkinnedMeshRenderer != null || m_MeshFilter != null);

    /// <summary>Without a camera no switcher does anything.</summary>
    public static void SetCustomCamera(Camera? camera) => m_CustomCamera = camera;

    /// <summary>Applies a level at once. Unless a level is forced, the next check may replace it.</summary>
    public void SetLODLevel(int newLodLevel)
    {
        if (!IsReady || newLodLevel == m_LodLevel || newLodLevel < 0)
            return;
        Mesh? mesh = MeshOf(Math.Min(newLodLevel, m_LodDistances.Length));
        if (m_SkinnedMeshRenderer != null)
            m_SkinnedMeshRenderer.SharedMesh = mesh;
        else
            m_MeshFilter!.SharedMesh = mesh;
        m_LodLevel = newLodLevel;
    }

    /// <summary>A negative level forces level 0; <see cref="ResetForceLODLevel"/> goes back to the distance.</summary>
    public void ForceLODLevel(int aLevel) =>
        SetLODLevel(m_ForceLODLevel = Math.Clamp(aLevel, 0, m_LodDistances.Length));

    public void ResetForceLODLevel() => m_ForceLODLevel = -1;

    public static void ForceLODLevel(SceneObject? go, int level)
    {
        foreach (CustomLODSwitcher switcher in Below(go))
            switcher.ForceLODLevel(level);
    }

    public static void ResetLODLevel(SceneObject? go)
    {
        foreach (CustomLODSwitcher switcher in Below(go))
            switcher.ResetForceLODLevel();
    }

    protected override void WhenCreated()
    {
        if (!IsReady)
            return;
        m_CurRenderer = m_SkinnedMeshRenderer != null ? m_SkinnedMeshRenderer : m_MeshFilter!.GetComponent<Renderer>();
        if (m_CurRenderer != null)
            m_CurBounds = m_CurRenderer.Bounds;
        // The phase only spreads the checks of many models over the frames; taken from the id, a stepped run repeats.
        m_FrameOffset = Math.Abs(InstanceId % 11);
        m_FrameInterval = m_MeshFilter == null ? 1 : 10;
    }

    protected override void EachFrame()
    {
        if (
            m_CurRenderer == null
            || m_CustomCamera == null
            || !IsReady
            || (Time.FrameCount + m_FrameOffset) % m_FrameInterval != 0
        )
            return;
        bool hasMoved = !Node.Position.Near(m_LastPos) || !m_CustomCamera.Node.Position.Near(m_LastTargetPos);
        if (hasMoved)
        {
            m_LastPos = Node.Position;
            m_LastTargetPos = m_CustomCamera.Node.Position;
            m_CurBounds = m_CurRenderer.Bounds;
        }
        bool wasRendering = m_IsRendering;
        m_IsRendering = VQ_GeometryUtility.IsRendering(m_CustomCamera, m_CurBounds);
        if (m_IsRendering && (hasMoved || !wasRendering))
        {
            m_ReleaseTick = 0f;
            SetLODLevel(
                m_ForceLODLevel >= 0
                    ? m_ForceLODLevel
                    : LevelAt(Vector3.Distance(m_CustomCamera.Node.Position, Node.Position))
            );
        }
        else
            CountDown();
    }

    protected override void WhenDestroyed() => ReleaseAllBut(-1);

    private int LevelAt(float distance)
    {
        int level = 0;
        while (level < m_LodDistances.Length && distance > m_LodDistances[level])
            level++;
        return level;
    }

    private void CountDown()
    {
        if (m_ReleaseTick <= 0f)
            m_ReleaseTick = m_ReleaseTime;
        if (m_ReleaseTick <= 0f || (m_ReleaseTick -= Time.Delta) > 0f)
            return;
        m_ReleaseTick = 0f;
        // A level beyond the last one shows the last mesh, which must stay.
        ReleaseAllBut(Math.Min(m_LodLevel, m_LodDistances.Length));
    }

    private Mesh? MeshOf(int index)
    {
        // A level may be forced on an inactive model, before its creation hook has run.
        if (m_LodMeshArray.Length <= index)
            Array.Resize(ref m_LodMeshArray, m_LodMeshNameArray.Length);
        if (m_LodMeshArray[index] == null)
            m_LodMeshArray[index] = VQ_ResourceManager.LoadAsset<Mesh>(m_LodMeshNameArray[index]);
        return m_LodMeshArray[index];
    }

    private void ReleaseAllBut(int kept)
    {
        for (int i = 0; i < m_LodMeshArray.Length; i++)
        {
            if (i == kept || m_LodMeshArray[i] == null)
                continue;
            VQ_ResourceManager.GetInstance().UnloadAsset(m_LodMeshArray[i]);
            m_LodMeshArray[i] = null;
        }
    }

    private static CustomLODSwitcher[] Below(SceneObject? go) =>
        go == null ? [] : go.GetComponentsInChildren<CustomLODSwitcher>(true);
}
