using Jitter2.LinearMath;
using Stage.Collisions;

namespace Stage;

/// <summary>
/// Lets the simulation move the object, with the colliders on it and below it as its shape. Moving the node teleports
/// the body. Forces act during the next fixed step; those with NaN are ignored. An object has one working body.
/// </summary>
public sealed partial class RigidBody : Component
{
    private Vector3 velocity;
    private Vector3 angularVelocity;

    /// <summary>In kilograms.</summary>
    public float Mass
    {
        get;
        set => ChangeMass(ref field, PhysicsMaths.Clamped(value, 1e-4f));
    } = 1f;

    /// <summary>The share of its velocity that the body loses per second, roughly.</summary>
    public float Drag
    {
        get;
        set => field = PhysicsMaths.Clamped(value);
    }

    public float AngularDrag
    {
        get;
        set => field = PhysicsMaths.Clamped(value);
    } = 0.05f;

    public bool UseGravity
    {
        get;
        set => ChangeMass(ref field, value);
    } = true;

    /// <summary>A kinematic body is moved only by code. It pushes other bodies and enters triggers.</summary>
    public bool IsKinematic
    {
        get;
        set
        {
            if (field != value)
                (velocity, angularVelocity) = (Vector3.Zero, Vector3.Zero);
            ChangeMass(ref field, value);
        }
    }

    /// <summary>The world axes along and around which the simulation does not move the body.</summary>
    public BodyConstraints Constraints
    {
        get;
        set => ChangeMass(ref field, value & BodyConstraints.FreezeAll);
    }

    [NotAuthored]
    public bool FreezeRotation
    {
        get => Constraints.HasFlag(BodyConstraints.FreezeRotation);
        set =>
            Constraints = value
                ? Constraints | BodyConstraints.FreezeRotation
                : Constraints & ~BodyConstraints.FreezeRotation;
    }

    /// <summary>If false, the body passes through everything; it still enters triggers.</summary>
    public bool DetectCollisions
    {
        get;
        set => ChangeMass(ref field, value);
    } = true;

    /// <summary>In radians per second.</summary>
    public float MaxAngularVelocity
    {
        get;
        set => field = PhysicsMaths.Clamped(value, max: 1000f);
    } = 7f;

    /// <summary>
    /// How fast the body may leave what it overlaps, in metres per second. With little, things that appear inside each other
    /// part gently.
    /// </summary>
    public float MaxDepenetrationVelocity
    {
        get;
        set => field = PhysicsMaths.Clamped(value);
    } = PhysicsMaths.Limit;

    /// <summary>The velocity of the centre of mass in world space.</summary>
    [NotAuthored]
    public Vector3 Velocity
    {
        get => velocity;
        set => Accelerate(ref velocity, PhysicsMaths.Checked(value) - velocity);
    }

    /// <summary>In radians per second around the world axes.</summary>
    [NotAuthored]
    public Vector3 AngularVelocity
    {
        get => angularVelocity;
        set => Accelerate(ref angularVelocity, PhysicsMaths.Checked(value) - angularVelocity);
    }

    [NotAuthored]
    public Vector3 Position
    {
        get => Simulated.Position;
        set
        {
            TakeOverMoves();
            Unshow();
            Node.Position = PhysicsMaths.Checked(value);
        }
    }

    [NotAuthored]
    public Quaternion Rotation
    {
        get => Simulated.Rotation;
        set
        {
            if (!value.InRange())
                throw new ArgumentException("That is no rotation.");
            TakeOverMoves();
            Unshow();
            Node.Rotation = value.Normalized;
        }
    }

    /// <summary>
    /// The centre of mass along the node's axes, in metres. It is computed from the colliders until it is assigned.
    /// </summary>
    [NotAuthored]
    public Vector3 CenterOfMass
    {
        get
        {
            UpdateMass();
            return center;
        }
        set => OwnCenterOfMass = value;
    }

    /// <summary>The centre of mass that was assigned or authored, or null.</summary>
    [Authored]
    private Vector3? OwnCenterOfMass
    {
        get;
        set => ChangeMass(ref field, value is { } own ? PhysicsMaths.Checked(own) : null);
    }

    public Vector3 WorldCenterOfMass => Simulated.Position + Simulated.Rotation * CenterOfMass;

    public void ResetCenterOfMass() => OwnCenterOfMass = null;

