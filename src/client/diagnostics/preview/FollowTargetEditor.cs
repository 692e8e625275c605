/// <summary>
/// Keeps a camera looking at a target: the one on this object, or else the main one. The right mouse button or one
/// finger turns it, and the wheel or two fingers zoom.
/// </summary>
public class FollowTargetEditor : ScriptComponent
{
    private const float LongestStep = 1f / 33f;
    private const float PixelsPerAxisUnit = 25f;

    public SceneObject? target;

    /// <summary>Whether the user can turn the camera.</summary>
    public bool RotateMoreFree = true;
    public float mDistance = 7f;
    public float mTargetDistance = 7f;
    public float FOCUSHEIGHT = 2f;

    /// <summary>A rate, despite its name: a higher value follows faster.</summary>
    public float SmoothTime = 4f;

    /// <summary>The angle from straight above, from -150 to -1 degrees.</summary>
    public float mPitch = -45f;
    public float mTargetPitch = -45f;
    public float mDegree;
    public float mTargetDegree;
    public float MAXDISTANCE = 100f;
    public float MINDISTANCE = 1f;

    /// <summary>Not the camera's distance. From 10 up two fingers cannot zoom out, and from 1 down not in.</summary>
    public float distance = 5f;
    public float zoomSpeed = 1f;
    public float rotateSpeedX = 200f;
    public float rotateSpeedY = 100f;

    private Camera? cameraInUse;
    private (Vector2 First, Vector2 Second) lastPinch;
    private Vector2 lastTouch;

    /// <summary>True if the two new points lie farther apart than the two old ones.</summary>
    public static bool IsEnlarge(Vector2 oldFirst, Vector2 oldSecond, Vector2 newFirst, Vector2 newSecond) =>
        Vector2.Distance(oldFirst, oldSecond) < Vector2.Distance(newFirst, newSecond);

    protected override void WhenStarted() => cameraInUse = Owner.TryGetComponent(out Camera? own) ? own : Camera.Main;

    protected override void EachFrame()
    {
        if (target == null || cameraInUse == null)
            return;
        float dt = MathF.Min(Time.Delta, LongestStep);
        Place(cameraInUse.Node, target.Node.Position + Vector3.Up * FOCUSHEIGHT);
        Zoom(dt);
        if (RotateMoreFree)
            Rotate(dt);
    }

    private void Place(SceneNode camera, Vector3 focus)
    {
        DebugLog.DrawLine(camera.Position, focus, Color.Red);
        var (sinPitch, cosPitch) = MathF.SinCos(mPitch * Maths.DegToRad);
        var (sinYaw, cosYaw) = MathF.SinCos(mDegree * Maths.DegToRad);
        camera.Position = focus + mDistance * new Vector3(sinPitch * sinYaw, cosPitch, sinPitch * cosYaw);
        camera.LookAt(focus, Vector3.Up);
    }

    private void Zoom(float dt)
    {
        float steps = ReadPinch() - MathF.Sign(Input.GetAxis("Mouse ScrollWheel"));
        mTargetDistance = Maths.Clamp(mTargetDistance + steps * zoomSpeed, MINDISTANCE, MAXDISTANCE);
        mDistance = Maths.Clamp(Follow(mDistance, mTargetDistance, dt), MINDISTANCE, MAXDISTANCE);
    }

    /// <summary>Returns 1 if two fingers move apart, -1 if they move otherwise, and else 0.</summary>
    private int ReadPinch()
    {
        if (Input.TouchCount < 2)
            return 0;
        var (first, second) = (Input.GetTouch(0), Input.GetTouch(1));
        if (first.Phase != TouchPhase.Moved && second.Phase != TouchPhase.Moved)
            return 0;
        bool spreads = IsEnlarge(lastPinch.First, lastPinch.Second, first.Position, second.Position);
        lastPinch = (first.Position, second.Position);
        if (spreads ? distance >= 10f : distance <= 1f)
            return 0;
        DebugLog.Info(spreads ? "zoom+" : "zoom-");
        return spreads ? 1 : -1;
    }

    private void Rotate(float dt)
    {
        Vector2 input =
            Input.TouchCount == 1 ? ReadDrag(Input.GetTouch(0))
            : Input.GetMouseButton(1) ? new(Input.GetAxis("Mouse X"), Input.GetAxis("Mouse Y"))
            : Vector2.Zero;
        if (input != Vector2.Zero)
        {
            mTargetDegree += input.X * rotateSpeedX * dt;
            mTargetPitch = ClampPitch(mTargetPitch - input.Y * rotateSpeedY * dt);
        }
        mDegree = Follow(mDegree, mTargetDegree, dt);
        mPitch = ClampPitch(Follow(mPitch, mTargetPitch, dt));
    }

    private Vector2 ReadDrag(Touch touch)
    {
        Vector2 before = lastTouch;
        if (touch.Phase is TouchPhase.Began or TouchPhase.Moved)
            lastTouch = touch.Position;
        if (touch.Phase != TouchPhase.Moved)
            return Vector2.Zero;
        // The log counts y downwards, as the immediate-mode GUI does.
        DebugLog.Info($"x:{touch.Position.X - before.X:G7}");
        DebugLog.Info($"y:{before.Y - touch.Position.Y:G7}");
        return (touch.Position - before) / PixelsPerAxisUnit;
    }

    private float Follow(float current, float wanted, float dt) => current + (wanted - current) * dt * SmoothTime;

    private static float ClampPitch(float pitch) => Maths.Clamp(pitch, -150f, -1f);
}
