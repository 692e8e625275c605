using System.Buffers.Binary;
using System.Security.Cryptography;
using VQ.TCP;

namespace RandData;

/// <summary>
/// Scrambles packets in place; it hides patterns but is no encryption. Its tables are derived from a seed in the
/// configuration, which both ends must share. Words are little-endian.
/// </summary>
public static class MMRandData
{
    // The tables are one run of bytes: pairs of factors, then whole keys, then the CRC table.
    private const int PairCount = 2048;
    private const int PairSize = 8;
    private const int KeyCount = 1024;
    private const int KeySize = 20;
    private const int KeysStart = PairCount * PairSize;
    private const int CrcStart = KeysStart + KeyCount * KeySize;
    private const int TablesSize = CrcStart + 256 * sizeof(uint);

    private const uint GoldenRatio = 0x9E3779B9;

    private sealed record Derived(string Seed, byte[] Bytes);

    [PerProcess]
    private static Derived? latest;

    private static byte[] Tables
    {
        get
        {
            string seed = CipherSettings.Text("ScramblerSeed");
            return (latest is { } known && known.Seed == seed ? known : latest = new(seed, Derive(seed))).Bytes;
        }
    }

    /// <summary>The lookup2 hash, with all three state words starting at the golden ratio.</summary>
    public static uint HashFunction(byte[] data, int length)
    {
        (uint a, uint b, uint c) = (GoldenRatio, GoldenRatio, GoldenRatio);
        ReadOnlySpan<byte> rest = data.AsSpan(0, length);
        for (; rest.Length >= 12; rest = rest[12..])
            (a, b, c) = Mix(a + Word(rest, 0), b + Word(rest, 4), c + Word(rest, 8));
        Span<byte> last = stackalloc byte[12];
        rest.CopyTo(last);
        // The lowest byte of the third word is reserved for the length.
        return Mix(a + Word(last, 0), b + Word(last, 4), c + (Word(last, 8) << 8) + (uint)length).C;
    }

    public static uint Crc32(byte[] bytes, int length, int offset)
    {
        byte[] tables = Tables;
        uint crc = 0;
        foreach (byte next in bytes.AsSpan(offset, length))
            crc = Word(tables, CrcStart + (byte)(crc ^ next) * sizeof(uint)) ^ (crc >> 8);
        return crc;
    }

    public static lkey_t GenLKey(byte[] seed, int length)
    {
        uint c = HashFunction(seed, length);
        int half = length / 2;
        byte[] k = new byte[8];
        SetWord(k, 0, HashFunction(seed, half));
        SetWord(k, 4, Crc32(seed, half, half));
        ReadOnlySpan<byte> pair = Tables.AsSpan((int)(c % PairCount) * PairSize);
        return new(Word(pair, 0), Word(pair, 4), c, k);
    }

    public static lkey_t GetLKey(uint position)
    {
        ReadOnlySpan<byte> key = Tables.AsSpan(KeysStart + (int)(position % KeyCount) * KeySize, KeySize);
        return new(Word(key, 0), Word(key, 4), Word(key, 8), key[12..].ToArray());
    }

    public static void my_encode(lkey_t key, byte[] data, int length, int offset)
    {
        Span<byte> bytes = data.AsSpan(offset, length);
        SwapEnds(bytes);
        Xor(bytes, key.k);
        for (int at = 0; at + sizeof(uint) <= length; at += sizeof(uint))
            SetWord(bytes, at, Word(bytes, at) * key.a + key.c);
    }

    public static void my_decode(lkey_t key, byte[] data, int length, int offset)
    {
        Span<byte> bytes = data.AsSpan(offset, length);
        for (int at = 0; at + sizeof(uint) <= length; at += sizeof(uint))
            SetWord(bytes, at, (Word(bytes, at) - key.c) * key.b);
        Xor(bytes, key.k);
        SwapEnds(bytes);
    }

    private static void SwapEnds(Span<byte> bytes)
    {
        for (int i = 0; i < bytes.Length / 2; i += 2)
            (bytes[i], bytes[^(i + 1)]) = (bytes[^(i + 1)], bytes[i]);
    }

    private static void Xor(Span<byte> bytes, byte[] key)
    {
        for (int i = 0; i < bytes.Length; i++)
            bytes[i] ^= key[i % key.Length];
    }

    private static (uint A, uint B, uint C) Mix(uint a, uint b, uint c)
    {
        foreach (var (first, second, third) in (ReadOnlySpan<(int, int, int)>)[(13, 8, 13), (12, 16, 5), (3, 10, 15)])
        {
            a = (a - b - c) ^ (c >> first);
            b = (b - c - a) ^ (a << second);
            c = (c - a - b) ^ (b >> third);
        }
        return (a, b, c);
    }

    /// <summary>One round of PBKDF2 stretches the seed, because its output is the same on every runtime.</summary>
    private static byte[] Derive(string seed)
    {
        byte[] tables = Rfc2898DeriveBytes.Pbkdf2(
            seed,
            salt: Array.Empty<byte>(),
            1,
            HashAlgorithmName.SHA256,
            TablesSize
        );
        for (int at = 0; at < CrcStart; at += at < KeysStart ? PairSize : KeySize)
        {
            uint factor = Word(tables, at) | 1;
            SetWord(tables, at, factor);
            SetWord(tables, at + 4, Inverse(factor));
        }
        return tables;
    }

    /// <summary>
    /// Newton's iteration modulo 2³². An odd number is its own inverse in three bits; each step doubles them.
    /// </summary>
    private static uint Inverse(uint odd)
    {
        uint inverse = odd;
        while (odd * inverse != 1)
            inverse *= 2 - odd * inverse;
        return inverse;
    }

    private static uint Word(ReadOnlySpan<byte> bytes, int at) => BinaryPrimitives.ReadUInt32LittleEndian(bytes[at..]);

    private static void SetWord(Span<byte> bytes, int at, uint word) =>
        BinaryPrimitives.WriteUInt32LittleEndian(bytes[at..], word);
}
