/*
 * Builds the tweens that move, turn and scale a scene node. Most methods hand a getter and a
 * setter that close over the node to a shared factory, and the running tween then reads and writes
 * the node through them. Jumps, added rotations and looking at a moving node also keep their
 * progress in captured locals, so that state belongs to one tween, and they take their starting
 * point on their first step, not when they are created. Rotation punches and shakes are different:
 * they share one angle offset per node, kept in the engine, and must change it only through
 * TurnBy.
 */
using System.Runtime.CompilerServices;
using Stage;

namespace Tweening;

// Tweens of a node's position, rotation and scale.
public static partial class TweenShortcuts
{
    // Positions
    public static TweenerCore<Vector3> TweenPosition(this SceneNode node, Vector3 end, float duration) =>
        On(node, () => node.Position, v => node.Position = v, end, duration);

    /// <summary>
    /// The setter reads the whole position again on each step and replaces only X, so tweens of Y
    /// and Z can run on the same node at the same time.
    /// </summary>
    public static TweenerCore<float> TweenPositionX(this SceneNode node, float end, float duration) =>
        On(node, () => node.Position.X, v => node.Position = node.Position with { X = v }, end, duration);

    public static TweenerCore<float> TweenPositionY(this SceneNode node, float end, float duration) =>
        On(node, () => node.Position.Y, v => node.Position = node.Position with { Y = v }, end, duration);

    public static TweenerCore<float> TweenPositionZ(this SceneNode node, float end, float duration) =>
        On(node, () => node.Position.Z, v => node.Position = node.Position with { Z = v }, end, duration);

    public static TweenerCore<Vector3> TweenLocalPosition(this SceneNode node, Vector3 end, float duration) =>
        On(node, () => node.LocalPosition, v => node.LocalPosition = v, end, duration);

    public static TweenerCore<float> TweenLocalPositionX(this SceneNode node, float end, float duration) =>
        On(
            node,
            () => node.LocalPosition.X,
            v => node.LocalPosition = node.LocalPosition with { X = v },
            end,
            duration
        );

    public static TweenerCore<float> TweenLocalPositionY(this SceneNode node, float end, float duration) =>
        On(
            node,
            () => node.LocalPosition.Y,
            v => node.LocalPosition = node.LocalPosition with { Y = v },
            end,
            duration
        );

    public static TweenerCore<float> TweenLocalPositionZ(this SceneNode node, float end, float duration) =>
        On(
            node,
            () => node.LocalPosition.Z,
            v => node.LocalPosition = node.LocalPosition with { Z = v },
            end,
            duration
        );

    /// <summary>
    /// Adds the change since the last value to wherever the node is now, so other movement is kept.
    /// Going from 3 to 5 on X moves the node by 2.
    /// </summary>
    public static TweenerCore<Vector3> TweenBlendablePosition(this SceneNode node, Vector3 by, float duration) =>
        Blend(node, Vector3.Zero, by, duration, (next, last) => node.Position += next - last);

    public static TweenerCore<Vector3> TweenBlendableLocalPosition(this SceneNode node, Vector3 by, float duration) =>
        Blend(node, Vector3.Zero, by, duration, (next, last) => node.LocalPosition += next - last);

    /// <summary>
    /// Moves the node from its current position through world-space waypoints, at constant speed before easing.
    /// </summary>
    public static TweenerCore<Vector3> TweenPath(
        this SceneNode node,
        Vector3[] points,
        float duration,
        PathType type = PathType.Linear,
        PathMode mode = PathMode.Full3D,
        int resolution = 10,
        bool isClosed = false
    ) =>
        Along(
            On(node, () => node.Position, v => node.Position = v, Vector3.Zero, duration),
            points,
            type,
            mode,
            resolution,
            isClosed
        );

    /// <summary>Like <see cref="TweenPath"/>, with waypoints in the parent's space.</summary>
    public static TweenerCore<Vector3> TweenLocalPath(
        this SceneNode node,
        Vector3[] points,
        float duration,
        PathType type = PathType.Linear,
        PathMode mode = PathMode.Full3D,
        int resolution = 10,
        bool isClosed = false
    ) =>
        Along(
            On(node, () => node.LocalPosition, v => node.LocalPosition = v, Vector3.Zero, duration),
            points,
            type,
            mode,
            resolution,
            isClosed
        );

