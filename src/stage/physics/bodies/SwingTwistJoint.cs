using Jitter2.Dynamics.Constraints;
using Stage.Collisions;
using SolverBody = Jitter2.Dynamics.RigidBody;

namespace Stage;

/// <summary>
/// The joint of a ragdoll: it pins its object's body to another at an anchor, and limits how far it twists and swings.
/// Angles are in degrees from the pose that the two bodies have in the joint's first step.
/// </summary>
[Requires(typeof(RigidBody))]
public sealed class SwingTwistJoint : Component
{
    private readonly List<Constraint> constraints = [];
    private (RigidBody Own, RigidBody? Other)? ends;
    private bool isDirty;

    /// <summary>The anchor and this object's rotation in the connected body's space, in the first step.</summary>
    private (Vector3 Anchor, Quaternion Rotation)? rest;

    /// <summary>
    /// Null pins the body to the world. The joint lets go while the connected body is inactive or destroyed.
    /// </summary>
    public RigidBody? ConnectedBody
    {
        get;
        set
        {
            Disconnect();
            (field, rest) = (value, null);
        }
    }

    /// <summary>The pivot in this object's space.</summary>
    public Vector3 Anchor
    {
        get;
        set
        {
            Change(ref field, PhysicsMaths.Checked(value));
            rest = null;
        }
    }

    /// <summary>In this object's space.</summary>
    public Vector3 TwistAxis
    {
        get;
        set => Change(ref field, PhysicsMaths.Checked(value));
    } = Vector3.Right;

    /// <summary>In this object's space, at right angles to the twist axis.</summary>
    public Vector3 SwingAxis
    {
        get;
        set => Change(ref field, PhysicsMaths.Checked(value));
    } = Vector3.Up;

    /// <summary>
    /// Twist is the angle of the connected body as seen from this one. So a calf with the twist axis pointing right and
    /// limits of -80 and 0 turns by up to +80 degrees around that axis, which bends the knee backwards.
    /// </summary>
    public float LowTwistLimit
    {
        get;
        set => Change(ref field, PhysicsMaths.Clamped(value, -177f, 177f));
    } = -20f;

    public float HighTwistLimit
    {
        get;
        set => Change(ref field, PhysicsMaths.Clamped(value, -177f, 177f));
    } = 70f;

    /// <summary>How far the body turns around the swing axis, to either side.</summary>
    public float Swing1Limit
    {
        get;
        set => Change(ref field, PhysicsMaths.Clamped(value, 0f, 177f));
    } = 40f;

    /// <summary>How far the body turns around the third axis, to either side.</summary>
    public float Swing2Limit
    {
        get;
        set => Change(ref field, PhysicsMaths.Clamped(value, 0f, 90f));
    } = 40f;

    /// <summary>
    /// Moves the body back after any step that leaves the joint more than <see cref="ProjectionDistance"/> apart.
    /// </summary>
    public bool EnableProjection { get; set; }

    public float ProjectionDistance
    {
        get;
        set => field = PhysicsMaths.Clamped(value);
    } = 0.1f;

    /// <summary>Whether the two bodies collide with each other.</summary>
    public bool EnableCollision { get; set; }

    private protected override void Joined() => StageHost.Current.Physics.Simulation.Joints.Add(this);

    private protected override void Left()
    {
        Disconnect();
        StageHost.Current.Physics.Simulation.Joints.Remove(this);
    }

    internal void Invalidate() => isDirty = true;

    /// <summary>Registers the joint with its bodies, once both take part in the simulation.</summary>
    internal void Connect()
    {
        RigidBody? own = Owner.ActiveBody;
        if (ends is not null || own == null || own == ConnectedBody)
            return;
        if (!ReferenceEquals(ConnectedBody, null) && (ConnectedBody == null || ConnectedBody.Solver is null))
            return;
        ends = (own, ConnectedBody);
        isDirty = true;
        ForEachEnd(body => body.Joints.Add(this));
    }

    internal void Disconnect()
    {
        if (ends is null)
            return;
        RemoveConstraints();
        ForEachEnd(body => body.Joints.Remove(this));
        ends = null;
    }

