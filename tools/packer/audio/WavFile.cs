using System.Buffers.Binary;
using Stage.Content;

namespace Packer;

/// <summary>Reads uncompressed WAV files: integers of 8 to 32 bits, and 32-bit floating point.</summary>
internal static class WavFile
{
    private const int IntegerFormat = 1;
    private const int FloatFormat = 3;
    private const int ExtensibleFormat = 0xFFFE;

    /// <summary>Programs that write a sound while it is recorded do not know its length, and give about the greatest one.</summary>
    private const uint UnknownLength = 0x7FFF0000;

    public static Samples Read(ReadOnlySpan<byte> file)
    {
        ReadOnlySpan<byte> format = Chunk(file, "fmt "u8);
        if (!file.StartsWith("RIFF"u8) || format.Length < 16)
            throw new ContentException("This is not a WAV file.");
        int encoding = BinaryPrimitives.ReadUInt16LittleEndian(format);
        if (encoding == ExtensibleFormat && format.Length >= 26)
            encoding = BinaryPrimitives.ReadUInt16LittleEndian(format[24..]);
        int channels = BinaryPrimitives.ReadUInt16LittleEndian(format[2..]);
        int rate = BinaryPrimitives.ReadInt32LittleEndian(format[4..]);
        int bits = BinaryPrimitives.ReadUInt16LittleEndian(format[14..]);
        if (channels == 0 || (encoding, bits) is not ((IntegerFormat, 8 or 16 or 24 or 32) or (FloatFormat, 32)))
            throw new ContentException("A WAV file must be uncompressed, with 8 to 32 bits a sample.");

        ReadOnlySpan<byte> data = Chunk(file, "data"u8);
        int size = bits / 8;
        var samples = new float[data.Length / (size * channels) * channels];
        for (int i = 0; i < samples.Length; i++)
            samples[i] = Decode(data.Slice(i * size, size), encoding);
        return new(channels, rate, samples);
    }

    /// <summary>Only the upper 16 bits of an integer are read, which is all that a packed sound keeps.</summary>
    private static float Decode(ReadOnlySpan<byte> sample, int encoding) =>
        encoding == FloatFormat ? BinaryPrimitives.ReadSingleLittleEndian(sample)
        : sample.Length == 1 ? (sample[0] - 128) / 128f
        : BinaryPrimitives.ReadInt16LittleEndian(sample[^2..]) / 32768f;

    /// <summary>Returns an empty span if there is no such chunk.</summary>
    private static ReadOnlySpan<byte> Chunk(ReadOnlySpan<byte> file, ReadOnlySpan<byte> name)
    {
        for (int at = 12; at + 8 <= file.Length; )
        {
            uint written = BinaryPrimitives.ReadUInt32LittleEndian(file[(at + 4)..]);
            int length = (int)Math.Min(written, file.Length - at - 8);
            if (file[at..].StartsWith(name))
                return written == length || written >= UnknownLength
                    ? file.Slice(at + 8, length)
                    : throw new ContentException("The file of this sound ends too early.");
            at += 8 + length + length % 2;
        }
        return [];
    }
}
