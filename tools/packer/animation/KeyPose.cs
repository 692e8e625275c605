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
    private static readonly (string Field, TrackKind Kind)[] BoneFields =
    [
        ("Move", TrackKind.Position),
        ("Turn", TrackKind.Rotation),
        ("Scale", TrackKind.Scale),
    ];
    private static readonly (string Field, TrackKind Kind)[] RootFields =
    [
        ("RootMove", TrackKind.RootPosition),
        ("RootTurn", TrackKind.RootRotation),
    ];

    public static List<KeyPose> ReadAll(ContentValue list, PoseEase ease)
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
                "Move",
                "Turn",
                "Scale",
                "RootMove",
                "RootTurn"
            );
            KeyPose pose = new(fields.Read("Time", 0f), fields.Read("Ease", ease), []);
            if (!(pose.Time >= 0f) || (poses.Count > 0 && pose.Time <= poses[^1].Time))
                throw new ContentException("The times of the poses must rise from 0.", value.Line);
            if (fields.Find("MirrorOf") is { } mirror)
                pose.AddMirrored(
                    poses.Find(earlier => earlier.Time == AssetCompiler.Read<float>(mirror))
                        ?? throw new ContentException("\"MirrorOf\" is the time of an earlier pose.", mirror.Line)
                );
            pose.AddValues(fields);
            poses.Add(pose);
        }
        return poses;
    }

    private void AddValues(ContentRecord fields)
    {
        foreach (var (field, kind) in BoneFields)
            if (fields.Find(field) is { } bones)
                foreach (var (bone, value) in ObjectSource.Record(bones, $"\"{field}\""))
                    Values[new(bone, kind)] = (AssetCompiler.Read<Vector3>(value), value.Line);
        foreach (var (field, kind) in RootFields)
            if (fields.Find(field) is { } value)
                Values[new("", kind)] = (AssetCompiler.Read<Vector3>(value), value.Line);
    }

    private void AddMirrored(KeyPose original)
    {
        foreach (var (target, (value, line)) in original.Values)
        {
            if (target.IsRootMotion)
                continue;
            Vector3 mirrored = target.Kind switch
            {
                TrackKind.Position => value with { X = -value.X },
                TrackKind.Rotation => new(value.X, -value.Y, -value.Z),
                _ => value,
            };
            Values[target with { Path = Skeleton.Opposite(target.Path) }] = (mirrored, line);
        }
    }
}