    /// <summary>
    /// Turns a plain vector tween into a path tween by replacing how it interpolates. Callers pass
    /// a zero end because the destination comes from the waypoints. With no waypoints the path is
    /// only the start point, and the node stays there.
    /// </summary>
    private static TweenerCore<Vector3> Along(
        TweenerCore<Vector3> tween,
        Vector3[] points,
        PathType type,
        PathMode mode,
        int resolution,
        bool isClosed
    )
    {
        // MakePath runs later, so it needs its own copy. Otherwise a caller who reuses the array
        // would change the path.
        Vector3[] own = [.. points];
        // Relative waypoints all count from the start, not from the one before: a start at X 5
        // with waypoints 1 and 3 gives 6 and 8. Bezier control points are shifted in the same way.
        // Bezier input comes in groups of three, and an incomplete last group adds no piece.
        tween.MakePath = (start, isRelative) =>
            new([start, .. own.Select(point => isRelative ? start + point : point)], type, resolution, isClosed);
        // The 2D modes hold one axis at its start value, while Ignore and Full3D use the point as
        // it is. The held axis still counts towards the path's length, so differences in it affect
        // the speed seen in the plane.
        tween.Interpolate = (start, share) =>
        {
            Vector3 at = tween.PathPoint(share);
            return mode switch
            {
                PathMode.TopDown2D => at with { Y = start.Y },
                PathMode.Sidescroller2D => at with { Z = start.Z },
                _ => at,
            };
        };
        return tween;
    }

    /// <summary>Moves the node to a position in a number of jumps.</summary>
    public static Sequence TweenJump(this SceneNode node, Vector3 end, float power, int jumps, float duration) =>
        Jump(node, v => node.Position += v, () => end - node.Position, power, jumps, duration);

    /// <summary>
    /// Works in the parent's space, so the arc rises along the parent's Y axis, not the world's.
    /// </summary>
    public static Sequence TweenLocalJump(this SceneNode node, Vector3 end, float power, int jumps, float duration) =>
        Jump(node, v => node.LocalPosition += v, () => end - node.LocalPosition, power, jumps, duration);

    /// <summary>
    /// Drives all jumps with one linear tween from 0 to 1, so the duration covers them together.
    /// The node is moved by differences, so movement from elsewhere during the jump is kept and
    /// shifts the landing place by as much.
    /// </summary>
    private static Sequence Jump(
        StageObject target,
        Action<Vector3> move,
        Func<Vector3> way,
        float power,
        int jumps,
        float duration
    )
    {
        // Stays null until the first step, so the way is measured from where the node stands then,
        // even if the sequence starts much later.
        Vector3? whole = null;
        // The sum of the moves made so far. Subtracting it turns an offset from the start into a
        // single step, and also lets the tween run backwards to the start.
        Vector3 done = Vector3.Zero;
        float reached = 0f;
        Sequence sequence = Tweens
            .Sequence()
            .Append(
                On(
                        target,
                        () => reached,
                        share =>
                        {
                            reached = share;
                            // The fraction of the current jump: with 2 jumps, a share of 0.625
                            // gives 1.25 and so 0.25 of the second one. Zero or negative counts
                            // act as one jump.
                            float leap = share * Math.Max(1, jumps) % 1f;
                            // The parabola is 0 at both ends of a jump and 1 in its middle, so
                            // power is the height above the straight line. With power 2 and a leap
                            // of 0.25 the node is 1.5 above it. At share 1 the leap is 0, which
                            // leaves exactly the whole way.
                            Vector3 next = (whole ??= way()) * share + Vector3.Up * (power * 4f * leap * (1f - leap));
                            move(next - done);
                            // Must come after the move, which needs the previous offset.
                            done = next;
                        },
                        1f,
                        duration
                    )
                    .SetEase(Ease.Linear)
            );
        // Lets the engine find the sequence by its node and kill it once the node is destroyed.
        // The engine checks only outermost tweens for this.
        sequence.Target = target;
        return sequence;
    }

    // Rotations
    public static Tweener TweenRotation(
        this SceneNode node,
        Vector3 end,
        float duration,
        RotateMode mode = RotateMode.Fast
    ) => Turn(node, () => node.Rotation, q => node.Rotation = q, () => node.EulerAngles, end, duration, mode);

    public static Tweener TweenLocalRotation(
        this SceneNode node,
        Vector3 end,
        float duration,
        RotateMode mode = RotateMode.Fast
    ) =>
        Turn(
            node,
            () => node.LocalRotation,
            q => node.LocalRotation = q,
            () => node.LocalEulerAngles,
            end,
            duration,
            mode
        );

    public static TweenerCore<Quaternion> TweenRotationQuaternion(
        this SceneNode node,
        Quaternion end,
        float duration
    ) => On(node, () => node.Rotation, q => node.Rotation = q, end, duration);

    public static TweenerCore<Quaternion> TweenLocalRotationQuaternion(
        this SceneNode node,
        Quaternion end,
        float duration
    ) => On(node, () => node.LocalRotation, q => node.LocalRotation = q, end, duration);

