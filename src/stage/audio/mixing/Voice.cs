using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using System.Runtime.Intrinsics;

namespace Stage.Audio;

/// <summary>
/// One stream in the mixer. The main thread sets its controls at any time; they reach the mixing thread together, when
/// the mixer commits at the end of the frame.
/// </summary>
internal sealed class Voice(SampleStream stream, float fadeInSeconds)
{
    public const float HighestPitch = 8f;
    private const float LoudestGain = 16f;

    /// <summary>Linear interpolation needs this many frames from the previous block.</summary>
    public const int CarriedFrames = 2;

    private struct Controls
    {
        public float Left;
        public float Right;
        public float Pitch;
        public bool IsPaused;

        /// <summary>The change of the fade envelope per frame: positive fades in, negative fades out.</summary>
        public float FadeRate;
    }

    private readonly float[] carried = new float[CarriedFrames * stream.Channels];
    private Controls requested = new() { Pitch = 1f, FadeRate = RateOf(fadeInSeconds) };

    // The fields below belong to the mixing thread, under the mixer's lock.
    private Controls live;
    private float fade = fadeInSeconds > 0f ? 0f : 1f;
    private float left;
    private float right;
    private double fraction;
    private int carriedCount;
    private bool hasStarted;
    private long framesRead;
    private long framesMixed;
    private volatile bool hasEnded;

    public SampleStream Stream => stream;

    /// <summary>True once the stream has ended or a stop has faded out.</summary>
    public bool HasEnded => hasEnded;

    /// <summary>How far the stream has played, in its own frames. Underruns do not count.</summary>
    public long Position => Math.Max(0, Volatile.Read(ref framesRead) - CarriedFrames);

    /// <summary>How long the voice has played, not counting pauses.</summary>
    public double Seconds => (double)Volatile.Read(ref framesMixed) / Mixer.Rate;

    public float Pitch
    {
        set => requested.Pitch = Limit(value, HighestPitch);
    }

    public bool IsPaused
    {
        set => requested.IsPaused = value;
    }

    public void SetGains(float left, float right)
    {
        requested.Left = Limit(left, LoudestGain);
        requested.Right = Limit(right, LoudestGain);
    }

    /// <summary>Fades out and ends. Even a stop without a fade ramps down over one block, to avoid a click.</summary>
    public void Stop(float fadeSeconds = 0f) => requested.FadeRate = -RateOf(fadeSeconds);

    private static float RateOf(float seconds) => seconds > 0f ? 1f / (seconds * Mixer.Rate) : 1f;

    /// <summary>Clamps to the range from 0 to the maximum, and turns NaN into 0.</summary>
    private static float Limit(float value, float maximum) => value > 0f ? MathF.Min(value, maximum) : 0f;

    internal void Commit() => live = requested;

    /// <summary>Adds one block to the stereo output, ramping the gains from where the last block ended.</summary>
    internal void MixInto(Span<float> output, Span<float> scratch)
    {
        int frames = output.Length / Mixer.Channels;
        bool isStopping = live.FadeRate < 0f;
        bool isHeld = live.IsPaused || live.Pitch == 0f;
        bool isSilent = left == 0f && right == 0f;
        if (isStopping && (!hasStarted || (isHeld && isSilent)))
        {
            hasEnded = true;
            return;
        }
        if (isHeld && isSilent)
            return;
        if (!hasStarted)
        {
            // No ramp at the start, which would soften the sound's attack.
            hasStarted = true;
            left = live.Left * fade;
            right = live.Right * fade;
            carriedCount = Read(carried);
        }

        fade = Math.Clamp(fade + live.FadeRate * frames, 0f, 1f);
        float level = isHeld ? 0f : fade;
        float endLeft = live.Left * level;
        float endRight = live.Right * level;
        double step = (double)live.Pitch * stream.Rate / Mixer.Rate;
        double end = fraction + frames * step;
        ReadOnlySpan<float> input = Advance(scratch, (int)end);
        if (left + right + endLeft + endRight > 0f)
        {
            Vector128<float> gains = Vector128.Create(left, right, left, right);
            Vector128<float> slope = (Vector128.Create(endLeft, endRight, endLeft, endRight) - gains) / frames;
            Add(output, input, step, gains + slope * Vector128.Create(0f, 0f, 1f, 1f), slope * 2f);
        }
        fraction = end - (int)end;
        left = endLeft;
        right = endRight;
        Volatile.Write(ref framesMixed, framesMixed + frames);
        hasEnded = (isStopping && fade == 0f) || (stream.HasEnded && carriedCount == 0);
    }

