using Stage;
using Stage.Audio;

namespace Tests;

/// <summary>
/// The samples that a stepped host mixes during some frames, and what a listener would notice in them.
/// </summary>
public sealed class Recording(float[] left, float[] right)
{
    public float[] Left => left;
    public float[] Right => right;
    public float Peak => Math.Max(PeakOf(left), PeakOf(right));

    /// <summary>The pitch of a pure tone in hertz, from its rising zero crossings.</summary>
    public double Frequency
    {
        get
        {
            int[] rises = [.. Enumerable.Range(1, left.Length - 1).Where(i => left[i - 1] < 0f && left[i] >= 0f)];
            return rises.Length < 2 ? 0 : (rises.Length - 1.0) * Mixer.Rate / (rises[^1] - rises[0]);
        }
    }

    /// <summary>
    /// The largest change from one sample to the next. A click makes this much larger than a low tone does.
    /// </summary>
    public float LargestJump => left.Zip(left.Skip(1), (a, b) => Math.Abs(a - b)).Max();

    public static float PeakOf(float[] samples) => samples.Max(Math.Abs);

    public static Recording Of(StageHost host, int frames, Action<int>? beforeFrame = null)
    {
        List<float> samples = [];
        void Keep(ReadOnlySpan<float> mixed) => samples.AddRange(mixed);
        host.Audio.Mixer.Mixed += Keep;
        for (int frame = 0; frame < frames; frame++)
        {
            beforeFrame?.Invoke(frame);
            host.Step();
        }
        host.Audio.Mixer.Mixed -= Keep;
        return new([.. samples.Where((_, i) => i % 2 == 0)], [.. samples.Where((_, i) => i % 2 == 1)]);
    }
}
