namespace AreaTrigger;

/// <summary>
/// Runs an action when the target crosses the border of a shape. The shape is placed when the controller starts, so the
/// target must be set before that.
/// </summary>
public partial class AreaTriggerController : ScriptComponent
{
    [PerHost]
    private static SceneNode? m_TargetTrans;

    public TriggerBase? m_Trigger;
    public ActionBase? m_Action;

    private Vector3 m_LastTargetPos;
    private bool m_Triggered;

    private bool IsReady => m_TargetTrans != null && m_Action != null && m_Trigger != null;

    /// <summary>Sets the target of all controllers.</summary>
    public static void InitController(SceneNode? target) => m_TargetTrans = target;

    protected override void WhenStarted()
    {
        if (IsReady)
            m_Trigger!.InitTrigger(Node.Position);
    }

    protected override void EachFrame()
    {
        if (!IsReady || m_TargetTrans!.Position.Near(m_LastTargetPos))
            return;
        m_LastTargetPos = m_TargetTrans.Position;
        if (m_Trigger!.IsTriggered(m_LastTargetPos) == m_Triggered)
            return;
        m_Triggered = !m_Triggered;
        if (m_Triggered)
            m_Action!.DoInAction();
        else
            m_Action!.DoOutAction();
    }
}
