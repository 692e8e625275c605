using System.Runtime.InteropServices;
using Float4 = System.Numerics.Vector4;

namespace Stage.Animation;

/// <summary>
/// The values below one object that clips animate, numbered as channels. A clip's paths are resolved once, when it is
/// first played; poses are then blended in flat arrays, and each value is written to the scene once an update.
/// </summary>
internal sealed class Rig
{
    /// <summary>
    /// Root motion is blended and masked like any other value, in two channels that are never written.
    /// </summary>
    public const int RootPosition = 0;
    public const int RootRotation = 1;
    public const int FirstBound = 2;

    /// <summary>Clips come and go in a long session, so the cache of bindings is emptied at this size.</summary>
    private const int MaxBindings = 256;

    private readonly SceneNode root;
    private readonly List<Channel> channels = [];
    private readonly Dictionary<(StageObject Target, TrackKind Kind, string Property), int> indices = [];
    private readonly Dictionary<int, int[]> bindings = [];
    private readonly Dictionary<BodyMask, bool[]> masks = [];
    private readonly List<AnimationEvent> events = [];
    private readonly Dictionary<(StageObject, TrackKind, string), Float4> earlierRests = [];

    /// <param name="previous">A rig that this one replaces. Its rest values are kept, since the scene is mid-
    /// pose.</param>
    public Rig(SceneNode root, Rig? previous = null)
    {
        this.root = root;
        channels.Add(new() { Node = root, Kind = TrackKind.RootPosition });
        channels.Add(
            new()
            {
                Node = root,
                Kind = TrackKind.RootRotation,
                Rest = Float4.UnitW,
            }
        );
        if (previous is null)
            return;
        earlierRests = new(previous.earlierRests.Where(rest => rest.Key.Item1 != null));
        foreach (var (key, index) in previous.indices)
            earlierRests[key] = previous.channels[index].Rest;
    }

    public SceneNode Root => root;
    public Span<Channel> Channels => CollectionsMarshal.AsSpan(channels);

    /// <summary>While set, poses collect only events and root motion.</summary>
    public bool IsCulled { get; set; }

    /// <summary>Returns the channel for each of the clip's tracks, or -1 where the target does not exist.</summary>
    public int[] Bind(AnimationClip clip)
    {
        if (bindings.TryGetValue(clip.TracksId, out int[]? known))
            return known;
        if (bindings.Count == MaxBindings)
            bindings.Clear();
        int[] bound = Array.ConvertAll(clip.Tracks, Bind);
        if (Array.IndexOf(bound, -1) is >= 0 and var missing)
        {
            TrackTarget target = clip.Tracks[missing].Target;
            string what =
                target.Kind == TrackKind.Property ? $"{target.Property} of \"{target.Path}\"" : $"\"{target.Path}\"";
            DebugLog.Hint($"The clip {clip.Name} moves {what}, which {root.Name} does not have.");
        }
        return bindings[clip.TracksId] = bound;
    }

    /// <summary>
    /// Has the clip's values written in every update, so that code which adds a rotation after the animation always
    /// starts from a fresh pose. The root's own transform is left to whoever moves the object.
    /// </summary>
    public void Hold(AnimationClip clip)
    {
        foreach (int index in Bind(clip))
            if (index >= 0 && !IsRootTransform(Channels[index]))
                Channels[index].IsHeld = true;
    }

    public void HoldRotation(SceneNode node)
    {
        int index = Bind(node, node, new("", TrackKind.Rotation), null);
        Channels[index].IsHeld = node != root;
    }

    /// <summary>Returns for each channel whether the mask includes it.</summary>
    public bool[] Resolve(BodyMask mask)
    {
        if (masks.TryGetValue(mask, out bool[]? included) && included.Length == channels.Count)
            return included;
        included = new bool[channels.Count];
        for (int i = 0; i < included.Length; i++)
            included[i] = mask.Includes(channels[i].Node, root);
        return masks[mask] = included;
    }