    public void AddForce(Vector3 force, ForceKind kind = ForceKind.Force)
    {
        Vector3 change = kind is ForceKind.Force or ForceKind.Impulse ? force / Mass : force;
        Accelerate(ref IsContinuous(kind) ? ref acceleration : ref velocity, change);
    }

    public void AddForce(float x, float y, float z, ForceKind kind = ForceKind.Force) => AddForce(new(x, y, z), kind);

    /// <summary>Adds a force that is given along the node's axes.</summary>
    public void AddRelativeForce(Vector3 force, ForceKind kind = ForceKind.Force) =>
        AddForce(Simulated.Rotation * force, kind);

    public void AddTorque(Vector3 torque, ForceKind kind = ForceKind.Force)
    {
        UpdateMass();
        if (kind is ForceKind.Force or ForceKind.Impulse)
        {
            Quaternion rotation = Simulated.Rotation;
            Vector3 own = rotation.Inverse * torque;
            torque = rotation * JVector.Transform(own.ToSolver(), inverseInertia).ToStage();
        }
        Accelerate(ref IsContinuous(kind) ? ref angularAcceleration : ref angularVelocity, torque);
    }

    public void AddTorque(float x, float y, float z, ForceKind kind = ForceKind.Force) => AddTorque(new(x, y, z), kind);

    public void AddRelativeTorque(Vector3 torque, ForceKind kind = ForceKind.Force) =>
        AddTorque(Simulated.Rotation * torque, kind);

    /// <summary>Adds a force at a world position, and the torque that results from it.</summary>
    public void AddForceAtPosition(Vector3 force, Vector3 position, ForceKind kind = ForceKind.Force)
    {
        if (kind is ForceKind.Acceleration or ForceKind.VelocityChange)
            (force, kind) = (force * Mass, IsContinuous(kind) ? ForceKind.Force : ForceKind.Impulse);
        AddForce(force, kind);
        AddTorque(Vector3.Cross(position - WorldCenterOfMass, force), kind);
    }

    /// <summary>Pushes the body away from a point, with a force that fades to nothing at the radius.</summary>
    /// <param name="radius">0 applies the full force at any distance.</param>
    /// <param name="upwards">The push comes from this many metres below the point, which lifts the body.</param>
    public void AddExplosionForce(
        float force,
        Vector3 position,
        float radius,
        float upwards = 0f,
        ForceKind kind = ForceKind.Force
    )
    {
        Vector3 away = WorldCenterOfMass - position;
        float share = radius <= 0f ? 1f : MathF.Max(1f - away.Length / radius, 0f);
        AddForce((away + Vector3.Up * upwards).Direction() * (force * share), kind);
    }

    public Vector3 GetPointVelocity(Vector3 worldPoint) =>
        velocity + Vector3.Cross(angularVelocity, worldPoint - WorldCenterOfMass);

    public Vector3 GetRelativePointVelocity(Vector3 localPoint) =>
        GetPointVelocity(ToSimulated.MultiplyPoint3x4(Node.TransformPoint(localPoint)));

    /// <summary>Moves the body in the next step. A kinematic body carries along what lies on it.</summary>
    public void MovePosition(Vector3 position) => targetPosition = position.InRange() ? position : targetPosition;

    public void MoveRotation(Quaternion rotation) =>
        targetRotation = rotation.InRange() ? rotation.Normalized : targetRotation;

    /// <summary>A sleeping body is not simulated until something touches, pushes or moves it.</summary>
    public bool IsSleeping() => Solver is null || (!Solver.IsActive && !wakes);

    public void Sleep()
    {
        if (Solver is null || IsKinematic)
            return;
        Simulation.Scene.Refresh();
        SyncPose();
        velocity = angularVelocity = acceleration = angularAcceleration = Vector3.Zero;
        Solver.Velocity = Solver.AngularVelocity = default;
        wakes = false;
        Solver.World.ForceSleepIsland(Solver.Island);
    }

    public void WakeUp() => wakes = true;

    private static bool IsContinuous(ForceKind kind) => kind is ForceKind.Force or ForceKind.Acceleration;

    private void Accelerate(ref Vector3 value, Vector3 change)
    {
        if (IsKinematic || !float.IsFinite(change.SqrLength) || change == Vector3.Zero)
            return;
        value = (value + change).Limited(PhysicsMaths.Limit);
        wakes = true;
    }

    private void ChangeMass<T>(ref T field, T value)
    {
        if (!EqualityComparer<T>.Default.Equals(field, value))
            InvalidateMass();
        field = value;
    }
}