    /// <summary>Creates the solver's constraints anew if a setting or a body's mass has changed.</summary>
    internal void UpdateConstraints()
    {
        if (!isDirty || ends is not var (own, connected))
            return;
        isDirty = false;
        RemoveConstraints();
        SolverBody body = own.Solver!;
        SolverBody other = connected != null ? connected.Solver! : body.World.NullBody;
        Vector3 anchor = Node.TransformPoint(Anchor);
        var (otherOrigin, otherRotation) = (
            connected != null ? connected.Node.Position : Vector3.Zero,
            other.Orientation.ToStage()
        );
        if (!anchor.InRange() || !otherOrigin.InRange())
            return;
        rest ??= (otherRotation.Inverse * (anchor - otherOrigin), otherRotation.Inverse * body.Orientation.ToStage());
        if (own.IsKinematic && (connected == null || connected.IsKinematic))
            return;

        BallSocket socket = Add<BallSocket>(other, body);
        socket.Initialize(anchor.ToSolver());
        socket.Anchor1 = (otherOrigin + otherRotation * rest.Value.Anchor).ToSolver();

        // The solver measures angles from the pose in which a constraint is created.
        var pose = body.Orientation;
        body.Orientation = (otherRotation * rest.Value.Rotation).Normalized.ToSolver();
        AddLimits(other, body);
        body.Orientation = pose;
        own.WakeUp();
    }

    internal void Project()
    {
        if (!EnableProjection || constraints is not [BallSocket socket, ..] || !ends!.Value.Own.IsMoving)
            return;
        Vector3 gap = (socket.Anchor1 - socket.Anchor2).ToStage();
        if (gap.Length > ProjectionDistance)
            socket.Body2.Position += (gap - gap.Limited(ProjectionDistance)).ToSolver();
    }

    private void AddLimits(SolverBody other, SolverBody body)
    {
        Vector3 localTwist = TwistAxis.Normalized == Vector3.Zero ? Vector3.Right : TwistAxis;
        Vector3 localSwing = SwingAxis;
        Vector3.OrthoNormalize(ref localTwist, ref localSwing);
        var twist = (body.Orientation.ToStage() * localTwist).ToSolver();
        var swing = (body.Orientation.ToStage() * localSwing).ToSolver();
        var range = AngularLimit.FromDegree(
            -MathF.Max(LowTwistLimit, HighTwistLimit),
            -MathF.Min(LowTwistLimit, HighTwistLimit)
        );
        if (Swing1Limit == 0f && Swing2Limit == 0f)
        {
            Add<HingeAngle>(other, body).Initialize(twist, range);
            return;
        }
        Add<TwistAngle>(other, body).Initialize(twist, twist, range);
        AddSwing(swing, Swing2Limit);
        if (Swing1Limit >= Swing2Limit)
            Add<ConeLimit>(other, body).Initialize(twist, AngularLimit.FromDegree(0f, Swing1Limit));
        else
            AddSwing(twist % swing, Swing1Limit);

        // Keeps the twist axis within an angle of the plane that has this normal.
        void AddSwing(Jitter2.LinearMath.JVector normal, float limit) =>
            Add<ConeLimit>(other, body).Initialize(normal, twist, AngularLimit.FromDegree(90f - limit, 90f + limit));
    }

    private T Add<T>(SolverBody other, SolverBody body)
        where T : Constraint, new()
    {
        T constraint = body.World.CreateConstraint<T>(other, body);
        constraints.Add(constraint);
        return constraint;
    }

    private void RemoveConstraints()
    {
        foreach (Constraint constraint in constraints)
            if (constraint.IsValid)
                constraint.Body2.World.Remove(constraint);
        constraints.Clear();
    }

    private void ForEachEnd(Action<RigidBody> change)
    {
        foreach (RigidBody? body in (ReadOnlySpan<RigidBody?>)[ends!.Value.Own, ends.Value.Other])
            if (body != null)
            {
                change(body);
                body.InvalidateMass();
            }
    }

    private void Change<T>(ref T field, T value)
    {
        field = value;
        isDirty = true;
    }
}
