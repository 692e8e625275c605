namespace Stage.Audio;

/// <summary>A ring buffer that one thread writes and the mixer reads.</summary>
/// <param name="waitMilliseconds">
/// How long a read waits for the writer before the stream counts as ended. With 0 it never waits, and an empty buffer
/// is an underrun.
/// </param>
internal class SampleQueue(int channels, int rate, int waitMilliseconds = 0) : SampleStream(channels, rate)
{
    /// <summary>The number of frames that writers produce at a time.</summary>
    public const int ChunkFrames = 2048;

    private readonly object gate = new();

    // About half a second.
    private readonly float[] ring = new float[(rate / 2 + ChunkFrames) * channels];
    private int start;
    private int count;
    private bool isComplete;

    /// <summary>Whether a chunk can be written without waiting. False once the queue is complete.</summary>
    public bool HasRoom
    {
        get
        {
            lock (gate)
                return !isComplete && ring.Length - count >= ChunkFrames * Channels;
        }
    }

    /// <summary>
    /// Waits until there is room. Returns false if the queue is complete, so that nothing more is read.
    /// </summary>
    public bool Write(ReadOnlySpan<float> samples)
    {
        lock (gate)
        {
            while (!isComplete && ring.Length - count < samples.Length)
                Monitor.Wait(gate);
            if (isComplete)
                return false;
            int end = (start + count) % ring.Length;
            int first = Math.Min(samples.Length, ring.Length - end);
            samples[..first].CopyTo(ring.AsSpan(end));
            samples[first..].CopyTo(ring);
            count += samples.Length;
            Monitor.PulseAll(gate);
            return true;
        }
    }

    /// <summary>Ends the stream after the samples that are already queued.</summary>
    public void Complete()
    {
        lock (gate)
        {
            isComplete = true;
            Monitor.PulseAll(gate);
        }
    }

    public override int Read(Span<float> samples)
    {
        lock (gate)
        {
            int written = 0;
            while (written < samples.Length && WaitForSamples())
            {
                int taken = Math.Min(samples.Length - written, Math.Min(count, ring.Length - start));
                ring.AsSpan(start, taken).CopyTo(samples[written..]);
                start = (start + taken) % ring.Length;
                count -= taken;
                written += taken;
                Monitor.PulseAll(gate);
            }
            HasEnded = isComplete && count == 0;
            return written;
        }
    }

    private bool WaitForSamples()
    {
        while (count == 0 && !isComplete && waitMilliseconds > 0)
            if (!Monitor.Wait(gate, waitMilliseconds))
                isComplete = true;
        return count > 0;
    }

    public override void Dispose() => Complete();
}
