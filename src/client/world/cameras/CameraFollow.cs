/// <summary>
/// An orbit camera for test scenes. Dragging turns it, with the right button the target too, and the wheel zooms. It
/// moves in front of whatever would hide the target.
/// </summary>
public class CameraFollow : ScriptComponent
{
    public SceneNode? target;
    public float targetHeight = 0.5f;
    public float distance = 1f;
    public float maxDistance = 8f;
    public float minDistance = 1f;
    public float xSpeed = 3f;
    public float ySpeed = 2f;
    public int yMinLimit = -30;
    public int yMaxLimit = 60;
    public int zoomRate = 10;
    public float zoomDampening = 10f;

    /// <summary>The yaw in degrees.</summary>
    private float x;

    /// <summary>The pitch in degrees.</summary>
    private float y;
    private float currentDistance;
    private float desiredDistance;

    public static float ClampAngle(float angle, float min, float max)
    {
        if (angle < -360f)
            angle += 360f;
        if (angle > 360f)
            angle -= 360f;
        return Maths.Clamp(angle, min, max);
    }

    protected override void WhenStarted()
    {
        (x, y) = (Node.EulerAngles.X, Node.EulerAngles.Y);
        currentDistance = desiredDistance = distance;
    }

    protected override void EachLateFrame()
    {
        if (target == null)
            return;
        ReadMouse(target);
        Quaternion rotation = Quaternion.Euler(y, x, 0f);
        Vector3 back = -(rotation * Vector3.Forward);
        Vector3 pivot = target.Position + Vector3.Up * targetHeight;

        bool isBlocked =
            Physics.Linecast(pivot, pivot + back * desiredDistance, out RaycastHit hit)
            && hit.Collider!.Name != target.Name;
        float correctedDistance = isBlocked ? Vector3.Distance(pivot, hit.Point) : desiredDistance;
        currentDistance =
            isBlocked && correctedDistance <= currentDistance
                ? correctedDistance
                : Maths.Lerp(currentDistance, correctedDistance, Time.Delta * zoomDampening);
        Node.SetPositionAndRotation(pivot + back * currentDistance + Vector3.Up * 0.05f, rotation);
    }

    private void ReadMouse(SceneNode followed)
    {
        bool turnsTarget = Input.GetMouseButton(1);
        if (turnsTarget || Input.GetMouseButton(0))
        {
            x += Input.GetAxis("Mouse X") * xSpeed;
            y -= Input.GetAxis("Mouse Y") * ySpeed;
        }
        if (turnsTarget)
            followed.Rotation = Quaternion.Euler(0f, x, 0f);
        y = ClampAngle(y, yMinLimit, yMaxLimit);
        desiredDistance -= Input.GetAxis("Mouse ScrollWheel") * Time.Delta * zoomRate * MathF.Abs(desiredDistance);
        desiredDistance = Maths.Clamp(desiredDistance, minDistance, maxDistance);
    }
}
