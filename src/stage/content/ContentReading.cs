namespace Stage.Content;

/// <summary>What keeps damaged content from taking all memory or all of the stack.</summary>
internal static class ContentReading
{
    /// <summary>Values within values, and objects below objects.</summary>
    private const int Deepest = 256;

    /// <summary>A number of items, which the rest of the bytes can hold.</summary>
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
