using Stage;

namespace Packer;

/// <summary>Joins the values that one bone has in a clip's key poses.</summary>
internal sealed class PoseCurve
{
    private readonly AnimationCurve[] axes;

    public readonly record struct Key(float Time, Vector3 Value, PoseEase Ease);

    /// <param name="period">The length of a looping clip, whose last key then leads on to its first. Otherwise
    /// null.</param>
    public PoseCurve(List<Key> keys, float? period)
    {
        Key[] all = period is { } length ? Repeated(keys, length) : [.. keys];
        axes = [Join(all, value => value.X), Join(all, value => value.Y), Join(all, value => value.Z)];
    }

    public Vector3 At(float time) => new(axes[0].Evaluate(time), axes[1].Evaluate(time), axes[2].Evaluate(time));

    /// <summary>
    /// Adds the rounds before and after. With keys at both ends each round starts where the last one ended, so a wheel
    /// keyed from 0 to 360 degrees turns evenly.
    /// </summary>
    private static Key[] Repeated(List<Key> keys, float period)
    {
        bool hasBothEnds = keys[0].Time == 0f && keys[^1].Time == period;
        Vector3 gain = hasBothEnds ? keys[^1].Value - keys[0].Value : Vector3.Zero;
        return
        [
            .. from round in Enumerable.Range(-2, 5)
            from key in keys.SkipLast(hasBothEnds ? 1 : 0)
            select new Key(key.Time + round * period, key.Value + gain * round, key.Ease),
        ];
    }

    private static AnimationCurve Join(Key[] keys, Func<Vector3, float> axis)
    {
        var frames = new Keyframe[keys.Length];
        for (int i = 0; i < keys.Length; i++)
        {
            float before = i > 0 ? Slope(keys[i - 1], keys[i]) : 0f;
            float after = i + 1 < keys.Length ? Slope(keys[i], keys[i + 1]) : 0f;
            // The harmonic mean of the slopes, and zero at turning points, never overshoots a key.
            float smooth = before * after > 0f ? 2f * before * after / (before + after) : 0f;
            float arriving = i > 0 && keys[i - 1].Ease == PoseEase.Linear ? before : smooth;
            float leaving = keys[i].Ease switch
            {
                PoseEase.Linear => after,
                PoseEase.Step => float.PositiveInfinity,
                _ => smooth,
            };
            frames[i] = new(keys[i].Time, axis(keys[i].Value), arriving, leaving);
        }
        return new(frames);

        float Slope(Key from, Key to) => axis(to.Value - from.Value) / (to.Time - from.Time);
    }
}
