// The head's look-at: an extra rotation on top of the animated pose, in a few idle states only.
public partial class CharacterEffectController
{
    /// <summary>How fast the head's up direction follows, per second.</summary>
    private const float UpRotationSpeed = 5f;

    public SceneNode? m_HeadBone;
    public Animator? m_Animator;
    public HeadLookData[]? m_HeadLookDataArray =
    [
        new("Idle", 85, 85, 30, 30),
        new("MountIdle", 85, 85, 30, 30),
        new("MountIdle02", 85, 85, 30, 30),
    ];

    /// <summary>The animation layer whose state must be in <see cref="m_HeadLookDataArray"/>.</summary>
    public int m_IdleStateLayer;

    /// <summary>How fast the head's angles follow, per second.</summary>
    public float m_RotationSpeed = 3f;

    /// <summary>How many seconds the head keeps adjusting after the last change. Then it holds its rotation.</summary>
    public float m_FadeTime = 0.5f;

    /// <summary>The smoothed up direction of the head, in the space of its parent.</summary>
    [NotAuthored]
    public Vector3 m_DirUp;

    private SceneNode? m_LookAtTarget;
    private bool m_EnableHeadLookAt;
    private bool m_FadeResetHeadLookAt;
    private float m_AngleH;
    private float m_AngleV;

    // The character's own axes, in the space of the head's parent.
    private Vector3 m_ReferenceLookDir;
    private Vector3 m_ReferenceUpDir;
    private Vector3 m_ReferenceRightDir;

    private Vector3 m_LastTargetPos;

    /// <summary>The extra rotation, in world space.</summary>
    private Quaternion m_LookRotQua = Quaternion.Identity;
    private HeadLookData m_CurHeadLookData = new("", 0, 0, 0, 0);
    private float m_FadeTicks;
    private IPlayableLayerGetter? playableLayerGetter;

    /// <summary>The head's local rotation before and after the last frame's extra rotation.</summary>
    private (Quaternion Animated, Quaternion Turned)? lastHeadPose;

    private Quaternion NeckRotation => m_HeadBone!.Parent == null ? Quaternion.Identity : m_HeadBone.Parent.Rotation;

    /// <summary>Switching the look-at off lets the head ease back.</summary>
    public void EnableHeadLookAtPosition(bool enable)
    {
        if (enable)
            InitHeadLookAt();
        m_EnableHeadLookAt = enable;
        ForgetHeadLookState();
        m_FadeTicks = m_FadeTime;
        m_FadeResetHeadLookAt = !enable;
    }

    /// <summary>The turn starts again from the neutral pose.</summary>
    public void SetLookAtTarget(SceneNode? lookAtTarget)
    {
        ResetHeadData();
        m_LookAtTarget = lookAtTarget;
        InitHeadLookAt();
    }

    private void ForgetHeadLookState()
    {
        m_LastTargetPos = Vector3.Zero;
        m_CurHeadLookData.m_IdleStateName = "";
    }

    private void ResetHeadData()
    {
        ForgetHeadLookState();
        m_DirUp = m_ReferenceLookDir = m_ReferenceRightDir = Vector3.Zero;
        m_LookRotQua = Quaternion.Identity;
        m_FadeTicks = 0f;
    }

    private void InitHeadLookAt()
    {
        if (m_HeadBone == null)
        {
            DebugLog.Error(Name + "[HeadLook HeadBone] is missing !!!");
            return;
        }
        Quaternion characterToNeck = NeckRotation.Inverse * Node.Rotation;
        m_ReferenceLookDir = characterToNeck * Vector3.Forward;
        m_ReferenceUpDir = characterToNeck * Vector3.Up;
        m_ReferenceRightDir = Vector3.Cross(m_ReferenceUpDir, m_ReferenceLookDir);
        m_AngleH = m_AngleV = 0f;
        m_DirUp = m_ReferenceUpDir;
        m_LastTargetPos = Vector3.Zero;
        m_LookRotQua = Quaternion.Identity;
        playableLayerGetter = m_Animator == null ? null : m_Animator.GetComponent<IPlayableLayerGetter>();
    }

    private bool IsNotReady() =>
        m_HeadBone == null || m_LookAtTarget == null || m_Animator == null || m_HeadLookDataArray is not [_, ..];

    private void LateUpdateHeadLook()
    {
        RemoveStaleTurn();
        if (IsNotReady() || playableLayerGetter is { layerIndex: not EActiveLayerIndex.Base })
            return;
        // Without its animator the character is a ragdoll, whose head would take every frame's turn on top of the last.
        if (!m_Animator!.Enabled)
            return;
        if (m_EnableHeadLookAt)
        {
            MatchHeadLookState();
            FollowLookAtTarget();
        }
        if (m_FadeTicks > 0f)
            AdjustHead();
        Quaternion animated = m_HeadBone!.LocalRotation;
        m_HeadBone.Rotation = m_LookRotQua * m_HeadBone.Rotation;
        lastHeadPose = (animated, m_HeadBone.LocalRotation);
    }

