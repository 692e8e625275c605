using System.Buffers;
using System.Buffers.Binary;
using System.Security.Cryptography;
using System.Text;
using K4os.Compression.LZ4;
using Microsoft.Win32.SafeHandles;
using Stage.Content;

namespace Stage.Assets;

/// <summary>A pack's index entry for one asset.</summary>
/// <param name="Path">As the author wrote it, without extension.</param>
/// <param name="Type">Full name of its class.</param>
/// <param name="Needs">The paths of the assets that its fields refer to.</param>
public sealed record PackEntry(string Path, string Type, string[] Needs)
{
    internal long Offset;
    internal int PackedSize;
    internal int Size;
    internal int Block;
    internal byte[] Tag = [];
}

/// <summary>
/// A container of assets: an index, then one compressed block for each asset, read by offset. Blocks are encrypted and
/// authenticated with the program's key; without one the key is all zeros, which only detects corruption. A truncated
/// or modified file, or a wrong key, causes an <see cref="InvalidDataException"/>.
/// </summary>
public sealed class PackFile : IDisposable
{
    // In bytes: magic 8, salt 8, compressed index size 4, index size 4, the index's authentication tag 16.
    private const int HeaderSize = 40;
    private const int SealSize = 16;
    private const int IndexBlock = -1;

    /// <summary>How many bytes are compressed at once, unless a single asset has more.</summary>
    private const int MostTogether = 16 << 20;
    private static readonly byte[] PlainKey = new byte[16];

    private readonly string? path;
    private readonly SafeFileHandle? file;
    private readonly ReadOnlyMemory<byte> memory;
    private readonly byte[] key;
    private readonly byte[] salt;
    private readonly long length;

    /// <summary>Derives the encryption key from the program's key text.</summary>
    public static byte[] KeyOf(string text) => SHA256.HashData(Encoding.UTF8.GetBytes(text))[..16];

    public static PackFile Open(string path, byte[]? key = null)
    {
        SafeFileHandle? file = null;
        try
        {
            file = File.OpenHandle(path, options: FileOptions.RandomAccess);
            return new PackFile(path, file, default, key);
        }
        catch
        {
            file?.Dispose();
            if (File.Exists(path))
                DamagedFile.Report(path);
            throw;
        }
    }

    public static PackFile Open(ReadOnlyMemory<byte> bytes, byte[]? key = null) => new(null, null, bytes, key);

    private PackFile(string? path, SafeFileHandle? file, ReadOnlyMemory<byte> memory, byte[]? key)
    {
        (this.path, this.file, this.memory) = (path, file, memory);
        length = file is null ? memory.Length : RandomAccess.GetLength(file);
        byte[] header = new byte[HeaderSize];
        ReadAt(0, header);
        IsSealed = header.AsSpan(0, 8).SequenceEqual("STGPACK1"u8);
        if (!IsSealed && !header.AsSpan(0, 8).SequenceEqual("STGPACK0"u8))
            throw new InvalidDataException("This is no pack of assets.");
        this.key = IsSealed
            ? key ?? throw new InvalidDataException("The pack is sealed and no key was set.")
            : PlainKey;
        salt = header[8..16];
        PackEntry index = new("index", "", [])
        {
            Offset = HeaderSize,
            Block = IndexBlock,
            Tag = header[24..],
            PackedSize = BinaryPrimitives.ReadInt32LittleEndian(header.AsSpan(16)),
            Size = BinaryPrimitives.ReadInt32LittleEndian(header.AsSpan(20)),
        };
        try
        {
            Entries = ReadIndex(Read(index), HeaderSize + index.PackedSize);
        }
        catch (Exception error) when (error is EndOfStreamException or FormatException)
        {
            throw new InvalidDataException("The pack's index is damaged.");
        }
    }

    public IReadOnlyList<PackEntry> Entries { get; }
    public bool IsSealed { get; }

    /// <summary>Reads an entry's bytes. Thread-safe.</summary>
    public byte[] Read(PackEntry entry)
    {
        try
        {
            return Unpack(entry);
        }
        catch (Exception error) when (path is not null && error is InvalidDataException or IOException)
        {
            DamagedFile.Report(path);
            throw;
        }
    }

