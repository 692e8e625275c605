/// <summary>
/// A box with its own brightness, tint and fog, such as a cave. While the target is inside, the environment blends
/// towards them. Only the area that was entered last counts.
/// </summary>
public partial class ESystemAreaController : FogSource
{
    [PerHost]
    public static ESystemAreaController? CurrentController;

    [PerHost]
    private static SceneNode? m_TargetTrans;

    public float m_FadeTime = 0.5f;

    /// <summary>The box is centred on the place where the object starts, and does not follow it.</summary>
    public Vector3 m_AreaSize = Vector3.One;
    public bool m_IgnoreY = true;
    public float LocalBrightness;
    public Color LocalColor = Color.White;

    private bool m_InAreaFlag;
    private Vector3 m_LastTargetPosition;
    private Vector3 m_MinPosition;
    private Vector3 m_MaxPosition;
    private float m_AreaFadeTick;
    private float m_AreaPercentage;

    public float CurAreaPercentage => m_AreaPercentage;
    public bool Fading => m_AreaFadeTick > 0f;

    public static void SetTarget(SceneNode? target) => m_TargetTrans = target;

    public static bool AreaNeedUpdate() => CurrentController != null && CurrentController.Fading;

    protected override void WhenStarted()
    {
        m_MinPosition = Node.Position - m_AreaSize * 0.5f;
        m_MaxPosition = Node.Position + m_AreaSize * 0.5f;
    }

    /// <summary>
    /// A disabled area would not notice that the target leaves, as by a teleport that hides the area's chunk.
    /// </summary>
    protected override void WhenDisabled()
    {
        if (CurrentController == this)
            CurrentController = null;
        m_InAreaFlag = false;
        m_AreaFadeTick = m_AreaPercentage = 0f;
        m_LastTargetPosition = Vector3.Zero;
    }

    protected override void EachFrame()
    {
        if (m_TargetTrans == null || m_AreaSize == Vector3.Zero)
            return;
        bool crossed = CheckTarget(m_TargetTrans.Position);
        // Turning back during a fade keeps the time that is left, so the percentage jumps from p to 1 - p.
        if (crossed && !Fading)
            m_AreaFadeTick = m_FadeTime;
        if (crossed || Fading)
            StepFade();
    }

    protected override void EachGizmoPass()
    {
        Gizmos.Color = new(1f, 1f, 0f, 0.75f);
        Gizmos.DrawBox(Node.Position, m_AreaSize);
    }

    /// <summary>Returns whether the target has just entered or left.</summary>
    private bool CheckTarget(Vector3 at)
    {
        Vector3 last = m_LastTargetPosition;
        if (at.X == last.X && at.Z == last.Z && (m_IgnoreY || at.Y == last.Y))
            return false;
        m_LastTargetPosition = at;
        if (m_IgnoreY)
            at.Y = m_MinPosition.Y;
        bool isInside = at == Vector3.Max(m_MinPosition, Vector3.Min(m_MaxPosition, at));
        if (isInside == m_InAreaFlag)
            return false;
        m_InAreaFlag = isInside;
        if (isInside)
            CurrentController = this;
        return true;
    }

    private void StepFade()
    {
        m_AreaFadeTick = MathF.Max(m_AreaFadeTick - Time.Delta, 0f);
        float left = Fading ? ESystem.Fraction(m_AreaFadeTick / m_FadeTime) : 0f;
        m_AreaPercentage = m_InAreaFlag ? 1f - left : left;
        if (!Fading && !m_InAreaFlag && CurrentController == this)
            CurrentController = null;
    }
}
