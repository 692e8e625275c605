/*
 * Reads the "Poses" of a clip into a list of times with values per track target. Each pose is
 * built in layers: first the mirrored values of an earlier pose, then those of the first pose of a
 * "Like" clip, then its own fields. Each layer overwrites equal targets of the one before. Every
 * value keeps a source line, so that later faults can be reported where they were written.
 */
using Stage;
using Stage.Animation;
using Stage.Content;

namespace Packer;

/// <summary>How a value gets from a key pose to its next one.</summary>
internal enum PoseEase
{
    Smooth,
    Linear,
    Step,
}

/// <summary>
/// One of a clip's "Poses": a time, and values relative to the rest pose. Rotations are Euler angles.
/// </summary>
internal sealed record KeyPose(float Time, PoseEase Ease, Dictionary<TrackTarget, (Vector3 Value, int Line)> Values)
{
    /// <summary>Marks the goal of a limb's end. Like <see cref="Bend"/> it is solved into rotations.</summary>
    public const string Reach = "Reach";

    /// <summary>Marks the direction in which the joint of a reaching limb points.</summary>
    public const string Bend = "Bend";

    /// <summary>
    /// "Reach" and "Bend" are stored as positions with a property, which keeps them apart from a
    /// "Move" of the same bone.
    /// </summary>
    private static readonly (string Field, TrackKind Kind, string Property)[] BoneFields =
    [
        ("Move", TrackKind.Position, ""),
        ("Turn", TrackKind.Rotation, ""),
        ("Scale", TrackKind.Scale, ""),
        (Reach, TrackKind.Position, Reach),
        (Bend, TrackKind.Position, Bend),
    ];
    private static readonly (string Field, TrackKind Kind)[] RootFields =
    [
        ("RootMove", TrackKind.RootPosition),
        ("RootTurn", TrackKind.RootRotation),
    ];

    /// <param name="firstPoseOf">Returns the first pose of the clip that a pose's "Like" names.</param>
    public static List<KeyPose> ReadAll(
        ContentValue list,
        PoseEase ease,
        Skeleton? skeleton,
        Func<ContentValue, KeyPose> firstPoseOf
    )
    {
        List<KeyPose> poses = [];
        foreach (ContentValue value in ObjectSource.List(list, "\"Poses\""))
        {
            ContentRecord fields = ObjectSource.Record(value, "A pose");
            ObjectSource.AllowOnly(
                fields,
                "A pose",
                "Time",
                "Ease",
                "MirrorOf",
                "Like",
                Reach,
                Bend,
                "Move",
                "Turn",
                "Scale",
                "RootMove",
                "RootTurn"
            );
            KeyPose pose = new(fields.Read("Time", 0f), fields.Read("Ease", ease), []);
            // The negated comparison also refuses NaN. Times must rise strictly, so two poses
            // cannot share a moment, though the first may start after 0.
            if (!(pose.Time >= 0f) || (poses.Count > 0 && pose.Time <= poses[^1].Time))
                throw new ContentException("The times of the poses must rise from 0.", value.Line);
            // The time must equal that of an earlier pose exactly. The current pose is not in the
            // list yet, so it cannot mirror itself.
            if (fields.Find("MirrorOf") is { } mirror)
                pose.AddMirrored(
                    poses.Find(earlier => earlier.Time == AssetCompiler.Read<float>(mirror))
                        ?? throw new ContentException("\"MirrorOf\" is the time of an earlier pose.", mirror.Line)
                );
            // The line of the reference replaces the original one, which would point into the
            // other clip's source.
            if (fields.Find("Like") is { } other)
                foreach (var (target, (like, _)) in firstPoseOf(other).Values)
                    pose.Values[target] = (like, other.Line);
            pose.AddValues(fields, skeleton);
            poses.Add(pose);
        }
        return poses;
    }

    private void AddValues(ContentRecord fields, Skeleton? skeleton)
    {
        foreach (var (field, kind, property) in BoneFields)
            if (fields.Find(field) is { } bones)
                foreach (var (bone, value) in ObjectSource.Record(bones, $"\"{field}\""))
                {
                    // The empty name stays the empty path and is never looked up as a bone.
                    // Without a skeleton, names are taken as paths unchecked.
                    string path = bone == "" ? "" : skeleton?.Find(bone, value.Line).Name ?? bone;
                    Values[new(path, kind, property)] = (AssetCompiler.Read<Vector3>(value), value.Line);
                }
        foreach (var (field, kind) in RootFields)
            if (fields.Find(field) is { } value)
                Values[new("", kind)] = (AssetCompiler.Read<Vector3>(value), value.Line);
    }

    private void AddMirrored(KeyPose original)
    {
        foreach (var (target, (value, line)) in original.Values)
        {
            // Root motion is not carried over, so a mirrored pose has to write its own.
            if (target.IsRootMotion)
                continue;
            // The mirror plane is X = 0: a move of (1, 2, 3) becomes (-1, 2, 3) and a turn of (10,
            // 20, 30) becomes (10, -20, -30). Goals and bends count as positions and flip with
            // them.
            Vector3 mirrored = target.Kind switch
            {
                TrackKind.Position => value with { X = -value.X },
                TrackKind.Rotation => new(value.X, -value.Y, -value.Z),
                _ => value,
            };
            // The value also changes sides, going to the path that Skeleton.Opposite gives.
            Values[target with { Path = Skeleton.Opposite(target.Path) }] = (mirrored, line);
        }
    }
}