    /// <summary>
    /// An animator that is culled, or whose clip has no track for the head, leaves the last frame's turn on the bone.
    /// Turning it again from there would make the head spin.
    /// </summary>
    private void RemoveStaleTurn()
    {
        if (lastHeadPose is var (animated, turned) && m_HeadBone != null && m_HeadBone.LocalRotation == turned)
            m_HeadBone.LocalRotation = animated;
        lastHeadPose = null;
    }

    private void MatchHeadLookState()
    {
        AnimatorStateInfo state = m_Animator!.GetCurrentAnimatorStateInfo(m_IdleStateLayer);
        bool matched = false;
        foreach (HeadLookData entry in m_HeadLookDataArray!)
        {
            if (!state.IsName(entry.m_IdleStateName))
                continue;
            matched = true;
            if (entry.m_IdleStateName == m_CurHeadLookData.m_IdleStateName)
                continue;
            m_CurHeadLookData = entry;
            InitHeadLookAt();
            m_FadeResetHeadLookAt = false;
            m_FadeTicks = m_FadeTime;
            return;
        }
        if (matched)
            return;
        m_FadeResetHeadLookAt = true;
        m_FadeTicks = m_FadeTime;
        m_CurHeadLookData.m_IdleStateName = "";
    }

    private void FollowLookAtTarget()
    {
        if (m_LookAtTarget!.Position == m_LastTargetPos)
            return;
        m_LastTargetPos = m_LookAtTarget.Position;
        m_FadeTicks = m_FadeTime;
    }

    private void AdjustHead()
    {
        Quaternion neck = NeckRotation;
        var (wantedH, wantedV) = WantedAngles(neck.Inverse * (m_LastTargetPos - m_HeadBone!.Position).Normalized);
        m_AngleH = Maths.Lerp(m_AngleH, wantedH, Time.Delta * m_RotationSpeed);
        m_AngleV = Maths.Lerp(m_AngleV, wantedV, Time.Delta * m_RotationSpeed);

        Quaternion turn =
            Quaternion.AngleAxis(m_AngleH, m_ReferenceUpDir) * Quaternion.AngleAxis(m_AngleV, m_ReferenceRightDir);
        Vector3 look = turn * m_ReferenceLookDir;
        Vector3 up = m_ReferenceUpDir;
        Vector3.OrthoNormalize(ref look, ref up);
        // Scripts can write the smoothed direction, and a NaN in it would never leave the bone again.
        m_DirUp = float.IsFinite(m_DirUp.SqrLength) ? Vector3.Slerp(m_DirUp, up, Time.Delta * UpRotationSpeed) : up;
        Vector3.OrthoNormalize(ref look, ref m_DirUp);
        Quaternion neutral = neck * Quaternion.LookRotation(m_ReferenceLookDir, m_ReferenceUpDir);
        m_LookRotQua = neck * Quaternion.LookRotation(look, m_DirUp) * neutral.Inverse;

        m_FadeTicks -= Time.Delta;
        if (m_FadeTicks >= 0f)
            return;
        m_FadeTicks = 0f;
        m_FadeResetHeadLookAt = false;
    }

    /// <summary>A target beyond the limits sends the head back to neutral; it does not stop at the limit.</summary>
    private (float Horizontal, float Vertical) WantedAngles(Vector3 toTarget)
    {
        float horizontal = AngleAroundAxis(m_ReferenceLookDir, toTarget, m_ReferenceUpDir);
        Vector3 level = Vector3.ProjectOnPlane(toTarget, m_ReferenceUpDir);
        float vertical = AngleAroundAxis(level, toTarget, Vector3.Cross(m_ReferenceUpDir, toTarget));
        return !m_FadeResetHeadLookAt && m_CurHeadLookData.Allows(horizontal, vertical)
            ? (horizontal, vertical)
            : default;
    }

    /// <summary>Returns the signed angle in degrees that turns one direction into the other around an axis.</summary>
    private static float AngleAroundAxis(Vector3 dirA, Vector3 dirB, Vector3 axis)
    {
        Vector3 from = Vector3.ProjectOnPlane(dirA, axis);
        Vector3 to = Vector3.ProjectOnPlane(dirB, axis);
        float angle = Vector3.Angle(from, to);
        return Vector3.Dot(axis, Vector3.Cross(from, to)) < 0f ? -angle : angle;
    }
}
