namespace Stage.Content;

/// <summary>Limits that keep corrupt content from exhausting memory or overflowing the stack.</summary>
internal static class ContentReading
{
    /// <summary>The maximum nesting depth of values and of objects.</summary>
    private const int Deepest = 256;

    /// <summary>Reads an item count, and throws if the remaining bytes cannot hold that many items.</summary>
    public static int ReadCount(this BinaryReader from, int leastItemSize = 1)
    {
        int count = from.Read7BitEncodedInt();
        long left = from.BaseStream.Length - from.BaseStream.Position;
        return count >= 0 && (long)count * leastItemSize <= left
            ? count
            : throw new InvalidDataException("A length is larger than its file.");
    }

    public static int Deeper(int depth) =>
        depth < Deepest ? depth + 1 : throw new InvalidDataException("The content nests too deeply.");
}
