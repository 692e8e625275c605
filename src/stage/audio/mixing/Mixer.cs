namespace Stage.Audio;

/// <summary>
/// Sums all voices into 48 kHz stereo. <see cref="Mix"/> runs on the audio device's thread or on the main thread, under
/// the same lock as <see cref="Commit"/>.
/// </summary>
public sealed class Mixer
{
    public const int Rate = 48_000;
    public const int Channels = 2;

    /// <summary>Gains are ramped over blocks of at most this many frames, which is 5 ms.</summary>
    private const int BlockFrames = 240;
    private const int MostInputFrames = BlockFrames * (int)Voice.HighestPitch * (Sound.HighestRate / Rate);

    private readonly Lock gate = new();
    private readonly List<Voice> added = [];
    private readonly List<Voice> voices = [];
    private readonly float[] scratch = new float[(MostInputFrames + Voice.CarriedFrames + 1) * Channels];
    private Action<ReadOnlySpan<float>>? mixed;

    /// <summary>
    /// Receives all output as interleaved samples, on the thread that mixes. Handlers must not throw.
    /// </summary>
    public event Action<ReadOnlySpan<float>>? Mixed
    {
        add
        {
            lock (gate)
                mixed += value;
        }
        remove
        {
            lock (gate)
                mixed -= value;
        }
    }

    public int VoiceCount
    {
        get
        {
            lock (gate)
                return voices.Count + added.Count;
        }
    }

    /// <summary>True while mixing would produce only silence that nobody receives.</summary>
    internal bool IsIdle => mixed is null && VoiceCount == 0;

    /// <summary>The voice starts with the next commit. The mixer disposes the stream when the voice ends.</summary>
    internal Voice Play(SampleStream stream, float fadeInSeconds = 0f)
    {
        Voice voice = new(stream, fadeInSeconds);
        added.Add(voice);
        return voice;
    }

    /// <summary>Applies this frame's new voices and control changes at once, so that layers stay in step.</summary>
    internal void Commit()
    {
        lock (gate)
        {
            voices.AddRange(added);
            added.Clear();
            foreach (Voice voice in voices)
                voice.Commit();
        }
    }

    internal void Mix(Span<float> output)
    {
        lock (gate)
        {
            output.Clear();
            // The blocks are of equal size, because a ramp over a very short last block would click.
            int frames = output.Length / Channels;
            int blocks = (frames + BlockFrames - 1) / BlockFrames;
            for (int i = 0; i < blocks && voices.Count > 0; i++)
                MixBlock(output[(frames * i / blocks * Channels)..(frames * (i + 1) / blocks * Channels)]);
            mixed?.Invoke(output);
        }
    }

    private void MixBlock(Span<float> block)
    {
        int kept = 0;
        for (int i = 0; i < voices.Count; i++)
        {
            Voice voice = voices[i];
            voice.MixInto(block, scratch);
            if (voice.HasEnded)
                voice.Stream.Dispose();
            else
                voices[kept++] = voice;
        }
        voices.RemoveRange(kept, voices.Count - kept);
        foreach (ref float sample in block)
            sample = float.IsNaN(sample) ? 0f : Math.Clamp(sample, -1f, 1f);
    }

    internal void Clear()
    {
        Commit();
        lock (gate)
        {
            foreach (Voice voice in voices)
                voice.Stream.Dispose();
            voices.Clear();
        }
    }
}
