/*
 * Turns a clip written as key poses, curves and events into sampled tracks and packs it. Build
 * reads the input, settles the length and the sample times, and samples one track per pose target.
 * It then fills in tracks from "Base", and only after that solves each "Reach" into limb
 * rotations, because the solver needs the final pose of the bones above the limb. "Base" and
 * "Like" lead to other clips through ReadOther, which recurses with a growing depth. The helper
 * tracks for reaching are dropped before the clip is finished.
 */
using Stage;
using Stage.Animation;
using Stage.Content;
using Float4 = System.Numerics.Vector4;

namespace Packer;

/// <summary>
/// Compiles a clip that is written as key poses. The poses are joined as Euler angles, so that a turn may exceed 180
/// degrees, and then sampled at the clip's frame rate. Curves keep their keys.
/// </summary>
internal static class ClipCompiler
{
    private const int MaxFrames = 100_000;
    /// <summary>
    /// Ends the recursion when clips refer to each other in a circle. References are followed from
    /// depths 0 to 15, and one met at depth 16 is refused.
    /// </summary>
    private const int MaxBaseDepth = 16;
    private const string Ending = ".asset.json";

    public static IEnumerable<PackedAsset> Compile(AssetCompiler compiler, SourceFile source, ContentRecord fields) =>
        [Pack(source, Build(compiler, fields, 0))];

    /// <summary>
    /// The wrap mode and frame rate go into the asset's fields, the wrap mode as its number, while
    /// ClipFile writes the clip itself into the data.
    /// </summary>
    public static PackedAsset Pack(SourceFile source, AnimationClip clip) =>
        AssetCompiler.Pack(
            source,
            typeof(AnimationClip),
            Written.Record((nameof(clip.Wrap), (long)clip.Wrap), (nameof(clip.FrameRate), clip.FrameRate)),
            ClipFile.Write(clip)
        );

    private static AnimationClip Build(AssetCompiler compiler, ContentRecord fields, int depth)
    {
        ObjectSource.AllowOnly(
            fields,
            "A clip",
            "class",
            "Skeleton",
            "Length",
            "Wrap",
            "FrameRate",
            "Ease",
            "Base",
            "Poses",
            "Lag",
            "Curves",
            "Events"
        );
        AnimationClip clip = new()
        {
            Wrap = fields.Read("Wrap", AnimationWrap.Default),
            FrameRate = fields.Read("FrameRate", 30f),
        };
        Skeleton? skeleton = Skeleton.Of(compiler, fields);
        List<KeyPose> poses = ReadPoses(compiler, fields, skeleton, depth);
        List<ClipTrack> tracks = fields.Find("Curves") is { } curves ? ReadCurves(curves) : [];
        if (fields.Find("Events") is { } events)
            clip.Events = Array.ConvertAll(ObjectSource.List(events, "\"Events\""), ReadEvent);
        // The latest moment that anything needs: a pose, an event or the last key of a curve. The
        // appended 0 keeps Max from throwing when the clip has none of these.
        float end = poses
            .Select(pose => pose.Time)
            .Concat(clip.Events.Select(item => item.Time))
            .Concat(tracks.Select(track => track.Times[^1]))
            .Append(0f)
            .Max();
        clip.Length = fields.Read("Length", end);
        // Without a written "Length" the clip ends exactly at its last key, so this can only fail
        // when the field exists, and its line can be read.
        if (clip.Length < end)
            throw new ContentException($"The clip has a key at {end}, after its end.", fields.Find("Length")!.Line);
        // The condition is written as a negated whole so that NaN fails it too. At 30 frames per
        // second the limit allows about 3333 seconds.
        if (!(clip.FrameRate > 0f && clip.Length * clip.FrameRate <= MaxFrames))
            throw new ContentException($"A clip has a positive frame rate and at most {MaxFrames} frames.", 1);

        float[] times = SampleTimes(clip, poses);
        Dictionary<string, float> lags = ReadLags(fields, skeleton);
        // Each target is sampled on its own, even if only some of the poses mention it.
        foreach (TrackTarget target in poses.SelectMany(pose => pose.Values.Keys).Distinct())
        {
            Func<float, Float4> valueAt = Joined(target, poses, clip, skeleton);
            // A bone without a lag gets 0. With a lag of 0.1 the value keyed at 0.5 appears at
            // 0.6, and all pose targets of the same path are delayed alike.
            float lag = lags.GetValueOrDefault(target.Path);
            tracks.Add(Sample(target, times, time => valueAt(time - lag)));
        }
        // A copy from before the base is added. It lets the solver tell this clip's own goals and
        // turns from inherited ones, and it can be enumerated while AddReach changes the other
        // list.
        List<ClipTrack> own = [.. tracks];
        // The base only fills gaps, so it comes after the clip's own tracks, and before reaching
        // so that the solver sees inherited poses of the bones above.
        if (fields.Find("Base") is { } name)
            AddBase(tracks, ReadOther(compiler, name, depth, other => Build(compiler, other, depth + 1)), times);
        foreach (
            TrackTarget goal in own.Select(track => track.Target).Where(target => target.Property == KeyPose.Reach)
        )
        {
            // A goal can only come from a pose, since the property of a curve contains a dot, so a
            // pose with this goal is always found.
            int line = poses.Find(pose => pose.Values.ContainsKey(goal))!.Values[goal].Line;
            Bone bone =
                skeleton?.Find(goal.Path, line) ?? throw new ContentException("\"Reach\" needs a \"Skeleton\".", line);
            // The solved rotations replace tracks at once, so a later goal is solved with the
            // results of the earlier ones.
            AddReach(tracks, own, goal, new LimbSolver(bone, line), times);
        }
        // Only "Reach" and "Bend" are position tracks with a property. They have served the solver
        // by now and are no real positions to play.
        tracks.RemoveAll(track => track.Target is { Kind: TrackKind.Position, Property: not "" });
        if (tracks.Find(track => !track.IsValid) is { } bad)
            throw new ContentException($"The keys of \"{bad.Target.Path}\" are not finite.", 1);
        // Neighbouring tracks with equal times are searched only once when they play.
        clip.SetTracks(tracks.OrderBy(track => track.Times.Length));
        return clip;
    }

