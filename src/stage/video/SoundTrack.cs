using System.Runtime.InteropServices;
using Stage.Audio;

namespace Stage.Video;

/// <summary>
/// A video's sound, read from its decoder. It continues with silence for ever, because the pictures are timed by it
/// even when the sound is shorter or missing.
/// </summary>
internal sealed class SoundTrack(Stream input) : SampleStream(Mixer.Channels, Mixer.Rate)
{
    private const int FrameBytes = Mixer.Channels * sizeof(float);

    private long framesRead;
    private long length = long.MaxValue;

    /// <summary>
    /// The number of frames before the silence. It is the largest number until the end has been read.
    /// </summary>
    public long Length => Volatile.Read(ref length);

    public override int Read(Span<float> samples)
    {
        Span<byte> bytes = MemoryMarshal.AsBytes(samples);
        int count = length == long.MaxValue ? ReadFrames(bytes) : 0;
        framesRead += count;
        if (count * FrameBytes < bytes.Length)
            Volatile.Write(ref length, framesRead);
        bytes[(count * FrameBytes)..].Clear();
        return samples.Length;
    }

    private int ReadFrames(Span<byte> bytes)
    {
        try
        {
            return input.ReadAtLeast(bytes, bytes.Length, false) / FrameBytes;
        }
        catch (Exception error) when (error is IOException or InvalidOperationException or OperationCanceledException)
        {
            return 0; // the pipe was closed because playback stopped
        }
    }
}
