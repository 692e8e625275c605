/*
 * Checks, decodes and serialises a sound's packed bytes for the clips and banks that hold it.
 * Reading passes through the constructor, so a bad format is rejected before anything plays. Open
 * then picks the route: PCM is decoded into one cached array that its streams read, while Vorbis
 * gets a new decoding stream for each call. Decode bypasses that cache, which lets a clip alter
 * its samples without changing the sound.
 */
using System.Runtime.InteropServices;
using NVorbis;
using Stage.Content;
using Stage.Profiling;

namespace Stage.Audio;

/// <summary>
/// One packed sound, in a bank or a clip. Short sounds are stored as 16-bit PCM and decoded on first use; long ones are
/// stored as Ogg Vorbis and decoded while they play.
/// </summary>
internal sealed class Sound
{
    public const int LowestRate = 1000;
    public const int HighestRate = 192_000;

    private readonly byte[] data;
    /// <summary>
    /// Set only for PCM, by Preload, and then kept as long as the sound. Open takes null here to
    /// mean Vorbis.
    /// </summary>
    private float[]? decoded;

    /// <exception cref="InvalidDataException">The format is not supported, or does not match the data.</exception>
    public Sound(string name, int channels, int rate, int frames, bool isVorbis, byte[] data)
    {
        if (!IsSupported(channels, rate, frames))
            throw new InvalidDataException(FormatRule);
        // Two channels of 100 frames need 400 bytes. The cast to long keeps a huge frame count
        // from overflowing and matching by accident.
        if (!isVorbis && data.Length != (long)frames * channels * sizeof(short))
            throw new InvalidDataException("The length of a sound does not match its samples.");
        Name = name;
        Channels = channels;
        Rate = rate;
        Frames = frames;
        IsVorbis = isVorbis;
        this.data = data;
    }

    public string Name { get; }
    public int Channels { get; }
    public int Rate { get; }
    public int Frames { get; }
    public bool IsVorbis { get; }
    /// <summary>
    /// A PCM sample takes two bytes packed and four more once cached, so 400 bytes of data count as
    /// 1200 after Preload.
    /// </summary>
    public long MemoryBytes => data.Length + (decoded?.Length ?? 0L) * sizeof(float);

    public static string FormatRule =>
        $"A sound has one or two channels, {LowestRate} to {HighestRate} samples a second, and at least one sample.";

    public static bool IsSupported(int channels, int rate, int frames) =>
        channels is 1 or 2 && rate is >= LowestRate and <= HighestRate && frames > 0;

    /// <summary>
    /// Inverse of the division in Decode: 0.5 becomes 16384, and 1 would become 32768, so it is
    /// clamped to 32767.
    /// </summary>
    public static short ToPcm(float sample) =>
        (short)Math.Clamp(MathF.Round(sample * 32768f), short.MinValue, short.MaxValue);

    /// <summary>Decodes a PCM sound now rather than when it first plays.</summary>
    public void Preload()
    {
        if (!IsVorbis)
            decoded ??= Decode();
    }

    /// <summary>Returns all samples, interleaved, in a new array.</summary>
    public float[] Decode()
    {
        using var _ = SlowFrames.Measure("sound", Name);
        var samples = new float[(long)Frames * Channels];
        if (IsVorbis)
        {
            using VorbisStream stream = new(this, StageHost.Current.Queue);
            stream.Read(samples);
            return samples;
        }
        ReadOnlySpan<short> pcm = MemoryMarshal.Cast<byte, short>(data);
        for (int i = 0; i < samples.Length; i++)
            samples[i] = pcm[i] / 32768f;
        return samples;
    }

    public SampleStream Open(bool loop)
    {
        Preload();
        if (decoded is not null)
            return new MemorySampleStream(decoded, Channels, Rate) { Loop = loop };
        StageHost host = StageHost.Current;
        VorbisStream stream = new(this, host.Queue) { Loop = loop };
        // With a stepped clock the stream is returned without prefetching.
        return host.Clock.Step is null ? new PrefetchedStream(stream) : stream;
    }

    public VorbisReader OpenVorbis()
    {
        // Each reader has its own position over the shared, read-only bytes, so one sound can play
        // several times at once.
        VorbisReader reader = new(new MemoryStream(data, false), true);
        return reader.Channels == Channels ? reader : throw new InvalidDataException("Its channels do not match.");
    }

    public void Write(BinaryWriter to)
    {
        to.Write((byte)Channels);
        to.Write(Rate);
        to.Write(Frames);
        to.Write(IsVorbis);
        to.Write7BitEncodedInt(data.Length);
        to.Write(data);
    }

    /// <summary>
    /// Arguments are evaluated from left to right, so their order must match Write. The name is not
    /// part of that data; the caller supplies it.
    /// </summary>
    public static Sound Read(string name, BinaryReader from) =>
        new(
            name,
            from.ReadByte(),
            from.ReadInt32(),
            from.ReadInt32(),
            from.ReadBoolean(),
            from.ReadBytes(from.ReadCount())
        );
}
