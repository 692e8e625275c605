using System.Runtime.CompilerServices;
using Float4 = System.Numerics.Vector4;

namespace Stage.Animation;

/// <summary>
/// A weighted sum of clips, with one value and one weight for each channel of a <see cref="Rig"/>. It works like
/// premultiplied alpha: mixing adds, a layer is composited over what is below, and the rest pose is the background.
/// Poses are pooled: rent one and dispose it.
/// </summary>
internal sealed class Pose : IDisposable
{
    [PerProcess]
    private static readonly Stack<Pose> Pool = [];

    private Float4[] sums = [];
    private float[] weights = [];

    public Rig Rig { get; private set; } = null!;

    /// <summary>The number of channels in use. It follows the rig, which grows as clips are bound.</summary>
    public int Count { get; private set; }

    public static Pose Rent(Rig rig)
    {
        Pose pose = Pool.TryPop(out Pose? free) ? free : new();
        pose.Rig = rig;
        pose.Count = 0;
        pose.Grow();
        return pose;
    }

    public void Dispose()
    {
        Rig = null!;
        Pool.Push(this);
    }

    public float WeightOf(int channel) => weights[channel];

    /// <summary>Adds a clip's values at the end of a stretch, with the stretch's root motion and events.</summary>
    public void AddClip(AnimationClip clip, ClipTime time, float weight)
    {
        if (!(weight > 0f))
            return;
        var (move, turn) = RootMotion.Over(clip, time);
        Add(Rig.RootPosition, move.ToFloat4(), weight, weight, false);
        Add(Rig.RootRotation, turn.ToFloat4(), weight, weight, true);
        Rig.QueueEvents(clip, time);
        if (!Rig.IsCulled)
            AddValues(clip, time.Now, weight);
    }

    /// <summary>Adds a clip's values at a time within it.</summary>
    public void AddValues(AnimationClip clip, float now, float weight)
    {
        int[] channels = Rig.Bind(clip);
        Grow();
        ClipTrack[] tracks = clip.Tracks;
        float[]? times = null;
        KeyPosition at = default;
        for (int i = 0; i < tracks.Length; i++)
        {
            ClipTrack track = tracks[i];
            if (channels[i] < 0)
                continue;
            if (track.Times != times)
                (times, at) = (track.Times, track.Locate(now));
            Add(channels[i], track.Sample(at), weight, weight, track.Target.Kind == TrackKind.Rotation);
        }
    }

    /// <summary>Applies on top of this pose how far a clip has moved from its first frame.</summary>
    public void AddDifference(AnimationClip clip, ClipTime time, float weight, BodyMask? mask)
    {
        Rig.QueueEvents(clip, time);
        if (Rig.IsCulled)
            return;
        int[] channels = Rig.Bind(clip);
        Grow();
        bool[]? included = mask == null ? null : Rig.Resolve(mask);
        for (int i = 0; i < channels.Length; i++)
        {
            int index = channels[i];
            if (index < 0 || included?[index] == false)
                continue;
            ref Channel channel = ref Rig.Channels[index];
            Float4 below = weights[index] > 0f ? Normalized(index, channel) : channel.Rest;
            Float4 first = clip.Tracks[i].Sample(0f);
            Float4 now = clip.Tracks[i].Sample(time.Now);
            weights[index] = 1f;
            sums[index] = channel.IsRotation
                ? Turned(below, first.ToRotation().Inverse * now.ToRotation(), weight)
                : below + (now - first) * weight;
        }

        static Float4 Turned(Float4 rotation, Quaternion by, float weight) =>
            (rotation.ToRotation() * Quaternion.Slerp(Quaternion.Identity, by, weight)).ToFloat4();
    }

    /// <summary>Mixes another pose in.</summary>
    public void Add(Pose other, float weight, BodyMask? mask = null) => Combine(other, weight, mask, false);

    /// <summary>Composites another pose over this one. Where it animates nothing, this pose shows through.</summary>
    public void Overlay(Pose other, float weight, BodyMask? mask = null) => Combine(other, weight, mask, true);

    /// <summary>The value of a channel, with missing weight made up by its rest value.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public Float4 Resolve(int index, in Channel channel)
    {
        float missing = 1f - weights[index];
        if (missing <= 0f)
            return Normalized(index, channel);
        Float4 sum = sums[index];
        return channel.IsRotation
            ? Rotations.Normalize(sum + channel.Rest * (Float4.Dot(sum, channel.Rest) < 0f ? -missing : missing))
            : sum + channel.Rest * missing;
    }

    /// <summary>The weighted mean of a channel that has some weight.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public Float4 Normalized(int index, in Channel channel) =>
        channel.IsRotation ? Rotations.Normalize(sums[index]) : sums[index] / weights[index];

    private void Combine(Pose other, float weight, BodyMask? mask, bool covers)
    {
        Grow();
        bool[]? included = mask == null ? null : Rig.Resolve(mask);
        Span<Channel> channels = Rig.Channels;
        for (int i = 0; i < other.Count; i++)
        {
            float present = other.weights[i];
            if (present == 0f || included?[i] == false)
                continue;
            float factor = present > 1f ? weight / present : weight;
            if (covers)
            {
                float kept = 1f - present * factor;
                sums[i] *= kept;
                weights[i] *= kept;
            }
            Add(i, other.sums[i], factor, present * factor, channels[i].IsRotation);
        }
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private void Add(int channel, Float4 value, float factor, float weight, bool isRotation)
    {
        ref Float4 sum = ref sums[channel];
        ref float total = ref weights[channel];
        // A quaternion and its negative are the same rotation; only the one nearer the sum blends the short way.
        if (isRotation && total > 0f && Float4.Dot(sum, value) < 0f)
            factor = -factor;
        sum += value * factor;
        total += weight;
    }

    private void Grow()
    {
        int needed = Rig.Channels.Length;
        if (needed == Count)
            return;
        if (needed > sums.Length)
        {
            Array.Resize(ref sums, needed * 2);
            Array.Resize(ref weights, needed * 2);
        }
        sums.AsSpan(Count..needed).Clear();
        weights.AsSpan(Count..needed).Clear();
        Count = needed;
    }
}
