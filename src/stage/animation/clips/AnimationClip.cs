using Stage.Animation;

namespace Stage;

/// <summary>Keyed transforms and numbers for an object and its descendants, with events at given times.</summary>
public sealed class AnimationClip : StageObject
{
    [PerProcess]
    private static int lastTracksId;

    private AnimationEvent[] events = [];

    /// <summary>The length in seconds. Adding a longer curve extends it.</summary>
    public float Length { get; internal set; }

    /// <summary>The frames a second that the clip was authored at. Playback does not depend on it.</summary>
    public float FrameRate { get; set; } = 30f;
    public AnimationWrap Wrap { get; set; }
    public bool IsLooping => Wrap is AnimationWrap.Loop or AnimationWrap.PingPong;
    public bool IsEmpty => Tracks.Length == 0 && !HasRootMotion && events.Length == 0;
    public bool HasRootMotion => RootPosition is not null || RootRotation is not null;

    /// <summary>Returns a copy of the events, sorted by time; assign it back to apply changes.</summary>
    public AnimationEvent[] Events
    {
        get => [.. events];
        set => events = [.. value.Where(item => float.IsFinite(item.Time)).OrderBy(item => item.Time)];
    }

    /// <summary>The tracks other than root motion. Neighbours with equal key times share one array.</summary>
    internal ClipTrack[] Tracks { get; private set; } = [];
    internal ClipTrack? RootPosition { get; private set; }
    internal ClipTrack? RootRotation { get; private set; }
    internal ReadOnlySpan<AnimationEvent> SortedEvents => events;
    internal IEnumerable<ClipTrack> AllTracks => Tracks.Append(RootPosition).Append(RootRotation).OfType<ClipTrack>();

    /// <summary>
    /// Identifies the current set of tracks, so that bindings are cached without keeping the clip alive.
    /// </summary>
    internal int TracksId { get; private set; }

    public void AddEvent(float time, string method, object? argument = null) =>
        Events = [.. events, new(time, method ?? throw new ArgumentNullException(nameof(method)), argument)];

    /// <summary>Animates one number, replacing an earlier curve for it. A null or empty curve removes it.</summary>
    /// <param name="path">The node below the animated object, or "" for that object.</param>
    /// <param name="type">A component class, or <see cref="SceneObject"/> for the property "Active".</param>
    /// <param name="property">A member such as "Intensity" or "LocalPosition.Y", or the name of a blend shape.</param>
    public void SetCurve(string path, Type type, string property, AnimationCurve? curve)
    {
        TrackTarget target = new(path ?? "", TrackKind.Property, $"{type.Name}.{property}");
        List<ClipTrack> tracks = [.. AllTracks.Where(track => track.Target != target)];
        if (curve is { Length: > 0 })
            tracks.Add(ClipTrack.FromCurve(target, curve));
        SetTracks(tracks);
        ExtendToLastKey();
    }

    public void ClearCurves()
    {
        SetTracks([]);
        Length = 0f;
    }

    /// <summary>Poses an object as the clip does at a time. It binds anew on every call and raises no events.</summary>
    public void SampleAnimation(SceneObject target, float time)
    {
        if (target == null || !float.IsFinite(time))
            return;
        using Pose pose = Pose.Rent(new Rig(target.Node));
        pose.AddClip(this, new(time, time, Length, Wrap), 1f);
        pose.Rig.WriteAnimated(pose);
    }

    internal void SetTracks(IEnumerable<ClipTrack> tracks)
    {
        List<ClipTrack> all = [];
        foreach (ClipTrack track in tracks)
        {
            if (!track.IsValid)
                throw new ArgumentException($"The keys for \"{track.Target.Path}\" are out of order or not finite.");
            bool sharesTimes = all.Count > 0 && all[^1].Times.AsSpan().SequenceEqual(track.Times);
            all.Add(sharesTimes ? track with { Times = all[^1].Times } : track);
        }
        RootPosition = all.Find(track => track.Target.Kind == TrackKind.RootPosition);
        RootRotation = all.Find(track => track.Target.Kind == TrackKind.RootRotation);
        Tracks = [.. all.Where(track => !track.Target.IsRootMotion)];
        TracksId = Interlocked.Increment(ref lastTracksId);
    }

    internal void ExtendToLastKey() => Length = AllTracks.Select(track => track.Times[^1]).Append(Length).Max();

    internal override AnimationClip Copy()
    {
        AnimationClip copy = new()
        {
            Name = Name,
            Length = Length,
            FrameRate = FrameRate,
            Wrap = Wrap,
            events = events,
        };
        copy.SetTracks(AllTracks);
        return copy;
    }

    internal override long MemoryBytes =>
        base.MemoryBytes + AllTracks.Sum(track => SizeOf(track.Times) + SizeOf(track.Values));

    [Assets.AssetLoader]
    private static AnimationClip Load(string name, byte[] bytes) => ClipFile.Read(bytes);
}
