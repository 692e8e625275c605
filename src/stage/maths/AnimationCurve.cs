namespace Stage;

/// <summary>How a curve is extrapolated beyond its first or last key.</summary>
public enum CurveWrap
{
    Clamp,
    Loop,
    PingPong,
}

/// <summary>
/// A point of a curve, with the slopes at which the curve reaches and leaves it. An infinite slope holds the value
/// until the next key.
/// </summary>
public struct Keyframe(float time, float value, float inTangent = 0f, float outTangent = 0f)
{
    public float Time = time;
    public float Value = value;
    public float InTangent = inTangent;
    public float OutTangent = outTangent;
}

/// <summary>A value over time: cubic Hermite pieces between keys, which stay sorted by time.</summary>
[Serializable]
public sealed class AnimationCurve
{
    private Keyframe[] keys = [];

    public AnimationCurve() { }

    public AnimationCurve(params Keyframe[] keys) => Keys = keys;

    public static AnimationCurve Linear(float fromTime, float fromValue, float toTime, float toValue)
    {
        float slope = toTime == fromTime ? 0f : (toValue - fromValue) / (toTime - fromTime);
        return new(new Keyframe(fromTime, fromValue, 0f, slope), new Keyframe(toTime, toValue, slope, 0f));
    }

    public static AnimationCurve EaseInOut(float fromTime, float fromValue, float toTime, float toValue) =>
        new(new(fromTime, fromValue), new(toTime, toValue));

    public static AnimationCurve Constant(float fromTime, float toTime, float value) =>
        new(new(fromTime, value), new(toTime, value));

    /// <summary>Returns a copy of the keys; assign it back to apply changes.</summary>
    public Keyframe[] Keys
    {
        get => (Keyframe[])keys.Clone();
        set => keys = [.. value.OrderBy(key => key.Time)];
    }

    public CurveWrap Before { get; set; }
    public CurveWrap After { get; set; }

    public int Length => keys.Length;
    public Keyframe this[int index] => keys[index];

    /// <summary>
    /// Adds a key with flat tangents and returns its index, or -1 if there is already a key at that time.
    /// </summary>
    public int AddKey(float time, float value) => AddKey(new Keyframe(time, value));

    public int AddKey(Keyframe key)
    {
        if (Array.Exists(keys, k => k.Time == key.Time))
            return -1;
        Keys = [.. keys, key];
        return Array.FindIndex(keys, k => k.Time == key.Time);
    }

    public void RemoveKey(int index) => keys = [.. keys[..index], .. keys[(index + 1)..]];

    public float Evaluate(float time)
    {
        if (keys.Length == 0)
            return 0f;
        ref Keyframe first = ref keys[0];
        ref Keyframe last = ref keys[^1];
        if (time < first.Time)
            time = Wrapped(time, Before);
        else if (time > last.Time)
            time = Wrapped(time, After);
        if (time <= first.Time)
            return first.Value;
        if (!(time < last.Time))
            return last.Value;

        int low = 0;
        int high = keys.Length - 1;
        while (high - low > 1)
        {
            int middle = (low + high) / 2;
            if (keys[middle].Time <= time)
                low = middle;
            else
                high = middle;
        }
        ref Keyframe a = ref keys[low];
        ref Keyframe b = ref keys[high];
        if (!float.IsFinite(a.OutTangent) || !float.IsFinite(b.InTangent))
            return a.Value;
        float span = b.Time - a.Time;
        float t = (time - a.Time) / span;
        float t2 = t * t;
        float t3 = t2 * t;
        return (2 * t3 - 3 * t2 + 1) * a.Value
            + (t3 - 2 * t2 + t) * span * a.OutTangent
            + (3 * t2 - 2 * t3) * b.Value
            + (t3 - t2) * span * b.InTangent;
    }

    private float Wrapped(float time, CurveWrap wrap)
    {
        float start = keys[0].Time;
        float span = keys[^1].Time - start;
        if (wrap == CurveWrap.Clamp || span <= 0f)
            return time;
        return start + (wrap == CurveWrap.Loop ? Maths.Repeat(time - start, span) : Maths.PingPong(time - start, span));
    }
}
