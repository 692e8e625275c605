/// <summary>
/// Shows effects while a target, usually the hero, is inside a box around the place where this object was created.
/// Until the target first enters, the effects stay as the template has them.
/// </summary>
public partial class ParticleTrigger : ScriptComponent
{
    [PerHost]
    private static SceneNode? m_TargetTrans;

    public SceneObject?[]? m_PsRootArray;
    public Vector3 m_Size = new(10, 10, 10);

    private Vector3 m_LastTargetPos;
    private Vector3 m_MinRangePos;
    private Vector3 m_MaxRangePos;
    private bool m_Triggered;

    /// <summary>Sets the target of all triggers. Destroying any one of them clears it again.</summary>
    public static void Init(SceneNode? target) => m_TargetTrans = target;

    protected override void WhenCreated() => InitInfo();

    protected override void WhenEnabled()
    {
        if (!NotReady())
            m_LastTargetPos = Vector3.Zero;
    }

    protected override void EachFrame()
    {
        if (NotReady() || m_TargetTrans!.Position == m_LastTargetPos)
            return;
        m_LastTargetPos = m_TargetTrans.Position;
        bool inside = !OutOfTriggerRange(m_LastTargetPos);
        if (inside == m_Triggered)
            return;
        m_Triggered = inside;
        SetEffectActive(inside);
    }

    protected override void WhenDestroyed() => m_TargetTrans = null;

    private void InitInfo()
    {
        m_MinRangePos = Node.Position - m_Size / 2f;
        m_MaxRangePos = Node.Position + m_Size / 2f;
    }

    private bool NotReady() => m_TargetTrans == null || m_PsRootArray is not [_, ..];

    private bool OutOfTriggerRange(Vector3 pos) =>
        Vector3.Max(pos, m_MinRangePos) != pos || Vector3.Min(pos, m_MaxRangePos) != pos;

    private void SetEffectActive(bool active)
    {
        foreach (SceneObject? root in m_PsRootArray!)
            if (root != null)
                root.SetActive(active);
    }
}
