using Stage.Animation;

namespace Stage;

// Bringing a hand or foot to a point at a moment of a clip, for climbing and vaulting.
public sealed partial class Animator
{
    /// <summary>The moments are in lengths of the clip, counted from the state's start.</summary>
    private readonly record struct Grip(
        SceneNode Limb,
        Vector3 Point,
        double From,
        double At,
        MachineLayer Layer,
        int Entry
    );

    private Grip? grip;

    /// <summary>Whether the object is on its way to the point of <see cref="ReachFor"/>.</summary>
    public bool IsReaching =>
        grip is { } way
        && way.Limb != null
        && way.Layer.Entries == way.Entry
        && ReferenceEquals(way.Layer, Machine?.Layer(0));

    /// <summary>
    /// Moves the object so that a hand or foot is at a point when the first layer's state reaches a moment. During a fade
    /// that is the next state. It ends when another state starts, and replaces an earlier call. Nothing happens if the
    /// moment is over.
    /// </summary>
    /// <param name="at">The moment in lengths of the clip. In a loop it is the next such moment.</param>
    /// <param name="from">The moment at which the object begins to leave the way that it would take by itself.</param>
    public void ReachFor(IkGoal limb, Vector3 point, float at = 1f, float from = 0f)
    {
        grip = null;
        if (Machine?.Layer(0) is not { } layer || !float.IsFinite(point.SqrLength + at + from))
            return;
        string name = (uint)limb < (uint)IkBones.Length ? IkBones[(int)limb] : "";
        SceneNode? bone = GetBone(name);
        if (bone == null)
        {
            DebugLog.Hint($"The animator of {Name} has no bone \"{name}\" for its {limb}. IkBones lists the names.");
            return;
        }
        double played = layer.LatestPlayed.Now;
        AnimationClip? clip = layer.LatestClip;
        bool isLoop = clip != null && clip.IsLooping;
        double round = isLoop ? Math.Floor(played) : 0;
        if (isLoop && played > 0 && round + at <= played)
            round++;
        if (round + at < played)
            return;
        grip = new(bone, point, round + from, round + at, layer, layer.Entries);
    }

    public void StopReaching() => grip = null;

    /// <summary>
    /// Takes the share of this update off the distance by which the limb would miss the point, if the clip went on to
    /// that moment from here.
    /// </summary>
    private void AdvanceGrip(Rig rig)
    {
        if (grip is not { } way)
            return;
        AnimationClip? clip = way.Layer.LatestClip;
        if (!IsReaching || clip == null)
        {
            grip = null;
            return;
        }
        var (before, now) = way.Layer.LatestPlayed;
        if (now <= way.From || now <= before)
            return;
        const double Rounding = 1e-5;
        bool arrives = now > way.At - Rounding;
        double begin = Math.Max(before, way.From);
        float share = arrives ? 1f : (float)((now - begin) / (way.At - begin));
        ClipTime rest = way.Layer.LatestUntil(clip, way.At);
        using Pose pose = Pose.Rent(rig);
        pose.AddValues(clip, rest.Now, 1f);
        RootMotion motion = ApplyRootMotion ? RootMotion.Over(clip, rest) : RootMotion.None;
        Vector3 limb = motion.Move + motion.Turn * rig.PlaceOf(way.Limb, pose).MultiplyPoint3x4(Vector3.Zero);
        Node.Position += (way.Point - Node.TransformPoint(limb)) * share;
        if (arrives)
            grip = null;
    }
}
