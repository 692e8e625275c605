using NVorbis;

namespace Stage.Audio;

/// <summary>
/// Decodes Ogg Vorbis while it plays. It loops by opening the data again and stops at the known length, because the
/// decoder returns wrong samples after some seeks and reads past the end of some files.
/// </summary>
internal sealed class VorbisStream(Sound sound, MainThreadQueue mainThread) : SampleStream(sound.Channels, sound.Rate)
{
    private VorbisReader? reader;
    private long samplesLeft;

    public override int Read(Span<float> samples)
    {
        int written = 0;
        try
        {
            while (written < samples.Length && !HasEnded)
                written += Decode(samples[written..]);
        }
        catch (Exception error) // the decoder throws many different types for damaged data
        {
            HasEnded = true;
            mainThread.Post(() => DebugLog.Error($"The sound {sound.Name} is damaged: {error.Message}"));
        }
        return written;
    }

    private int Decode(Span<float> samples)
    {
        if (reader is null)
        {
            reader = sound.OpenVorbis();
            samplesLeft = (long)sound.Frames * Channels;
        }
        int count = reader.ReadSamples(samples[..(int)Math.Min(samples.Length, samplesLeft)]);
        if (count == 0)
            throw new InvalidDataException("It ends too early.");
        samplesLeft -= count;
        if (samplesLeft == 0)
        {
            Dispose();
            HasEnded = !Loop;
        }
        return count;
    }

    public override void Dispose()
    {
        reader?.Dispose();
        reader = null;
    }
}