    private static List<KeyPose> ReadPoses(AssetCompiler compiler, ContentRecord fields, Skeleton? skeleton, int depth)
    {
        return fields.Find("Poses") is { } list
            ? KeyPose.ReadAll(list, fields.Read("Ease", PoseEase.Smooth), skeleton, FirstPoseOf)
            : [];

        // The other clip's poses are read with this clip's skeleton, and the depth grows as for
        // "Base", so a circle of "Like" references ends as well.
        KeyPose FirstPoseOf(ContentValue name) =>
            ReadOther(compiler, name, depth, other => ReadPoses(compiler, other, skeleton, depth + 1)).FirstOrDefault()
            ?? throw new ContentException($"The clip \"{name.Data}\" has no pose.", name.Line);
    }

    private static Dictionary<string, float> ReadLags(ContentRecord fields, Skeleton? skeleton)
    {
        Dictionary<string, float> lags = [];
        // Names are resolved to the bone's own name, just as KeyPose does for its paths, so that
        // the lookup by path finds them. Without a skeleton they are used as written.
        if (fields.Find("Lag") is { } written)
            foreach (var (bone, seconds) in ObjectSource.Record(written, "\"Lag\""))
                lags[skeleton?.Find(bone, seconds.Line).Name ?? bone] = AssetCompiler.Read<float>(seconds);
        return lags;
    }

