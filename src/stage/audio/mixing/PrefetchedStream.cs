namespace Stage.Audio;

/// <summary>Reads a slow stream ahead on a thread of its own, and disposes it there.</summary>
internal sealed class PrefetchedStream : SampleQueue
{
    private readonly SampleStream source;

    public PrefetchedStream(SampleStream source, int waitMilliseconds = 0)
        : base(source.Channels, source.Rate, waitMilliseconds)
    {
        this.source = source;
        new Thread(Prefetch) { IsBackground = true, Name = "Audio decoder" }.Start();
    }

    public override bool Loop
    {
        get => source.Loop;
        set => source.Loop = value;
    }

    private void Prefetch()
    {
        var chunk = new float[ChunkFrames * Channels];
        bool isWanted = true;
        while (isWanted && !source.HasEnded)
            isWanted = Write(chunk.AsSpan(0, source.Read(chunk)));
        Complete();
        source.Dispose();
    }
}
