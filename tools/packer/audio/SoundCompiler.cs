using System.Buffers.Binary;
using System.Runtime.InteropServices;
using System.Security.Cryptography;
using System.Text;
using NVorbis;
using Stage;
using Stage.Audio;
using Stage.Content;
using Stage.Video;

namespace Packer;

/// <summary>Uncompressed audio, interleaved.</summary>
internal sealed record Samples(int Channels, int Rate, float[] Values)
{
    public int Frames => Values.Length / Channels;
}

/// <summary>
/// Compiles each sound file to an audio clip. <see cref="BankCompiler"/> later moves clips into banks.
/// </summary>
internal static class SoundCompiler
{
    /// <summary>Longer sounds are compressed, and streamed when they play.</summary>
    private const int LongestPcmSeconds = 3;
    private const string NotIntact = "This is not an intact Ogg Vorbis file.";

    public static IEnumerable<PackedAsset> Recipe(AssetCompiler compiler, SourceFile source)
    {
        ContentValue written = compiler.ReadJson(source.Path);
        ObjectSource.Record(written, "A sound");
        // The name selects the noise, so that two variants of a sound differ even with similar recipes.
        int seed = BitConverter.ToInt32(MD5.HashData(Encoding.UTF8.GetBytes(source.BareName)));
        return Clip(source, Encode(source, Synthesizer.Render(AssetCompiler.Read<SoundRecipe>(written), seed)));
    }

    public static IEnumerable<PackedAsset> Wav(AssetCompiler compiler, SourceFile source) =>
        Clip(source, Encode(source, WavFile.Read(compiler.ReadBytes(source.Path))));

    /// <summary>
    /// A long file is packed as it is. It is decoded here all the same, to find damage and its true length.
    /// </summary>
    public static IEnumerable<PackedAsset> Ogg(AssetCompiler compiler, SourceFile source)
    {
        byte[] bytes = compiler.ReadBytes(source.Path);
        CheckPages(bytes);
        Samples samples = DecodeVorbis(bytes);
        CheckFormat(samples);
        return Clip(source, IsLong(samples) ? SoundOf(source, samples, true, bytes) : Encode(source, samples));
    }

    /// <summary>Reads the sound back from a clip that this class compiled.</summary>
    public static Sound Unpack(PackedAsset clip)
    {
        BinaryReader from = new(new MemoryStream(clip.Bytes.Read()));
        ContentRecord.Read(from);
        return Sound.Read(clip.Path, from);
    }

    private static IEnumerable<PackedAsset> Clip(SourceFile source, Sound sound) =>
        [new(source.Name, typeof(AudioClip), source.Path, PackedAsset.Payload([], sound.Write), [])];

    private static bool IsLong(Samples samples) => samples.Frames > LongestPcmSeconds * samples.Rate;

    private static void CheckFormat(Samples samples)
    {
        if (!Sound.IsSupported(samples.Channels, samples.Rate, samples.Frames))
            throw new ContentException(Sound.FormatRule);
    }

    private static Sound SoundOf(SourceFile source, Samples samples, bool isVorbis, byte[] data) =>
        new(source.Name, samples.Channels, samples.Rate, samples.Frames, isVorbis, data);

    private static Sound Encode(SourceFile source, Samples samples)
    {
        CheckFormat(samples);
        byte[] data = IsLong(samples)
            ? EncodeVorbis(samples)
            : MemoryMarshal.AsBytes(Array.ConvertAll(samples.Values, Sound.ToPcm).AsSpan()).ToArray();
        return SoundOf(source, samples, IsLong(samples), data);
    }

    private static byte[] EncodeVorbis(Samples samples)
    {
        string input = $"-f f32le -ar {samples.Rate} -ac {samples.Channels} -i pipe:0";
        const string Output = "-c:a libvorbis -q:a 4 -fflags +bitexact -flags:a +bitexact -f ogg pipe:1";
        try
        {
            using Ffmpeg encoder = new($"{input} {Output}".Split(' '));
            using MemoryStream encoded = new();
            Task reading = encoder.Output.CopyToAsync(encoded);
            using (encoder.Input)
                encoder.Input.Write(MemoryMarshal.AsBytes(samples.Values.AsSpan()));
            reading.GetAwaiter().GetResult();
            string? problem = encoder.WaitForError();
            return problem is null && encoded.Length > 0 ? encoded.ToArray() : throw new IOException(problem);
        }
        catch (IOException error)
        {
            throw new ContentException(
                $"A sound of more than {LongestPcmSeconds} seconds is encoded by ffmpeg, which failed: {error.Message}"
            );
        }
    }

    /// <summary>
    /// The decoder takes the last whole page for the end, and never returns from some damaged files. So the pages are
    /// checked before: each begins where the one before it ends, and holds its own checksum.
    /// </summary>
    private static void CheckPages(ReadOnlySpan<byte> ogg)
    {
        const int Flags = 5;
        const int Checksum = 22;
        const int SegmentCount = 26;
        const byte LastPage = 4;
        for (bool isLast = false; !isLast && ogg.Length > 0; )
        {
            if (ogg.Length <= SegmentCount || !ogg.StartsWith("OggS"u8))
                throw new ContentException(NotIntact);
            int size = SegmentCount + 1 + ogg[SegmentCount];
            foreach (byte segment in ogg[(SegmentCount + 1)..Math.Min(size, ogg.Length)])
                size += segment;
            if (size > ogg.Length)
                throw new ContentException("The file of this sound ends too early.");
            uint expected = BinaryPrimitives.ReadUInt32LittleEndian(ogg[Checksum..]);
            byte[] page = ogg[..size].ToArray();
            page.AsSpan(Checksum, sizeof(uint)).Clear();
            if (ChecksumOf(page) != expected)
                throw new ContentException(NotIntact);
            isLast = (page[Flags] & LastPage) != 0;
            ogg = ogg[size..];
        }
    }

    private static uint ChecksumOf(byte[] page)
    {
        const uint Polynomial = 0x04C11DB7;
        uint sum = 0;
        foreach (byte value in page)
        {
            sum ^= (uint)value << 24;
            for (int bit = 0; bit < 8; bit++)
                sum = (sum << 1) ^ ((sum >> 31) * Polynomial);
        }
        return sum;
    }

    private static Samples DecodeVorbis(byte[] bytes)
    {
        try
        {
            using VorbisReader reader = new(new MemoryStream(bytes), true);
            List<float> values = [];
            var chunk = new float[4096 * reader.Channels];
            long total = reader.TotalSamples * reader.Channels;
            while (values.Count < total && reader.ReadSamples(chunk) is > 0 and var count)
                values.AddRange(chunk.AsSpan(0, (int)Math.Min(count, total - values.Count)));
            return new(reader.Channels, reader.SampleRate, [.. values]);
        }
        catch (Exception error) // the decoder throws many different types for damaged data
        {
            throw new ContentException($"{NotIntact} {error.Message}");
        }
    }
}
