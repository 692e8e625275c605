using Stage;
using Stage.Animation;
using Stage.Content;
using Float4 = System.Numerics.Vector4;

namespace Packer;

/// <summary>
/// Two-bone inverse kinematics for a clip's "Reach": turns an arm or leg so that its end is at a point of the
/// character's space. The end's own "Turn" is in that space too, which keeps a foot flat and aims a weapon.
/// </summary>
internal sealed class LimbSolver
{
    /// <summary>A limb stops just short of straight, where its joint would snap.</summary>
    private const float LongestReach = 0.998f;

    private readonly Bone upper;
    private readonly Bone lower;
    private readonly Bone end;
    private readonly bool isLeg;

    /// <summary>Where the knee or elbow points in the rest pose.</summary>
    private readonly Vector3 restBend;

    public LimbSolver(Bone end, int line)
    {
        if (end.Parent is not { Parent: { } top } middle)
            throw new ContentException($"\"{end.Name}\" needs two bones above it to reach.", line);
        (upper, lower, this.end) = (top, middle, end);
        Vector3 whole = (lower.Position + end.Position).Normalized;
        Vector3 kink = Vector3.ProjectOnPlane(lower.Position, whole);
        isLeg = MathF.Abs(whole.Y) > MathF.Abs(whole.X);
        restBend =
            kink.Length > 0.01f ? kink.Normalized
            : isLeg ? Vector3.Forward
            : -Vector3.Forward;
    }

    public IEnumerable<TrackTarget> Targets =>
        new[] { upper, lower, end }.Select(bone => new TrackTarget(bone.Name, TrackKind.Rotation));

    /// <summary>Returns the local rotations in the order of <see cref="Targets"/>.</summary>
    /// <param name="endTurn">Without it a foot stays flat, and a hand in line with its forearm.</param>
    /// <param name="posed">The clip's value for a track at this moment, or null if it has no such track.</param>
    /// <param name="bend">Where the joint points; null for the natural direction.</param>
    public Quaternion[] Solve(Vector3 goal, Quaternion? endTurn, Vector3? bend, Func<TrackTarget, Float4?> posed)
    {
        Vector3 start = Place(upper, posed).Position;
        Quaternion body = Place(upper.Parent, posed).Rotation;
        Vector3 direction = (goal - start).Normalized;
        var (first, second) = (lower.Position.Length, end.Position.Length);
        float distance = Math.Clamp(
            (goal - start).Length,
            MathF.Abs(first - second) + 0.001f,
            MathF.Max(MathF.Abs(first - second) + 0.001f, (first + second) * LongestReach)
        );
        // A knee follows its foot. An elbow hangs down and a little outwards.
        Vector3 natural = isLeg
            ? body * restBend + (endTurn ?? Quaternion.Identity) * restBend
            : body * (restBend + lower.Position.Normalized * 0.6f - Vector3.Up);
        Vector3 side = Vector3.ProjectOnPlane(bend ?? natural, direction).Normalized;
        float along = (first * first - second * second + distance * distance) / (2f * distance);
        Vector3 joint = direction * along + side * MathF.Sqrt(MathF.Max(0f, first * first - along * along));
        Vector3 hinge = Vector3.Cross(direction, side);
        Quaternion upperTurn = Aim(lower.Position, joint);
        Quaternion lowerTurn = Aim(end.Position, direction * distance - joint);
        Quaternion last = endTurn ?? (isLeg ? Quaternion.Identity : lowerTurn);
        return [body.Inverse * upperTurn, upperTurn.Inverse * lowerTurn, lowerTurn.Inverse * last];

        Quaternion Aim(Vector3 rest, Vector3 wanted) =>
            Quaternion.LookRotation(wanted, hinge)
            * Quaternion.LookRotation(rest, Vector3.Cross(rest.Normalized, restBend)).Inverse;
    }

    private static (Vector3 Position, Quaternion Rotation) Place(Bone? bone, Func<TrackTarget, Float4?> posed)
    {
        if (bone is null)
            return (Vector3.Zero, Quaternion.Identity);
        var (origin, turn) = Place(bone.Parent, posed);
        Vector3 position = posed(new(bone.Name, TrackKind.Position)) is { } p ? new(p.X, p.Y, p.Z) : bone.Position;
        Quaternion rotation = posed(new(bone.Name, TrackKind.Rotation)) is { } q
            ? new(q.X, q.Y, q.Z, q.W)
            : bone.Rotation;
        return (origin + turn * position, turn * rotation);
    }
}
