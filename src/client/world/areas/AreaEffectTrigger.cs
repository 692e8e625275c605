namespace AreaEffect.Trigger;

/// <summary>
/// Fades local effects in while the target is inside a box around this object, and out when it leaves.
/// </summary>
public partial class AreaEffectTrigger : ScriptComponent
{
    [PerHost]
    private static SceneNode? m_Target;

    /// <summary>If true, the effects stay on once the target has been inside.</summary>
    public bool m_TriigerOnlyOnce;
    public List<TriggerItem?>? m_Triggers = [];

    /// <summary>The half-extents of the box, along the world's axes.</summary>
    public Vector3 m_TriggerSize = Vector3.One;

    private Vector3 m_LastPosition;
    private bool m_IsIn;
    private bool m_Fading;

    private IEnumerable<TriggerItem> Groups => m_Triggers?.OfType<TriggerItem>() ?? [];

    /// <summary>Sets the target of all triggers. Destroying any trigger clears it again.</summary>
    public static void InitSimulator(SceneNode? target) => m_Target = target;

    public static void ClearStaticInfo() => m_Target = null;

    public bool IsNotReady() => m_Target == null || m_Triggers is null;

    public void EnableLights(bool enabled)
    {
        foreach (TriggerItem group in Groups)
            group.EnableLights(enabled);
    }

    public void StartFading(bool fadeIn)
    {
        m_Fading = true;
        foreach (TriggerItem group in Groups)
            group.InitForFading(fadeIn);
    }

    public void UpdateFade()
    {
        if (!m_Fading)
            return;
        m_Fading = false;
        foreach (TriggerItem group in Groups)
            m_Fading |= group.UpdateFading(m_IsIn);
    }

    protected override void WhenCreated()
    {
        foreach (TriggerItem group in Groups)
            group.InitOnce();
    }

    protected override void WhenEnabled() => m_LastPosition = Vector3.Zero;

    protected override void WhenDestroyed() => ClearStaticInfo();

    protected override void EachFrame()
    {
        if (IsNotReady())
            return;
        if (!(m_IsIn && m_TriigerOnlyOnce))
            CheckTarget(m_Target!.Position);
        UpdateFade();
    }

    protected override void EachGizmoPass()
    {
        Gizmos.Color = new(1f, 1f, 0f);
        Gizmos.DrawBox(Node.Position, m_TriggerSize * 2f);
    }

    private void CheckTarget(Vector3 position)
    {
        if (position.Near(m_LastPosition))
            return;
        m_LastPosition = position;
        bool isInside = new Bounds(Node.Position, m_TriggerSize * 2f).Contains(position);
        if (isInside == m_IsIn)
            return;
        m_IsIn = isInside;
        EnableLights(isInside);
        StartFading(isInside);
    }
}