    /// <summary>Replaces the rotations of a limb with those that bring its end to the goal.</summary>
    /// <param name="own">The tracks that the clip's poses give, without those of its base.</param>
    private static void AddReach(
        List<ClipTrack> tracks,
        List<ClipTrack> own,
        TrackTarget goal,
        LimbSolver limb,
        float[] times
    )
    {
        // All times are solved here, before the old limb tracks are removed, because the solver
        // still reads from that list. The times are distinct, so they can be keys, and Sample
        // later asks for exactly the same floats.
        Dictionary<float, Quaternion[]> solved = times.ToDictionary(time => time, Solve);
        tracks.RemoveAll(track => limb.Targets.Contains(track.Target));
        tracks.AddRange(limb.Targets.Select((target, i) => Sample(target, times, time => solved[time][i].ToFloat4())));

        Quaternion[] Solve(float time)
        {
            // The end's turn and the bend come only from this clip's own poses and may be missing.
            // The bones above are looked up among all tracks, including those of the base.
            return limb.Solve(
                Point(goal)!.Value,
                Value(own, new(goal.Path, TrackKind.Rotation)) is { } q ? new(q.X, q.Y, q.Z, q.W) : null,
                Point(goal with { Property = KeyPose.Bend }),
                target => Value(tracks, target)
            );

            Vector3? Point(TrackTarget target) => Value(own, target) is { } p ? new(p.X, p.Y, p.Z) : null;

            Float4? Value(List<ClipTrack> among, TrackTarget target) =>
                among.Find(track => track.Target == target)?.Sample(time);
        }
    }

    /// <summary>The frames, the poses, and the last moment before each step.</summary>
    private static float[] SampleTimes(AnimationClip clip, List<KeyPose> poses)
    {
        float[] keyed = [0f, .. poses.Select(pose => pose.Time), clip.Length];
        // A clip of 1 second at 30 frames gives 31 times, from 0/30 to 30/30. The minimum keeps
        // rounding from going past the end.
        IEnumerable<float> frames = Enumerable
            .Range(0, (int)(clip.Length * clip.FrameRate) + 1)
            .Select(frame => MathF.Min(clip.Length, frame / clip.FrameRate));
        bool hasSteps = poses.Exists(pose => pose.Ease == PoseEase.Step);
        // Samples are joined linearly, so a step needs a sample at the closest float before the
        // key that still has the old value. Without it the change would be spread over the whole
        // preceding frame. One stepped pose adds these edges for every keyed time.
        IEnumerable<float> edges = keyed.Where(time => hasSteps && time > 0f).Select(MathF.BitDecrement);
        // Union drops equal times, such as a pose that falls on a frame, so the result rises
        // strictly. It is never empty, as 0 is always in it.
        return [.. keyed.Union(frames).Union(edges).Order()];
    }

    private static Func<float, Float4> Joined(
        TrackTarget target,
        List<KeyPose> poses,
        AnimationClip clip,
        Skeleton? skeleton
    )
    {
        // Poses that leave the target out are skipped, so its curve runs straight from one pose
        // that has it to the next.
        List<KeyPose> keyed = poses.FindAll(pose => pose.Values.ContainsKey(target));
        List<PoseCurve.Key> keys = keyed.ConvertAll(pose => new PoseCurve.Key(
            pose.Time,
            pose.Values[target].Value,
            pose.Ease
        ));
        // Root motion is a displacement from the start of the clip, so it begins at zero if its
        // first key comes later.
        if (target.IsRootMotion && keys[0].Time > 0f)
            keys.Insert(0, new(0f, Vector3.Zero, poses[0].Ease));
        // Root motion must not swing back to where it started.
        bool repeats =
            clip.Wrap == AnimationWrap.Loop
            && clip.Length > 0f
            && (!target.IsRootMotion || keys[^1].Time == clip.Length);
        // With a period the curve joins its last key to its first across the loop; null leaves it
        // open at both ends.
        PoseCurve curve = new(keys, repeats ? clip.Length : null);
        // Root motion, "Reach" and "Bend" have no rest value, so their written values count from
        // zero.
        Bone? rest =
            target.Path == "" || target.Property != ""
                ? null
                : skeleton?.Find(target.Path, keyed[0].Values[target].Line);
        // The angles become a quaternion only after they are interpolated, and the turn is applied
        // on top of the rest rotation. Below, a scale multiplies the rest scale and a position is
        // added to the rest position.
        if (target.IsRotation)
            return time => ((rest?.Rotation ?? Quaternion.Identity) * Quaternion.Euler(curve.At(time))).ToFloat4();
        if (target.Kind == TrackKind.Scale)
            return time => Vector3.Scale(rest?.Scale ?? Vector3.One, curve.At(time)).ToFloat4();
        return time => ((rest?.Position ?? Vector3.Zero) + curve.At(time)).ToFloat4();
    }

