using static SkillEditor.ActionEnum;

namespace SkillEditor;

/// <summary>
/// The camera of a preview, which orbits its parent's origin. The user turns it with the left mouse button and zooms
/// with the wheel, except while an action's camera command moves it.
/// </summary>
public partial class CameraRotatPreview : ScriptComponent
{
    /// <summary>The targets of a move and their changes per second. A speed of 0 leaves its quantity alone.</summary>
    private sealed class CameraData
    {
        public float distance;

        /// <summary>The yaw in degrees.</summary>
        public float angleX;

        /// <summary>The pitch in degrees.</summary>
        public float angleY;
        public float fov;

        /// <summary>The seconds that are left.</summary>
        public float castTime;
        public float speedDis;
        public float speedAngleX;
        public float speedAngleY;
        public float speedFov;
    }

    public float speed = 2.5f;
    public float radius = 13f;
    public float scrollSpeed = 1f;

    /// <summary>The mouse position and the camera's rotation at the press, while the user drags.</summary>
    private (Vector3 Mouse, Vector3 Angles)? pressed;

    /// <summary>The running move.</summary>
    private CameraData? m_cameraData;

    /// <summary>The state before the first move, until a recovery returns to it.</summary>
    private CameraData? m_lastData;
    private Camera? curCamera;
    private Action<CameraData>? OnSkillControlUpdate;

    /// <summary>The most recently created one, which the camera commands drive in preview mode.</summary>
    [PerHost]
    public static CameraRotatPreview? Instance { get; private set; }

    public bool isPlayerControl { get; private set; } = true;

    private float Yaw => GetEulerAnglesY(Node.LocalRotation);

    /// <summary>Just below 360 degrees for a camera that looks up a little.</summary>
    private float Pitch => Node.LocalEulerAngles.X;

    /// <summary>Brings an angle into the range from -180 to 180 degrees.</summary>
    public static float GetEulerAnglesY(float angle) => MathF.Abs(angle) <= 180f ? angle : Maths.DeltaAngle(0f, angle);

    public static float GetEulerAnglesY(Quaternion rotation) => GetEulerAnglesY(rotation.EulerAngles.Y);

    /// <summary>Moves the camera, and then holds it. The three unlock flags are not used.</summary>
    /// <param name="distance">
    /// With the type Ratio, the change in percent of the saved distance. 0 keeps the distance with either type.
    /// </param>
    /// <param name="fov">0 keeps the field of view.</param>
    public void StartSkillControl(
        float distance,
        bool canRotateX,
        float angleX,
        bool canRotateY,
        float angleY,
        float fov,
        float castTime,
        bool unlockX,
        bool unlockY,
        bool unlockDistance,
        CameraTranslateDisntanceTypeE disntanceTypeE
    )
    {
        if (!(castTime > 0f))
            return;
        isPlayerControl = false;
        m_lastData ??= new()
        {
            distance = radius,
            angleX = Yaw,
            angleY = Pitch,
            fov = curCamera!.FieldOfView,
        };
        float target =
            distance == 0f ? radius
            : disntanceTypeE == CameraTranslateDisntanceTypeE.Ratio ? radius + m_lastData.distance * distance / 100f
            : distance;
        m_cameraData = new()
        {
            distance = target,
            angleX = angleX,
            angleY = angleY,
            fov = fov,
            castTime = castTime,
            speedDis = (target - radius) / castTime,
            speedAngleX = canRotateX ? (angleX - Yaw) / castTime : 0f,
            speedAngleY = canRotateY ? GetEulerAnglesY(angleY - Pitch) / castTime : 0f,
            speedFov = fov > 0f ? (fov - curCamera!.FieldOfView) / castTime : 0f,
        };
        OnSkillControlUpdate = SkillTranslateEnter;
    }

    /// <summary>
    /// Gives the camera back to the user, at once or after it has returned to the saved state. Without a recovery that
    /// state stays saved.
    /// </summary>
    public void StopSkillControl(bool needRecover, float recoverTime)
    {
        if (!needRecover || !(recoverTime > 0f))
        {
            OnSkillControlUpdate = null;
            isPlayerControl = true;
            return;
        }
        (m_cameraData, m_lastData) = (m_lastData, null);
        isPlayerControl = m_cameraData is null;
        if (m_cameraData is not { } back)
            return;
        back.castTime = recoverTime;
        back.speedDis = (back.distance - radius) / recoverTime;
        back.speedAngleX = GetEulerAnglesY(back.angleX - Yaw) / recoverTime;
        back.speedAngleY = GetEulerAnglesY(back.angleY - Pitch) / recoverTime;
        back.speedFov = (back.fov - curCamera!.FieldOfView) / recoverTime;
        OnSkillControlUpdate = SkillTranslateEnd;
    }

    /// <summary>Jumps to the saved state, if there is one.</summary>
    public void Reset()
    {
        if (m_lastData is not { } saved)
            return;
        radius = saved.distance;
        curCamera!.FieldOfView = saved.fov;
        Turn(saved.angleY, saved.angleX);
    }

    protected override void WhenCreated()
    {
        Instance = this;
        curCamera = GetComponent<Camera>(); // A command may come before this component's first frame.
    }

    protected override void WhenStarted() => curCamera = GetComponent<Camera>();

    protected override void EachFrame()
    {
        if (isPlayerControl)
            Orbit();
        else if (OnSkillControlUpdate is not null && m_cameraData is not null)
            OnSkillControlUpdate(m_cameraData);
        else
            isPlayerControl = true;
    }

    private void Orbit()
    {
        if (pressed is var (mouse, angles) && Input.GetMouseButton(0))
        {
            Vector3 degrees = (Input.MousePosition - mouse) * (0.001f * speed * 360f * Time.Delta);
            Turn(angles.X - degrees.Y, angles.Y + degrees.X);
        }
        else
            pressed = null;
        if (Input.GetMouseButtonDown(0))
            pressed = (Input.MousePosition, Node.LocalEulerAngles);
        if (Input.MouseScrollDelta.Y == 0f)
            return;
        radius += Input.MouseScrollDelta.Y * scrollSpeed;
        Place();
    }

    private void SkillTranslateEnter(CameraData move)
    {
        if (!MoveTo(move))
            return;
        radius = move.distance;
        OnSkillControlUpdate = SkillTranslateKeepIn;
    }

    private static void SkillTranslateKeepIn(CameraData move) { }

    private void SkillTranslateEnd(CameraData move)
    {
        if (MoveTo(move))
            (OnSkillControlUpdate, m_cameraData, m_lastData) = (null, null, null);
    }

    /// <summary>Advances a move by one frame. Returns true when it is complete.</summary>
    private bool MoveTo(CameraData move)
    {
        move.castTime -= Time.Delta;
        bool isComplete = move.castTime <= 0f;
        radius = Next(radius, move.speedDis, move.distance);
        curCamera!.FieldOfView = Next(curCamera.FieldOfView, move.speedFov, move.fov);
        Turn(Next(Pitch, move.speedAngleY, move.angleY), Next(Yaw, move.speedAngleX, move.angleX));
        return isComplete;

        float Next(float current, float perSecond, float target) =>
            isComplete && perSecond != 0f ? target : current + perSecond * Time.Delta;
    }

    private void Turn(float pitch, float yaw)
    {
        Node.LocalEulerAngles = new(pitch, yaw, Node.LocalEulerAngles.Z);
        Place();
    }

    private void Place() => Node.LocalPosition = Node.LocalRotation * Vector3.Forward * -radius;
}
