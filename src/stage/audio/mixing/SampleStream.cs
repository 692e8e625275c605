namespace Stage.Audio;

/// <summary>A source of interleaved mono or stereo samples. A frame is one sample for each channel.</summary>
internal abstract class SampleStream(int channels, int rate) : IDisposable
{
    public int Channels => channels;

    /// <summary>Frames per second.</summary>
    public int Rate => rate;

    /// <summary>Whether the stream starts again at its end. It may be changed while the stream plays.</summary>
    public virtual bool Loop { get; set; }

    /// <summary>True once no more samples will come. A short read without this is a buffer underrun.</summary>
    public bool HasEnded { get; protected set; }

    /// <summary>Fills the buffer as far as possible and returns the number of samples written. Never throws.</summary>
    public abstract int Read(Span<float> samples);

    /// <summary>May be called on the audio device's thread, so it must not block.</summary>
    public virtual void Dispose() { }
}
