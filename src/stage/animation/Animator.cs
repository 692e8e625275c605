using Stage.Animation;

namespace Stage;

/// <summary>
/// Animates an object and its descendants from a state machine, and from the clip graphs that have an output on it.
/// Outputs are layered over the state machine in the order of their creation. A playing graph that contains a state
/// machine replaces the animator's own: the animator's state and parameter calls then address that one.
/// </summary>
public sealed partial class Animator : AnimatingBehaviour
{
    private readonly List<GraphOutput> outputs = [];
    private readonly List<StateMachine> running = [];
    private StateMachine? own;
    private RootMotion motion = RootMotion.None;
    private bool isMotionPending;
    private float lastDelta;

    /// <summary>Changing it restarts the state machine, unless only the overrides differ.</summary>
    public AnimatorController? Controller
    {
        get;
        set
        {
            field = value;
            if (own is not null && !own.TrySwitchTo(value))
                StopOwnMachine();
        }
    }

    /// <summary>Scales the time of the state machine and of all graphs that play on this animator.</summary>
    public float Speed
    {
        get;
        set => field = Sanitize.Finite(value, field);
    } = 1f;

    /// <summary>Moves and turns the object by the root motion of its clips.</summary>
    public bool ApplyRootMotion { get; set; }
    public bool FireEvents { get; set; } = true;

    /// <summary>Without this, deactivating the object resets the states and parameters.</summary>
    public bool KeepStateOnDisable { get; set; }

    /// <summary>The root motion of the last update in world space, whether or not it was applied.</summary>
    public Vector3 DeltaPosition { get; private set; }
    public Quaternion DeltaRotation => motion.Turn;
    public Vector3 Velocity => lastDelta == 0f ? Vector3.Zero : DeltaPosition / lastDelta;

    /// <summary>In radians per second around the world axes.</summary>
    public Vector3 AngularVelocity
    {
        get
        {
            if (lastDelta == 0f)
                return Vector3.Zero;
            Quaternion turn = motion.Turn;
            Vector3 axis = new Vector3(turn.X, turn.Y, turn.Z) * MathF.CopySign(1f, turn.W);
            float angle = 2f * MathF.Atan2(axis.Length, MathF.Abs(turn.W));
            return Node.Rotation.Normalized * axis.Normalized * (angle / lastDelta);
        }
    }

    /// <summary>Where the last update's root motion leads the object, whether or not it was applied.</summary>
    public Vector3 RootPosition => isMotionPending ? Node.Position + DeltaPosition : Node.Position;

    /// <inheritdoc cref="RootPosition"/>
    public Quaternion RootRotation =>
        (isMotionPending ? Node.Rotation.Normalized * motion.Turn : Node.Rotation).Normalized;

    /// <summary>Whether it is active and has something to play. Otherwise it has no states and parameters.</summary>
    public bool IsReady =>
        IsActiveAndEnabled && (Controller != null || outputs.Exists(static output => output.IsActive));

    private StateMachine? Machine
    {
        get
        {
            for (int i = outputs.Count - 1; i >= 0; i--)
                if (outputs[i].IsActive && outputs[i].Graph.Machine is { } machine)
                    return machine;
            return Controller == null ? null : own ??= new(Controller);
        }
    }

    /// <summary>Returns the hash by which states, tags and parameters are known. It is the same in every run.</summary>
    public static int StringToHash(string? name)
    {
        if (string.IsNullOrEmpty(name))
            return 0;
        uint hash = 2166136261; // FNV-1a
        foreach (char letter in name)
            hash = (hash ^ letter) * 16777619;
        return (int)hash;
    }

    /// <summary>Advances by some seconds and writes the pose now, even if the animator is disabled or culled.</summary>
    public void Update(float delta) => Run(delta, false);

    /// <summary>Applies the root motion of the last update, unless it has been applied already.</summary>
    public void ApplyBuiltinRootMotion()
    {
        if (!isMotionPending)
            return;
        isMotionPending = false;
        Node.Position += DeltaPosition;
        Node.LocalRotation = (Node.LocalRotation * motion.Turn).Normalized;
    }

    internal void Attach(GraphOutput output) => outputs.Add(output);

    internal void Detach(GraphOutput output) => outputs.Remove(output);

    private protected override void Animate(Rig rig, float delta)
    {
        running.Clear();
        if (Machine is { } machine && machine == own)
        {
            own.Advance((double)delta * Speed);
            running.Add(own);
        }
        bool hasSource = running.Count > 0;
        using Pose pose = Pose.Rent(rig);
        if (hasSource)
            own!.AddTo(pose, 1f);
        foreach (GraphOutput output in outputs)
            hasSource |= output.Run(pose, (double)delta * Speed, running);
        TakeRootMotion(pose, delta);
        AdvanceGrip(rig);
        if (!hasSource)
            return;
        if (!rig.IsCulled)
            rig.Write(pose);
        for (int i = 0; i < running.Count && this != null; i++)
            running[i].RaiseHooks(this, withIk: !rig.IsCulled);
        if (this != null && !rig.IsCulled)
            ik?.Solve(rig, IkBones);
        rig.RaiseEvents(FireEvents);
    }

    private void TakeRootMotion(Pose pose, float delta)
    {
        Span<Channel> channels = pose.Rig.Channels;
        motion = new(
            pose.Resolve(Rig.RootPosition, channels[Rig.RootPosition]).ToVector(),
            pose.Resolve(Rig.RootRotation, channels[Rig.RootRotation]).ToRotation()
        );
        lastDelta = delta;
        isMotionPending = motion != RootMotion.None;
        DeltaPosition = isMotionPending ? Node.TransformVector(motion.Move) : Vector3.Zero;
        if (ApplyRootMotion)
            ApplyBuiltinRootMotion();
    }

    private protected override void Left()
    {
        if (!Owner.ActiveInHierarchy && !KeepStateOnDisable)
            StopOwnMachine();
    }

    private void StopOwnMachine()
    {
        StateMachine? stopped = own;
        own = null;
        stopped?.Stop();
    }
}
