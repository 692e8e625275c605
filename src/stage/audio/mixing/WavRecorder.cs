namespace Stage.Audio;

/// <summary>Writes everything that a mixer outputs to a 16-bit WAV file, which is complete once disposed.</summary>
public sealed class WavRecorder : IDisposable
{
    private const int HeaderBytes = 44;
    private const int FrameBytes = Mixer.Channels * sizeof(short);

    /// <summary>The format counts bytes in 32 bits, which is enough for about six hours.</summary>
    private const long MostBytes = uint.MaxValue - HeaderBytes;

    private readonly Mixer mixer;
    private readonly BinaryWriter file;
    private long bytes;
    private IOException? failure;

    public WavRecorder(Mixer mixer, string path)
    {
        Directory.CreateDirectory(Path.GetDirectoryName(Path.GetFullPath(path))!);
        file = new(File.Create(path, 1 << 16));
        WriteHeader();
        this.mixer = mixer;
        mixer.Mixed += Write;
    }

    private void Write(ReadOnlySpan<float> samples)
    {
        if (failure is not null || bytes + samples.Length * sizeof(short) > MostBytes)
            return;
        try
        {
            foreach (float sample in samples)
                file.Write(Sound.ToPcm(sample));
            bytes += samples.Length * sizeof(short);
        }
        catch (IOException error)
        {
            failure = error; // it is thrown later, because this may be the audio device's thread
        }
    }

    private void WriteHeader()
    {
        const short IntegerFormat = 1;
        file.Write("RIFF"u8);
        file.Write((uint)(bytes + HeaderBytes - 8));
        file.Write("WAVEfmt "u8);
        file.Write(16);
        file.Write(IntegerFormat);
        file.Write((short)Mixer.Channels);
        file.Write(Mixer.Rate);
        file.Write(Mixer.Rate * FrameBytes);
        file.Write((short)FrameBytes);
        file.Write((short)16);
        file.Write("data"u8);
        file.Write((uint)bytes);
    }

    /// <exception cref="IOException">The recording could not be written.</exception>
    public void Dispose()
    {
        mixer.Mixed -= Write;
        using (file)
        {
            if (failure is not null)
                throw failure;
            if (!file.BaseStream.CanSeek)
                return;
            file.Seek(0, SeekOrigin.Begin);
            WriteHeader();
        }
    }
}