    private byte[] Unpack(PackEntry entry)
    {
        // LZ4 compresses by at most 255 to 1, so a larger size is corrupt and must not be allocated.
        if (entry.PackedSize < 0 || entry.Size < entry.PackedSize || entry.Size > entry.PackedSize * 255L + 64)
            throw new InvalidDataException($"The size of {entry.Path} cannot be right.");
        CheckRange(entry.Offset, entry.PackedSize);
        if (entry.PackedSize == entry.Size)
        {
            byte[] whole = GC.AllocateUninitializedArray<byte>(entry.Size);
            Unseal(entry, whole);
            return whole;
        }
        byte[] borrowed = ArrayPool<byte>.Shared.Rent(entry.PackedSize);
        try
        {
            Span<byte> packed = borrowed.AsSpan(0, entry.PackedSize);
            Unseal(entry, packed);
            byte[] bytes = GC.AllocateUninitializedArray<byte>(entry.Size);
            return LZ4Codec.Decode(packed, bytes) == bytes.Length
                ? bytes
                : throw new InvalidDataException($"{entry.Path} does not unpack.");
        }
        finally
        {
            ArrayPool<byte>.Shared.Return(borrowed);
        }
    }

    private void Unseal(PackEntry entry, Span<byte> block)
    {
        ReadAt(entry.Offset, block);
        try
        {
            using AesGcm seal = new(key, SealSize);
            seal.Decrypt(Nonce(salt, entry.Block), block, entry.Tag, block, Sizes(entry));
        }
        catch (Exception error) when (error is CryptographicException or ArgumentException)
        {
            throw new InvalidDataException($"{entry.Path} is damaged, or sealed with another key.");
        }
    }

    private void CheckRange(long offset, int count)
    {
        if (offset < 0 || offset + count > length)
            throw new InvalidDataException("The pack is cut short.");
    }

    private void ReadAt(long offset, Span<byte> into)
    {
        CheckRange(offset, into.Length);
        if (file is null)
            memory.Span.Slice((int)offset, into.Length).CopyTo(into);
        else
            for (int got = 0, more; got < into.Length; got += more)
                if ((more = RandomAccess.Read(file, into[got..], offset + got)) == 0)
                    throw new InvalidDataException("The pack is cut short.");
    }

    private static List<PackEntry> ReadIndex(byte[] index, long offset)
    {
        using BinaryReader from = new(new MemoryStream(index));
        List<PackEntry> entries = [];
        for (int left = from.ReadInt32(); left > 0; left--)
        {
            string path = from.ReadString();
            string type = from.ReadString();
            var needs = new string[from.ReadCount()];
            for (int i = 0; i < needs.Length; i++)
                needs[i] = from.ReadString();
            PackEntry entry = new(path, type, needs)
            {
                Offset = offset,
                Block = entries.Count,
                PackedSize = from.ReadInt32(),
                Size = from.ReadInt32(),
                Tag = from.ReadBytes(SealSize),
            };
            offset += entry.PackedSize;
            entries.Add(entry);
        }
        return entries;
    }

    /// <summary>Writes a pack. Equal content gives equal bytes.</summary>
    public static void Write(Stream to, IReadOnlyList<(PackEntry Entry, byte[] Bytes)> assets, byte[]? key = null) =>
        Write(to, [.. assets.Select(asset => asset.Entry)], i => assets[i].Bytes, key);

    /// <param name="to">A new stream that can seek and be read.</param>
    /// <param name="read">
    /// Returns the bytes of an entry, by its place. Each is asked for twice, so that they need not all be in memory.
    /// </param>
    public static void Write(Stream to, IReadOnlyList<PackEntry> entries, Func<int, byte[]> read, byte[]? key = null)
    {
        // The salt is a hash of the content, because different packs must never share a nonce under one key.
        using var hash = IncrementalHash.CreateHash(HashAlgorithmName.SHA256);
        for (int i = 0; i < entries.Count; i++)
        {
            PackEntry entry = entries[i];
            byte[] bytes = read(i);
            hash.AppendData(
                Encoding.UTF8.GetBytes($"{entry.Path}|{entry.Type}|{string.Join('|', entry.Needs)}|{bytes.Length}|")
            );
            hash.AppendData(bytes);
            entry.Tag = new byte[SealSize];
        }
        byte[] salt = hash.GetHashAndReset()[..8];
        byte[] sealing = key ?? PlainKey;

        // The index comes first, but has to know all blocks. They are written behind the most room that it can take, and
        // then moved forward.
        int room = HeaderSize + WriteIndex(entries).Length;
        to.Position = room;
        WriteBlocks(to, entries, read, sealing, salt);
        PackEntry head = new("index", "", []) { Block = IndexBlock };
        byte[] index = Pack(head, WriteIndex(entries), sealing, salt);
        to.Position = 0;
        BinaryWriter file = new(to);
        file.Write(key is null ? "STGPACK0"u8 : "STGPACK1"u8);
        file.Write(salt);
        file.Write(head.PackedSize);
        file.Write(head.Size);
        file.Write(head.Tag);
        file.Write(index);
        file.Flush();
        MoveForward(to, room, HeaderSize + index.Length);
    }