    /// <summary>
    /// Takes off the last angles before it puts on the next, because rotations cannot be subtracted
    /// like vectors. Going from 30 to 40 degrees about one axis leaves a turn of 10 about the
    /// node's own axis.
    /// </summary>
    public static TweenerCore<Vector3> TweenBlendableRotation(this SceneNode node, Vector3 by, float duration) =>
        Blend(
            node,
            Vector3.Zero,
            by,
            duration,
            (next, last) => node.Rotation *= Quaternion.Euler(last).Inverse * Quaternion.Euler(next)
        );

    /// <summary>
    /// Fast and FastBeyond360 treat the end as the rotation to reach. The other modes treat it as
    /// angles to add to the rotation found on the first step.
    /// </summary>
    private static Tweener Turn(
        SceneNode node,
        TweenGetter<Quaternion> getter,
        TweenSetter<Quaternion> setter,
        TweenGetter<Vector3> angles,
        Vector3 end,
        float duration,
        RotateMode mode
    )
    {
        // A quaternion holds no full turns, so an end of 370 degrees means the same orientation as
        // 10.
        if (mode == RotateMode.Fast)
            return On(node, getter, setter, Quaternion.Euler(end), duration);
        // Tweens the angles themselves, so full turns count: from 90 to 450 the node goes round
        // once.
        if (mode == RotateMode.FastBeyond360)
            return On(node, angles, v => setter(Quaternion.Euler(v)), end, duration);
        Quaternion? start = null;
        // The angles added so far. They start at zero, which makes the end an amount to turn by.
        Vector3 last = Vector3.Zero;
        return On(
            node,
            () => last,
            turned =>
            {
                last = turned;
                // Each step starts again from the first rotation, so rounding errors do not pile
                // up, but turns made by others meanwhile are overwritten. Multiplying from the
                // left turns about the world's axes, or the parent's for a local rotation; from
                // the right, about the node's own.
                Quaternion from = start ??= getter();
                setter(
                    mode == RotateMode.WorldAxisAdd ? Quaternion.Euler(turned) * from : from * Quaternion.Euler(turned)
                );
            },
            end,
            duration
        );
    }

    /// <summary>Turns the node's forward axis towards a world-space point.</summary>
    public static TweenerCore<Quaternion> TweenLookAt(
        this SceneNode node,
        Vector3 towards,
        float duration,
        AxisConstraint keep = AxisConstraint.None
    ) => node.TweenRotationQuaternion(LookTowards(node, towards, keep), duration);

    /// <summary>
    /// Turns the node's forward axis towards another node, wherever that moves meanwhile. Once it is destroyed, the
    /// last place counts.
    /// </summary>
    public static TweenerCore<float> TweenLookAt(
        this SceneNode node,
        SceneNode target,
        float duration,
        AxisConstraint keep = AxisConstraint.None
    )
    {
        Quaternion? start = null;
        // Read at once, so the target must still exist when the tween is created.
        Vector3 place = target.Position;
        float turned = 0f;
        return On(
            node,
            () => turned,
            share =>
            {
                turned = share;
                if (!target.IsDestroyed)
                    place = target.Position;
                // Must be taken before the first write below, or the blend would start from a
                // rotation already changed.
                start ??= node.Rotation;
                // The goal is worked out again on each step, so both nodes may move. Unclamped, so
                // an ease that overshoots 1 turns past the target and back.
                node.Rotation = Quaternion.SlerpUnclamped(start.Value, LookTowards(node, place, keep), share);
            },
            1f,
            duration
        );
    }

    /// <summary>
    /// The overload for a point calls this once, on creation; the one for a node calls it on each
    /// step.
    /// </summary>
    private static Quaternion LookTowards(SceneNode node, Vector3 place, AxisConstraint keep)
    {
        Vector3 way = place - node.Position;
        // Dropping a component flattens the direction, and flags can be combined. With Y, a way of
        // (3, 4, 0) becomes (3, 0, 0), so the node looks level.
        if (keep.HasFlag(AxisConstraint.X))
            way.X = 0f;
        if (keep.HasFlag(AxisConstraint.Y))
            way.Y = 0f;
        if (keep.HasFlag(AxisConstraint.Z))
            way.Z = 0f;
        // Without any direction left, such as when the node is at the place itself, it keeps its
        // rotation.
        return way == Vector3.Zero ? node.Rotation : Quaternion.LookRotation(way);
    }

    // Scales
    public static TweenerCore<Vector3> TweenScale(this SceneNode node, Vector3 end, float duration) =>
        On(node, () => node.LocalScale, v => node.LocalScale = v, end, duration);

