using Stage;

namespace Touching;

// What a control does without a script, and how it comes to rest.
public abstract partial class TouchControl
{
    /// <summary>How long a finger's speed is averaged, because the system reports fingers at a rate of its own.</summary>
    private const float MomentumSeconds = 0.05f;

    /// <summary>The move ends when so much of the momentum is left.</summary>
    private const float RestShare = 0.02f;
    private const float SteepestTilt = 85f;

    /// <summary>The value or, if it is a way, that of a second.</summary>
    private Vector2 momentum;
    private float restMomentum;

    /// <summary>
    /// The seconds in which each axis loses about two thirds of its value after the finger has lifted. With 0 it stops at
    /// once.
    /// </summary>
    public Vector2 Inertia { get; set; }

    /// <summary>
    /// Moved over the ground by the value, where up is away from the main camera. If it has a
    /// <see cref="CharacterController"/>, that falls and stops at walls.
    /// </summary>
    public SceneNode? MovedObject { get; set; }

    /// <summary>Turned by the value's x, and tilted by its y.</summary>
    public SceneNode? TurnedObject { get; set; }

    /// <summary>
    /// How far a value of 1 moves or turns these objects, in metres or degrees: a stick in a second, a pad at once.
    /// </summary>
    public Vector2 Speed { get; set; } = Vector2.One;

    private void GainMomentum(Vector2 value)
    {
        float seconds = Time.UnscaledDelta;
        if (seconds <= 0f)
            return;
        Vector2 now = IsWay ? value / seconds : value;
        momentum += (now - momentum) * (1f - MathF.Exp(-seconds / MomentumSeconds));
        restMomentum = momentum.Length * RestShare;
    }

    /// <summary>Returns the value that remains in this frame, or null once the control is at rest.</summary>
    private Vector2? LoseMomentum()
    {
        Vector2 before = momentum;
        momentum *= new Vector2(ShareLeft(Inertia.X), ShareLeft(Inertia.Y));
        if (momentum.Length <= restMomentum)
            return null;
        return IsWay ? (before - momentum) * Inertia : momentum;
    }

    private static float ShareLeft(float inertia) => inertia > 0f ? MathF.Exp(-Time.UnscaledDelta / inertia) : 0f;

    private void Drive()
    {
        Vector2 amount = Value * Speed * (IsWay ? 1f : Time.Delta);
        if (MovedObject != null)
            MoveOverGround(MovedObject, amount);
        if (TurnedObject == null || amount == Vector2.Zero)
            return;
        Vector3 angles = TurnedObject.EulerAngles;
        float tilt = Maths.DeltaAngle(0f, angles.X) - amount.Y;
        TurnedObject.EulerAngles = new(Maths.Clamp(tilt, -SteepestTilt, SteepestTilt), angles.Y + amount.X, angles.Z);
    }

    private static void MoveOverGround(SceneNode target, Vector2 amount)
    {
        Camera? camera = Camera.Main;
        float yaw = camera == null ? 0f : camera.Node.EulerAngles.Y;
        Vector3 way = Quaternion.Euler(0f, yaw, 0f) * new Vector3(amount.X, 0f, amount.Y);
        CharacterController? body = target.GetComponent<CharacterController>();
        if (body == null)
            target.Position += way;
        else if (Time.Delta > 0f)
            body.SimpleMove(way / Time.Delta);
    }
}
