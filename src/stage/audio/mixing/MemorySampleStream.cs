namespace Stage.Audio;

/// <summary>Plays decoded samples from an array, which it shares with all other streams of the same sound.</summary>
internal sealed class MemorySampleStream(float[] source, int channels, int rate) : SampleStream(channels, rate)
{
    private int position;

    public override int Read(Span<float> samples)
    {
        int written = 0;
        while (written < samples.Length && !HasEnded)
        {
            int count = Math.Min(samples.Length - written, source.Length - position);
            source.AsSpan(position, count).CopyTo(samples[written..]);
            written += count;
            position = (position + count) % source.Length;
            HasEnded = position == 0 && !Loop;
        }
        return written;
    }
}
