namespace Stage.Audio;

/// <summary>
/// Streams a clip from its callbacks. They may be script functions, so the main thread calls them ahead of the mixer.
/// </summary>
internal sealed class CallbackStream(AudioClip clip, AudioClip.ReadCallback read, AudioClip.PositionCallback? seek)
    : SampleQueue(clip.Channels, clip.Frequency)
{
    private float[] chunk = [];
    private int position;

    /// <summary>Fills the queue. A callback that throws is logged and ends the stream.</summary>
    public void Refill()
    {
        try
        {
            while (HasRoom)
                ReadChunk();
        }
        catch (Exception error)
        {
            DebugLog.Exception(error);
            Complete();
        }
    }

    private void ReadChunk()
    {
        if (position == 0)
            seek?.Invoke(0);
        int frames = Math.Min(ChunkFrames, clip.Samples - position);
        if (chunk.Length != frames * Channels)
            chunk = new float[frames * Channels];
        Array.Clear(chunk);
        read(chunk);
        Write(chunk);
        position = (position + frames) % clip.Samples;
        if (position == 0 && !Loop)
            Complete();
    }
}
