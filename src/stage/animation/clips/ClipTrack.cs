using System.Runtime.CompilerServices;
using Float4 = System.Numerics.Vector4;

namespace Stage.Animation;

internal enum Interpolation : byte
{
    Step,
    Linear,

    /// <summary>Hermite. Each key has three values: in tangent, value and out tangent.</summary>
    Cubic,
}

/// <summary>A place between two keys: the earlier key, and the fraction of the way to the next one.</summary>
internal readonly record struct KeyPosition(int Key, float Fraction);

/// <summary>
/// The keys of one animated value. Every value is four floats, so that vectors, quaternions and numbers share one SIMD
/// code path. Tracks are immutable.
/// </summary>
internal sealed record ClipTrack(TrackTarget Target, Interpolation Interpolation, float[] Times, Float4[] Values)
{
    private readonly bool isRotation = Target.IsRotation;

    /// <summary>An infinite tangent is valid: it holds the value until the next key.</summary>
    public bool IsValid
    {
        get
        {
            int stride = Interpolation == Interpolation.Cubic ? 3 : 1;
            if (!Enum.IsDefined(Interpolation) || !Enum.IsDefined(Target.Kind))
                return false;
            if (Times.Length == 0 || Values.Length != Times.Length * stride)
                return false;
            for (int key = 0; key < Times.Length; key++)
                if (
                    !float.IsFinite(Times[key])
                    || (key > 0 && Times[key] < Times[key - 1])
                    || !IsFinite(Values[key * stride + stride / 2])
                )
                    return false;
            return true;
        }
    }

    public static ClipTrack FromCurve(TrackTarget target, AnimationCurve curve)
    {
        Keyframe[] keys = curve.Keys;
        var numbers = keys.SelectMany(key => new[] { key.InTangent, key.Value, key.OutTangent });
        return new(
            target,
            Interpolation.Cubic,
            Array.ConvertAll(keys, key => key.Time),
            [.. numbers.Select(number => new Float4(number, 0, 0, 0))]
        );
    }

    public static bool IsFinite(Float4 value) => value - value == Float4.Zero;

    public Float4 Sample(float time) => Sample(Locate(time));

    public KeyPosition Locate(float time)
    {
        float[] times = Times;
        int low = 0;
        int high = times.Length - 1;
        if (time >= times[high])
            return new(high, 0f);
        if (!(time > times[0]))
            return default;
        while (high - low > 1)
        {
            int middle = (low + high) >> 1;
            if (times[middle] <= time)
                low = middle;
            else
                high = middle;
        }
        return new(low, (time - times[low]) / (times[high] - times[low]));
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public Float4 Sample(KeyPosition at)
    {
        if (Interpolation == Interpolation.Cubic)
            return SampleCubic(at);
        Float4 from = Values[at.Key];
        if (at.Fraction == 0f || Interpolation == Interpolation.Step)
            return from;
        Float4 to = Values[at.Key + 1];
        return isRotation ? Slerp(from, to, at.Fraction) : Float4.Lerp(from, to, at.Fraction);
    }

    private Float4 SampleCubic(KeyPosition at)
    {
        int index = at.Key * 3 + 1;
        Float4 from = Values[index];
        if (at.Fraction == 0f)
            return from;
        float t = at.Fraction;
        float rest = 1f - t;
        float span = Times[at.Key + 1] - Times[at.Key];
        Float4 value =
            Float4.Lerp(from, Values[index + 3], t * t * (3f - 2f * t))
            + (Values[index + 1] * rest - Values[index + 2] * t) * (t * rest * span);
        if (!IsFinite(value))
            return from;
        return isRotation ? Rotations.Normalize(value) : value;
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private static Float4 Slerp(Float4 from, Float4 to, float amount)
    {
        // For keys less than 11 degrees apart, the normalized straight line is within 0.004 degrees of the arc.
        if (Float4.Dot(from, to) > 0.995f)
            return Float4.Normalize(Float4.Lerp(from, to, amount));
        return Quaternion.SlerpUnclamped(from.ToRotation(), to.ToRotation(), amount).ToFloat4();
    }
}
