using System.Collections;

/// <summary>
/// Leaves after-images behind a character: still copies of its skinned meshes that fade where they were made. These
/// ghosts are reused by later bursts, and destroyed ten seconds after the last one or when the component is disabled.
/// </summary>
public class MotionShadowController : ScriptComponent
{
    private const string GhostName = "motionShadow";
    private const string ShaderName = "01_Pelor/MotionShadow-AlphaBlend";
    private const float ReleaseDelay = 10f;

    private static readonly int RimPower = Shader.PropertyToId("_Rimpower");
    private static readonly int RimColor = Shader.PropertyToId("_Rimcolor");
    private static readonly int AlphaScale = Shader.PropertyToId("_AlphaScale");
    private static readonly WaitForEndOfFrame EndOfFrame = new();

    private readonly List<SceneMaterial> m_CacheShadowMats = [];
    private readonly List<Mesh> m_CacheMeshes = [];

    /// <summary>The idle ghosts, whose objects are inactive.</summary>
    private readonly List<MeshFilter> m_CacheGoMeshFilters = [];

    /// <summary>The ghosts that are showing.</summary>
    private readonly List<MeshFilter> m_CurGoMeshFilters = [];
    private readonly PropertyBlock m_Block = new();

    private SkinnedRenderer[] m_Renders = [];
    private float m_FadeClearTime = 0.5f;
    private int m_ShadowNum = 1;
    private float m_IntervalTime = 0.02f;
    private Color m_ShadowColor = Color.White;
    private float m_ShadowRimpower = 5f;
    private Color m_ShadowRimColor = Color.White;
    private float m_ShadowAlpha = 1f;
    private Shader? m_MotionShadowShader;
    private Action? m_Callback;

    /// <summary>The seconds left of the running burst.</summary>
    private float m_TimerTicks;

    /// <summary>The seconds left until the idle ghosts are destroyed.</summary>
    private float m_DestroyTicks;

    /// <summary>
    /// Collects the skinned renderers of all active objects below, as needed after a part was swapped. The character
    /// itself may be hidden meanwhile.
    /// </summary>
    public void InitController() => m_Renders = [.. Node.ShownComponents<SkinnedRenderer>()];

    /// <summary>
    /// Starts a burst of <paramref name="shadowNum"/> ghosts for each mesh, in place of a running one. The callback
    /// comes only if the burst lasts its whole <paramref name="lifeTime"/>. A disabled component does nothing.
    /// </summary>
    public void StartMotionShadow(
        float lifeTime,
        float fadeClearTime,
        float intervalTime,
        int shadowNum,
        Color shadowMainColor,
        Color shadowRimColor,
        float shadowRimpower,
        float alpha,
        Action? callback = null
    )
    {
        if (m_Renders.Length == 0 || !IsActiveAndEnabled)
            return;
        BreakMotionShadow();
        m_Callback = callback;
        m_IntervalTime = intervalTime;
        m_FadeClearTime = fadeClearTime;
        m_ShadowNum = shadowNum;
        m_ShadowColor = shadowMainColor;
        m_ShadowRimColor = shadowRimColor;
        m_ShadowRimpower = shadowRimpower;
        m_ShadowAlpha = alpha;
        m_TimerTicks = lifeTime;
        m_DestroyTicks = 0f;
        ActiveMotionShadow();
    }

    /// <summary>Ends the burst without its callback. Its ghosts vanish at once.</summary>
    public void BreakMotionShadow()
    {
        StopAllRoutines();
        while (m_CurGoMeshFilters is [.., var ghost])
            PushToCacheMeshFilters(ghost);
        if (m_DestroyTicks == 0f)
            m_DestroyTicks = ReleaseDelay;
        m_TimerTicks = 0f;
    }

    protected override void WhenStarted() => InitController();

    protected override void WhenEnabled() => m_TimerTicks = m_DestroyTicks = 0f;

    protected override void WhenDisabled() => Release();

    protected override void EachFrame()
    {
        if (m_TimerTicks > 0f && (m_TimerTicks -= Time.Delta) <= 0f)
        {
            BreakMotionShadow();
            Callbacks.CallOnce(ref m_Callback);
        }
        if (m_DestroyTicks > 0f && (m_DestroyTicks -= Time.Delta) <= 0f)
        {
            m_DestroyTicks = 0f;
            Release();
        }
    }

    private void ActiveMotionShadow()
    {
        foreach (SkinnedRenderer source in m_Renders)
            if (source != null)
                StartRoutine(Active(source));
    }