    /// <summary>
    /// A track whose samples are all exactly equal shrinks to a single key at 0. The times must not
    /// be empty.
    /// </summary>
    private static ClipTrack Sample(TrackTarget target, float[] times, Func<float, Float4> valueAt)
    {
        Float4[] values = [.. times.Select(valueAt)];
        return Array.TrueForAll(values, value => value == values[0])
            ? new(target, Interpolation.Step, [0f], [values[0]])
            : new(target, Interpolation.Linear, times, values);
    }

    /// <summary>
    /// A target that the clip animates itself hides the base's track completely. Other tracks are
    /// resampled at this clip's times, each converted through the base's own length and wrap mode.
    /// The base's events are not taken over.
    /// </summary>
    private static void AddBase(List<ClipTrack> tracks, AnimationClip below, float[] times)
    {
        foreach (ClipTrack track in below.Tracks)
            if (!tracks.Exists(own => own.Target == track.Target))
                tracks.Add(
                    Sample(
                        track.Target,
                        times,
                        time => track.Sample(new ClipTime(time, time, below.Length, below.Wrap).Now)
                    )
                );
    }

    /// <summary>Reads the clip that "Base" or "Like" names, and reports its faults in its own file.</summary>
    private static T ReadOther<T>(AssetCompiler compiler, ContentValue name, int depth, Func<ContentRecord, T> read)
    {
        string path = ObjectSource.Text(name) + Ending;
        if (!compiler.Exists(path))
            throw new ContentException($"There is no written clip \"{name.Data}\".", name.Line);
        if (depth == MaxBaseDepth)
            throw new ContentException("The clip is its own \"Base\" or \"Like\".", name.Line);
        try
        {
            return read(ObjectSource.Record(compiler.ReadJson(path), "A clip"));
        }
        catch (ContentException error)
        {
            // The line belongs to the other clip's source, so the error must carry that path
            // instead of the referring clip's.
            throw new FileError(new SourceError(path, error.Line, error.Message));
        }
    }

    /// <summary>
    /// Empty curves are refused because Build takes the last key time of each track.
    /// </summary>
    private static List<ClipTrack> ReadCurves(ContentValue curves) =>
        ObjectSource
            .Record(curves, "\"Curves\"")
            .ConvertAll(field =>
                ClipTrack.FromCurve(
                    ReadTarget(field.Name, field.Value.Line),
                    AssetCompiler.Read<AnimationCurve>(field.Value) is { Length: > 0 } curve
                        ? curve
                        : throw new ContentException("A curve needs \"Keys\".", field.Value.Line)
                )
            );

    private static TrackTarget ReadTarget(string name, int line)
    {
        // "a:C.m.x" gives the path "a", the class "C" and the member "m.x". Without a colon the
        // index is -1, so the whole name is the property and the path is empty.
        int colon = name.LastIndexOf(':');
        string property = name[(colon + 1)..];
        if (property.Split('.', 2) is not [var className, var member] || ContentTypes.Find(className) is not { } type)
            throw new ContentException($"\"{name}\" is not of the form \"path:Component.Member\".", line);
        // The names of blend shapes are known only when the clip meets a mesh.
        if (type != typeof(SkinnedRenderer) && AnimatedProperty.Of(type, member) is null)
            throw new ContentException($"{className} has no number \"{member}\".", line);
        return new(name[..Math.Max(0, colon)], TrackKind.Property, property);
    }

    private static AnimationEvent ReadEvent(ContentValue value)
    {
        if (value.Data is not ContentValue[] { Length: 2 or 3 } parts)
            throw new ContentException("An event is [time, method] or [time, method, argument].", value.Line);
        // A string argument stays a string and anything else must read as a number, so 3 arrives
        // as the double 3.0. With two parts the argument is null.
        object? argument = parts is [_, _, var third]
            ? third.Data as string ?? (object)AssetCompiler.Read<double>(third)
            : null;
        return new(AssetCompiler.Read<float>(parts[0]), ObjectSource.Text(parts[1]), argument);
    }
}
