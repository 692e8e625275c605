using Stage.Assets;
using Stage.Audio;

namespace Stage;

public enum AudioLoadState
{
    Unloaded,
    Loading,
    Loaded,
    Failed,
}

/// <summary>
/// A sound that an <see cref="AudioSource"/> plays: a packed one, or one whose samples come from code.
/// </summary>
public sealed class AudioClip : StageObject
{
    /// <summary>The most samples that a clip may keep decoded in memory, which is 256 MB.</summary>
    private const int MostSamples = 1 << 26;

    /// <summary>Fills the array with the clip's next interleaved samples. It runs on the main thread.</summary>
    public delegate void ReadCallback(float[] data);

    /// <summary>Reports the position, in samples per channel, from which the next read continues.</summary>
    public delegate void PositionCallback(int position);

    private Sound? packed;
    private float[]? samples;
    private ReadCallback? streamReader;
    private PositionCallback? positionChanged;

    private AudioClip(string name, int lengthSamples, int channels, int frequency)
    {
        Name = name;
        Samples = lengthSamples;
        Channels = channels;
        Frequency = frequency;
    }

    /// <summary>The length in samples per channel.</summary>
    public int Samples { get; }
    public int Channels { get; }

    /// <summary>Samples per second.</summary>
    public int Frequency { get; }

    /// <summary>The length in seconds.</summary>
    public float Length => (float)Samples / Frequency;

    /// <summary>Whether the samples are decoded or generated while the clip plays.</summary>
    public bool IsStreamed => streamReader is not null || (samples is null && packed is { IsVorbis: true });
    public AudioLoadState LoadState =>
        samples is not null || IsStreamed ? AudioLoadState.Loaded : AudioLoadState.Unloaded;

    internal override long MemoryBytes => base.MemoryBytes + (packed?.MemoryBytes ?? 0) + SizeOf(samples);

    internal override AudioClip Copy() =>
        new(Name, Samples, Channels, Frequency)
        {
            packed = packed,
            samples = (float[]?)samples?.Clone(),
            streamReader = streamReader,
            positionChanged = positionChanged,
        };

    /// <summary>
    /// Creates a silent clip. If a reader is given, it fills the clip at once or, with <paramref name="stream"/>, piece
    /// by piece while the clip plays.
    /// </summary>
    public static AudioClip Create(
        string name,
        int lengthSamples,
        int channels,
        int frequency,
        bool stream = false,
        ReadCallback? reader = null,
        PositionCallback? positionChanged = null
    )
    {
        if (!Sound.IsSupported(channels, frequency, lengthSamples))
            throw new ArgumentException(Sound.FormatRule);
        if (stream && reader is not null)
            return new(name, lengthSamples, channels, frequency)
            {
                streamReader = reader,
                positionChanged = positionChanged,
            };
        CheckSize(lengthSamples, channels);
        var samples = new float[lengthSamples * channels];
        positionChanged?.Invoke(0);
        reader?.Invoke(samples);
        return new(name, lengthSamples, channels, frequency) { samples = samples };
    }

    /// <summary>
    /// Decodes the samples now rather than when the clip first plays. A streamed clip stays streamed.
    /// </summary>
    public bool LoadAudioData()
    {
        if (!IsStreamed)
            Decoded();
        return true;
    }

    /// <summary>
    /// Frees a packed clip's decoded samples. Returns false for a clip from code, which has no other copy.
    /// </summary>
    public bool UnloadAudioData()
    {
        if (packed is not null)
            samples = null;
        return packed is not null;
    }

    /// <summary>
    /// Fills the array with samples from the offset on, wrapping around at the end. Returns false for a clip that a
    /// callback streams.
    /// </summary>
    public bool GetData(float[] data, int offsetSamples)
    {
        if (streamReader is not null)
            return false;
        float[] all = Decoded();
        long start = IndexOf(offsetSamples);
        for (int i = 0; i < data.Length; i++)
            data[i] = all[(start + i) % all.Length];
        return true;
    }

    /// <summary>
    /// The counterpart of <see cref="GetData"/>. The change also affects sources that are playing the clip.
    /// </summary>
    public bool SetData(float[] data, int offsetSamples)
    {
        if (streamReader is not null)
            return false;
        float[] all = Decoded();
        long start = IndexOf(offsetSamples);
        for (int i = 0; i < data.Length; i++)
            all[(start + i) % all.Length] = data[i];
        return true;
    }

    private long IndexOf(int offset) =>
        offset >= 0 && offset < Samples
            ? (long)offset * Channels
            : throw new ArgumentException($"The offset {offset} is outside the clip's {Samples} samples.");

    private float[] Decoded()
    {
        CheckSize(Samples, Channels);
        return samples ??= packed!.Decode();
    }

    private static void CheckSize(int frames, int channels)
    {
        if ((long)frames * channels > MostSamples)
            throw new ArgumentException($"A clip in memory has at most {MostSamples} samples.");
    }

    internal SampleStream Open(bool loop)
    {
        if (streamReader is not null)
            return new CallbackStream(this, streamReader, positionChanged) { Loop = loop };
        return IsStreamed ? packed!.Open(loop) : new MemorySampleStream(Decoded(), Channels, Frequency) { Loop = loop };
    }

    [AssetLoader]
    private static AudioClip Load(string name, byte[] bytes)
    {
        try
        {
            Sound sound = Sound.Read(name, new BinaryReader(new MemoryStream(bytes)));
            return new(name, sound.Frames, sound.Channels, sound.Rate) { packed = sound };
        }
        catch (Exception error) when (error is EndOfStreamException or FormatException)
        {
            throw new InvalidDataException($"The sound {name} is damaged.", error);
        }
    }
}