    /// <summary>Returns the carried frames followed by this many new ones, and carries the last two over.</summary>
    private Span<float> Advance(Span<float> scratch, int frames)
    {
        Span<float> input = scratch[..(carried.Length + frames * stream.Channels)];
        carried.CopyTo(input);
        int read = Read(input[carried.Length..]);
        carriedCount = Math.Max(0, (read > 0 ? CarriedFrames + read : carriedCount) - frames);
        input[^carried.Length..].CopyTo(carried);
        return input;
    }

    /// <summary>Pads with silence and returns the number of frames that the stream delivered.</summary>
    private int Read(Span<float> samples)
    {
        int count = stream.Read(samples);
        samples[count..].Clear();
        Volatile.Write(ref framesRead, framesRead + count / stream.Channels);
        return count / stream.Channels;
    }

    /// <summary>The inner loop. One vector holds two stereo frames, and so do the gains and their slope.</summary>
    private void Add(
        Span<float> output,
        ReadOnlySpan<float> input,
        double step,
        Vector128<float> gains,
        Vector128<float> slope
    )
    {
        const double One = 1L << 32;
        Span<Vector128<float>> pairs = MemoryMarshal.Cast<float, Vector128<float>>(output);
        ReadOnlySpan<Vector128<float>> inputPairs = MemoryMarshal.Cast<float, Vector128<float>>(input);
        bool isStereo = stream.Channels == 2;
        bool isAligned = step == 1 && fraction == 0;

        // The position in the input is a fixed-point number with 32 fractional bits.
        long position = (long)(fraction * One);
        long increment = (long)(step * One);
        for (int i = 0; i < pairs.Length; i++, position += 2 * increment, gains += slope)
        {
            Vector128<float> pair;
            if (isAligned)
                pair = isStereo ? inputPairs[i] : Twice(input[2 * i], input[2 * i + 1]);
            else if (isStereo)
                pair = StereoAt(input, position, position + increment);
            else
                pair = Twice(MonoAt(input, position), MonoAt(input, position + increment));
            pairs[i] += pair * gains;
        }
        if (output.Length % 4 == 0)
            return;
        Vector128<float> last = isStereo
            ? StereoAt(input, position, position)
            : Vector128.Create(MonoAt(input, position));
        output[^2] += last[0] * gains[0];
        output[^1] += last[1] * gains[1];
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private static Vector128<float> Twice(float first, float second) => Vector128.Create(first, first, second, second);

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private static float FractionOf(long position) => (long)(uint)position * (1f / (1L << 32));

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private static float MonoAt(ReadOnlySpan<float> input, long position)
    {
        int index = (int)(position >> 32);
        return input[index] + (input[index + 1] - input[index]) * FractionOf(position);
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private static Vector128<float> StereoAt(ReadOnlySpan<float> input, long first, long second)
    {
        // Viewing a stereo frame as one double moves both channels with a single load.
        ReadOnlySpan<double> frames = MemoryMarshal.Cast<float, double>(input);
        int a = (int)(first >> 32);
        int b = (int)(second >> 32);
        Vector128<float> from = Vector128.Create(frames[a], frames[b]).AsSingle();
        Vector128<float> to = Vector128.Create(frames[a + 1], frames[b + 1]).AsSingle();
        return from + (to - from) * Twice(FractionOf(first), FractionOf(second));
    }
}