    /// <summary>Compresses several blocks at once, but never holds many in memory.</summary>
    private static void WriteBlocks(
        Stream to,
        IReadOnlyList<PackEntry> entries,
        Func<int, byte[]> read,
        byte[] key,
        byte[] salt
    )
    {
        List<byte[]> together = [];
        long size = 0;
        for (int i = 0; i < entries.Count; i++)
        {
            entries[i].Block = i;
            together.Add(read(i));
            size += together[^1].Length;
            if (size < MostTogether && i + 1 < entries.Count)
                continue;
            int first = i + 1 - together.Count;
            byte[][] blocks = new byte[together.Count][];
            Parallel.For(0, blocks.Length, j => blocks[j] = Pack(entries[first + j], together[j], key, salt));
            foreach (byte[] block in blocks)
                to.Write(block);
            together.Clear();
            size = 0;
        }
    }

    private static byte[] WriteIndex(IReadOnlyList<PackEntry> entries)
    {
        using MemoryStream index = new();
        BinaryWriter writer = new(index);
        writer.Write(entries.Count);
        foreach (PackEntry entry in entries)
        {
            writer.Write(entry.Path);
            writer.Write(entry.Type);
            writer.Write7BitEncodedInt(entry.Needs.Length);
            foreach (string need in entry.Needs)
                writer.Write(need);
            writer.Write(entry.PackedSize);
            writer.Write(entry.Size);
            writer.Write(entry.Tag);
        }
        return index.ToArray();
    }

    /// <summary>Moves all that follows a position forward to an earlier one.</summary>
    private static void MoveForward(Stream stream, long from, long to)
    {
        long length = stream.Length - (from - to);
        byte[] part = new byte[from == to ? 0 : Math.Min(length - to, 1 << 20)];
        while (from > to && to < length)
        {
            stream.Position = from;
            int read = stream.Read(part);
            stream.Position = to;
            stream.Write(part, 0, read);
            (from, to) = (from + read, to + read);
        }
        stream.SetLength(length);
    }

    private static byte[] Pack(PackEntry entry, byte[] bytes, byte[] key, byte[] salt)
    {
        var packed = new byte[LZ4Codec.MaximumOutputSize(bytes.Length)];
        int size = LZ4Codec.Encode(bytes, packed, LZ4Level.L03_HC);
        packed = size > 0 && size < bytes.Length ? packed[..size] : (byte[])bytes.Clone();
        entry.Size = bytes.Length;
        entry.PackedSize = packed.Length;
        entry.Tag = new byte[SealSize];
        using AesGcm seal = new(key, SealSize);
        seal.Encrypt(Nonce(salt, entry.Block), packed, packed, entry.Tag, Sizes(entry));
        return packed;
    }

    private static byte[] Nonce(byte[] salt, int block)
    {
        var nonce = new byte[12];
        salt.CopyTo(nonce, 0);
        BinaryPrimitives.WriteInt32LittleEndian(nonce.AsSpan(8), block);
        return nonce;
    }

    private static byte[] Sizes(PackEntry entry)
    {
        var sizes = new byte[8];
        BinaryPrimitives.WriteInt32LittleEndian(sizes, entry.PackedSize);
        BinaryPrimitives.WriteInt32LittleEndian(sizes.AsSpan(4), entry.Size);
        return sizes;
    }

    public void Dispose() => file?.Dispose();
}