    /// <summary>The routine that spawns the ghosts of one mesh.</summary>
    private IEnumerator Active(SkinnedRenderer source)
    {
        float start = Time.Now;
        for (int next = 0; next < m_ShadowNum && source != null; )
        {
            MeshFilter? ghost = CreateMotionShadow(source);
            if (ghost != null)
                StartRoutine(DestroyMotionShadow(ghost));
            // Ghosts that are due in the same frame would lie in one another. Waiting for each of them would push the
            // last ones past the end of the burst.
            int missed = m_IntervalTime > 0f ? (int)((Time.Now - start) / m_IntervalTime) : 0;
            next = Math.Max(next, missed) + 1;
            yield return new WaitForSeconds(start + next * m_IntervalTime - Time.Now - Time.Delta / 2); // the nearest frame
        }
    }

    /// <summary>Shows a ghost in the source's current pose. Returns null if its material cannot be made.</summary>
    private MeshFilter? CreateMotionShadow(SkinnedRenderer src)
    {
        SceneMaterial? look = src.SharedMaterial;
        if (look != null && !FindShader())
            return null;
        MeshFilter ghost = PullFromCache();
        MeshRenderer renderer = ghost.GetComponent<MeshRenderer>()!;
        renderer.Enabled = look != null;
        if (look != null)
            Dress(renderer, look);
        if (ghost.SharedMesh == null)
            m_CacheMeshes.Add(ghost.SharedMesh = new() { Name = GhostName });
        m_CurGoMeshFilters.Add(ghost);
        src.BakeMesh(ghost.SharedMesh, withScale: true);
        ghost.Node.Position = src.Node.Position;
        ghost.Node.Rotation = src.Node.Rotation;
        ghost.Node.LocalScale = Vector3.One;
        return ghost;
    }

    private bool FindShader()
    {
        if (m_MotionShadowShader == null)
            m_MotionShadowShader = Shader.Find(ShaderName);
        if (m_MotionShadowShader == null)
            DebugLog.Error($"{Name} leaves no after-image, because the shader {ShaderName} is missing.");
        return m_MotionShadowShader != null;
    }

    /// <summary>
    /// Activates an idle ghost, or makes a new one. Idle ones may have been destroyed by a scene change.
    /// </summary>
    private MeshFilter PullFromCache()
    {
        while (m_CacheGoMeshFilters is [.., var ghost])
        {
            m_CacheGoMeshFilters.RemoveAt(m_CacheGoMeshFilters.Count - 1);
            if (ghost == null)
                continue;
            ghost.Owner.GetOrAddComponent(typeof(MeshRenderer));
            ghost.Owner.SetActive(true);
            return ghost;
        }
        return new SceneObject(GhostName, typeof(MeshFilter), typeof(MeshRenderer)).GetComponent<MeshFilter>()!;
    }

    private void Dress(MeshRenderer ghost, SceneMaterial look)
    {
        if (ghost.SharedMaterial == null)
            ghost.SharedMaterial = CreateShadowMaterial();
        SceneMaterial material = ghost.SharedMaterial;
        material.CopyPropertiesFrom(look);
        material.RenderQueue = -1; // a ghost is transparent, whatever queue its source is in
        material.Color = m_ShadowColor;
        material.SetFloat(RimPower, m_ShadowRimpower);
        material.SetColor(RimColor, m_ShadowRimColor);
        material.SetFloat(AlphaScale, m_ShadowAlpha);
        ghost.SetPropertyBlock(null);
    }

    private SceneMaterial CreateShadowMaterial()
    {
        SceneMaterial material = new(m_MotionShadowShader!);
        m_CacheShadowMats.Add(material);
        return material;
    }

    /// <summary>The routine that fades one ghost and then parks it.</summary>
    private IEnumerator DestroyMotionShadow(MeshFilter ghost)
    {
        MeshRenderer? renderer = ghost.GetComponent<MeshRenderer>();
        for (float left = m_FadeClearTime; left > 0f && renderer != null; )
        {
            left -= Time.Delta;
            float opacity = float.IsFinite(left) ? MathF.Max(0f, left / m_FadeClearTime) : 1f;
            m_Block.SetFloat(AlphaScale, opacity * m_ShadowAlpha);
            renderer.SetPropertyBlock(m_Block);
            yield return EndOfFrame;
        }
        PushToCacheMeshFilters(ghost);
    }

    private void PushToCacheMeshFilters(MeshFilter ghost)
    {
        if (!m_CurGoMeshFilters.Remove(ghost) || ghost == null)
            return;
        ghost.Owner.SetActive(false);
        m_CacheGoMeshFilters.Add(ghost);
    }

    private void Release()
    {
        StopAllRoutines();
        foreach (MeshFilter ghost in m_CacheGoMeshFilters.Concat(m_CurGoMeshFilters))
            if (ghost != null)
                Destroy(ghost.Owner);
        m_CacheGoMeshFilters.Clear();
        m_CurGoMeshFilters.Clear();
        m_CacheMeshes.ForEach(static mesh => Destroy(mesh));
        m_CacheMeshes.Clear();
        m_CacheShadowMats.ForEach(static material => Destroy(material));
        m_CacheShadowMats.Clear();
        m_MotionShadowShader = null;
        m_Callback = null;
    }
}