    public static TweenerCore<Vector3> TweenScale(this SceneNode node, float end, float duration) =>
        node.TweenScale(new Vector3(end, end, end), duration);

    public static TweenerCore<float> TweenScaleX(this SceneNode node, float end, float duration) =>
        On(node, () => node.LocalScale.X, v => node.LocalScale = node.LocalScale with { X = v }, end, duration);

    public static TweenerCore<float> TweenScaleY(this SceneNode node, float end, float duration) =>
        On(node, () => node.LocalScale.Y, v => node.LocalScale = node.LocalScale with { Y = v }, end, duration);

    public static TweenerCore<float> TweenScaleZ(this SceneNode node, float end, float duration) =>
        On(node, () => node.LocalScale.Z, v => node.LocalScale = node.LocalScale with { Z = v }, end, duration);

    /// <summary>
    /// The amount is added, not multiplied: a scale of 2 with 0.5 ends at 2.5.
    /// </summary>
    public static TweenerCore<Vector3> TweenBlendableScale(this SceneNode node, Vector3 by, float duration) =>
        Blend(node, Vector3.Zero, by, duration, (next, last) => node.LocalScale += next - last);

    // Punches and shakes
    public static TweenerCore<Vector3> PunchPosition(
        this SceneNode node,
        Vector3 direction,
        float duration,
        int swings = 10,
        float elasticity = 1f
    ) =>
        Own(
            node,
            Tweens.Punch(() => node.LocalPosition, v => node.LocalPosition = v, direction, duration, swings, elasticity)
        );

    /// <summary>
    /// Tweens the node's shared angle offset instead of its rotation, so the rotation beneath it
    /// can change meanwhile.
    /// </summary>
    public static TweenerCore<Vector3> PunchRotation(
        this SceneNode node,
        Vector3 angles,
        float duration,
        int swings = 10,
        float elasticity = 1f
    ) =>
        Own(
            node,
            Tweens.Punch(() => TurnOffset(node).Value, v => TurnBy(node, v), angles, duration, swings, elasticity)
        );

    public static TweenerCore<Vector3> PunchScale(
        this SceneNode node,
        Vector3 by,
        float duration,
        int swings = 10,
        float elasticity = 1f
    ) => Own(node, Tweens.Punch(() => node.LocalScale, v => node.LocalScale = v, by, duration, swings, elasticity));

    public static TweenerCore<Vector3> ShakePosition(
        this SceneNode node,
        float duration,
        Vector3 strength,
        int perSecond = 10,
        bool fadeOut = true
    ) =>
        Own(
            node,
            Tweens.Shake(() => node.LocalPosition, v => node.LocalPosition = v, duration, strength, perSecond, fadeOut)
        );

    public static TweenerCore<Vector3> ShakeRotation(
        this SceneNode node,
        float duration,
        Vector3 strength,
        int perSecond = 10,
        bool fadeOut = true
    ) =>
        Own(
            node,
            Tweens.Shake(() => TurnOffset(node).Value, v => TurnBy(node, v), duration, strength, perSecond, fadeOut)
        );

    public static TweenerCore<Vector3> ShakeScale(
        this SceneNode node,
        float duration,
        Vector3 strength,
        int perSecond = 10,
        bool fadeOut = true
    ) =>
        Own(
            node,
            Tweens.Shake(() => node.LocalScale, v => node.LocalScale = v, duration, strength, perSecond, fadeOut)
        );

    // Punches and shakes of a rotation add up as angles. Rotations that overlap would not cancel each other out.
    private static void TurnBy(SceneNode node, Vector3 angles)
    {
        StrongBox<Vector3> offset = TurnOffset(node);
        // The local rotation is the node's underlying rotation followed by the offset. This swaps
        // the old offset for the new one: from 10 to 15 degrees about Y the node turns by 5, and
        // an offset of zero brings back the underlying rotation. The box is updated only
        // afterwards, because the old value is needed here.
        node.LocalRotation *= Quaternion.Euler(offset.Value).Inverse * Quaternion.Euler(angles);
        offset.Value = angles;
    }

    /// <summary>
    /// Creates a zero offset on first use and then returns the same box for that node, so a write
    /// is seen by all its punches and shakes. The weak table does not keep the node alive.
    /// </summary>
    private static StrongBox<Vector3> TurnOffset(SceneNode node) =>
        StageHost.Current.Tweens.TurnOffsets.GetValue(node, _ => new());

    /// <summary>
    /// Punch and Shake get only a getter and a setter, so the node has to be attached here for the
    /// engine to find the tween by it.
    /// </summary>
    private static TweenerCore<Vector3> Own(StageObject target, TweenerCore<Vector3> tween)
    {
        tween.Target = target;
        return tween;
    }
}
