/*
 * Measures a host frame that mixes 64 playing sources against the bare cost of adding 64 buffers.
 * Prepare fills one buffer of noise per voice and gives the same samples to a looping source, so
 * both benchmarks work on equal data.
 */
using BenchmarkDotNet.Attributes;
using Stage;
using Stage.Audio;

namespace Bench;

/// <summary>
/// A whole frame of 20 ms with 64 looping stereo voices, beside a plain loop that sums as many buffers.
/// </summary>
[MemoryDiagnoser]
public class MixVoices : HeadlessBench
{
    private const int Voices = 64;
    private const int FrameSamples = 960 * Mixer.Channels;

    private readonly float[] sum = new float[FrameSamples];
    private readonly List<float[]> buffers = [];
    private int position;

    /// <summary>Any pitch but 1 needs interpolation, which the plain loop does not do.</summary>
    [Params(1f, 1.07f)]
    public float Pitch { get; set; }

    protected override void Prepare()
    {
        Random random = new(1);
        for (int i = 0; i < Voices; i++)
        {
            // One second of noise, scaled so that all voices together stay within 0.5 either way.
            float[] samples =
            [
                .. Enumerable.Range(0, Mixer.Rate * Mixer.Channels).Select(_ => (random.NextSingle() - 0.5f) / Voices),
            ];
            buffers.Add(samples);
            AudioSource source = new SceneObject("voice").AddComponent<AudioSource>();
            // Spreads the voices over a grid of eight by eight: voice 9 stands at -3, 0, 1.
            source.Node.Position = new(i % 8 - 4, 0, i / 8);
            source.Distance = new(1f, 20f);
            source.Clip = AudioClip.Create("noise", Mixer.Rate, Mixer.Channels, Mixer.Rate);
            source.Clip.SetData(samples, 0);
            source.Pitch = Pitch;
            source.Loop = true;
            source.Play();
        }
    }

    [Benchmark]
    public void Mixed() => Host.Step();

    [Benchmark(Baseline = true)]
    public void PlainSum()
    {
        Span<float> output = sum;
        output.Clear();
        foreach (float[] buffer in buffers)
        {
            ReadOnlySpan<float> input = buffer.AsSpan(position, output.Length);
            for (int i = 0; i < output.Length; i++)
                output[i] += input[i];
        }
        // Wraps to the start like a loop. The slice above stays in range only while the buffer's
        // length is a multiple of FrameSamples.
        position = (position + FrameSamples) % buffers[0].Length;
    }
}