    /// <summary>
    /// Writes a pose, filling up missing weight with the rest values. A value that nothing animates any more returns to
    /// rest once and is then left alone.
    /// </summary>
    public void Write(Pose pose)
    {
        Span<Channel> all = Channels[..pose.Count];
        for (int i = FirstBound; i < all.Length; i++)
        {
            ref Channel channel = ref all[i];
            bool isAnimated = pose.WeightOf(i) > 0f;
            if (isAnimated || channel.IsHeld || (channel.WasAnimated && !IsRootTransform(channel)))
                channel.Write(pose.Resolve(i, channel));
            channel.WasAnimated = isAnimated;
        }
    }

    /// <summary>Returns where a pose puts a descendant of the root, in the root's space.</summary>
    public Matrix4x4 PlaceOf(SceneNode node, Pose pose)
    {
        if (node == root || node.Parent == null)
            return Matrix4x4.Identity;
        Vector3 position = ValueOf(node, TrackKind.Position) is { } move ? move.ToVector() : node.LocalPosition;
        Quaternion rotation = ValueOf(node, TrackKind.Rotation) is { } turn ? turn.ToRotation() : node.LocalRotation;
        Vector3 scale = ValueOf(node, TrackKind.Scale) is { } size ? size.ToVector() : node.LocalScale;
        return Matrix4x4.Trs(position, rotation, scale) * PlaceOf(node.Parent, pose);

        Float4? ValueOf(SceneNode of, TrackKind kind) =>
            indices.TryGetValue((of, kind, ""), out int index) ? pose.Resolve(index, channels[index]) : null;
    }

    /// <summary>Writes only the animated values of a pose, scaled up to full weight.</summary>
    public void WriteAnimated(Pose pose)
    {
        Span<Channel> all = Channels[..pose.Count];
        for (int i = FirstBound; i < all.Length; i++)
            if (pose.WeightOf(i) > 0f)
                all[i].Write(pose.Normalized(i, all[i]));
    }

    /// <summary>
    /// Queues the events in a stretch of a clip, in playing order. Each is queued at most once an update.
    /// </summary>
    public void QueueEvents(AnimationClip clip, ClipTime time)
    {
        int first = events.Count;
        foreach (AnimationEvent item in clip.SortedEvents)
        {
            double distance = time.DistanceTo(item.Time);
            if (distance < 0 || IsQueued(item))
                continue;
            int index = events.Count;
            while (index > first && time.DistanceTo(events[index - 1].Time) > distance)
                index--;
            events.Insert(index, item);
        }
    }

    /// <summary>Calls the queued events. This comes last in an update, because a handler may change anything.</summary>
    public void RaiseEvents(bool enabled = true)
    {
        for (int i = 0; enabled && i < events.Count && root != null; i++)
            root.SendMessage(events[i].Method, events[i].Argument);
        events.Clear();
    }

    private bool IsQueued(AnimationEvent item)
    {
        foreach (AnimationEvent queued in events)
            if (ReferenceEquals(queued, item))
                return true;
        return false;
    }

    private bool IsRootTransform(in Channel channel) => ReferenceEquals(channel.Target, root);

    private int Bind(ClipTrack track)
    {
        TrackTarget target = track.Target;
        SceneNode? node = root.FindBelow(target.Path);
        if (node == null)
            return -1;
        if (target.Kind != TrackKind.Property)
            return Bind(node, node, target, null);
        return AnimatedProperty.Find(node.Owner, target.Property) is var (owner, property)
            ? Bind(node, owner, target, property)
            : -1;
    }

    private int Bind(SceneNode node, StageObject owner, TrackTarget target, AnimatedProperty? property)
    {
        var key = (owner, target.Kind, target.Property);
        if (indices.TryGetValue(key, out int index))
            return index;
        Channel channel = new()
        {
            Node = node,
            Kind = target.Kind,
            Target = owner,
            Property = property,
        };
        channel.Rest = earlierRests.Remove(key, out Float4 rest) ? rest : channel.Read();
        channels.Add(channel);
        return indices[key] = channels.Count - 1;
    }
}
