/// <summary>
/// The tuning values of the game camera, which only the scripts read. Angles are in degrees, and names that end in 25
/// apply to the view with the narrow field of 25 degrees.
/// </summary>
public class CameraParam : ScriptComponent
{
    public float distanceDefault = 6f;
    public float yAngleDefault = 30f;
    public float distanceMin = 4f;
    public float distanceMax = 30f;
    public float mouseSpeed = 0.15f;
    public float mouseSmoothingFactor = 0.08f;
    public float mouseScroll = 0.01f;
    public float yAngleMin = -3f;
    public float yAngleMax = 45f;
    public float yAngleFight = 30f;
    public float distanceFight = 10f;
    public float distanceDefault25 = 22f;
    public float yAngleDefault25 = 40f;
    public float distanceMin25 = 22f;
    public float distanceMax25 = 28f;
    public float FOV25 = 25f;
    public float FOV = 55f;
    public float fillLightDistance = 6f;
    public float fillLightRotationY = 80f;
    public float xOffsetDistance = 5f;
    public float xOffsetSpeed = 2f;
    public float minFastReformAngle = 30f;
    public float hTurnAngleSpeed = 90f;
    public float hTurnAngleAcceSpeed = -120f;
    public float normalReformAngle = 30f;
    public float normalReformAngleSpeed = 90f;
    public float battleReformAngle = 45f;
    public float battleReformAngleSpeed = 90f;
    public float goodTime = 2f;
}
