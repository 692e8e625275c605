/*
 * Compares reading 4 MiB through a keyed PackFile with reading the same bytes from a plain file.
 * Prepare writes both files from one buffer, so the two benchmarks differ only in how the bytes
 * are stored and fetched. Each benchmark opens its file anew, which puts the opening into the
 * measured time.
 */
using BenchmarkDotNet.Attributes;
using Stage.Assets;

namespace Bench;

/// <summary>
/// Opening an encrypted archive and reading its 64 assets of 64 KiB, against reading the same bytes from one plain
/// file.
/// </summary>
[MemoryDiagnoser]
public class ReadArchive : HeadlessBench
{
    private const int Assets = 64;
    private const int Size = 64 << 10;
    private static readonly byte[] Key = PackFile.KeyOf("0123456789abcdef");

    /// <summary>Text compresses to about half; pictures and sound are compressed already.</summary>
    [Params("text", "packed")]
    public string Kind { get; set; } = "";

    protected override void Prepare()
    {
        Random random = new(1);
        byte[][] words =
        [
            .. Enumerable.Range(0, 500).Select(_ => random.GetItems("abcdefghijklmnop "u8, random.Next(3, 12))),
        ];
        // Words have 3 to 11 letters, about 7 on average, so a third as many words as bytes gives
        // more than twice the text needed, and Take cuts it to exactly 64 x 64 KiB.
        byte[] all =
            Kind == "text"
                ? [.. random.GetItems(words, Assets * Size / 3).SelectMany(word => word).Take(Assets * Size)]
                : new byte[Assets * Size];
        if (Kind != "text")
            random.NextBytes(all);
        File.WriteAllBytes(Folder + "/plain", all);
        using FileStream archive = File.Create(Folder + "/archive");
        PackFile.Write(
            archive,
            [.. all.Chunk(Size).Select((bytes, i) => (new PackEntry($"asset{i}", "", []), bytes))],
            Key
        );
    }

    [Benchmark(Baseline = true)]
    public void PlainFile()
    {
        using var file = File.OpenHandle(Folder + "/plain");
        for (int i = 0; i < Assets; i++)
            RandomAccess.Read(file, GC.AllocateUninitializedArray<byte>(Size), i * Size);
    }

    [Benchmark]
    public void Archive()
    {
        using PackFile pack = PackFile.Open(Folder + "/archive", Key);
        foreach (PackEntry entry in pack.Entries)
            pack.Read(entry);
    }
}
