using System.Buffers.Binary;
using System.Text;
using Packer;
using Stage.Assets;
using Stage.Content;

namespace Stage.Tests;

/// <summary>
/// Tests corruption that no checksum detects: in the sources, and in assets that were corrupted before packing.
/// </summary>
public sealed class DamagedContentTests : HostTest
{
    private static readonly byte[] HugeLength = [0xff, 0xff, 0xff, 0xff, 0x07];
    private readonly Random random = new(11);

    private byte[] Damaged(byte[] good)
    {
        int at = random.Next(good.Length);
        return random.Next(4) switch
        {
            0 => good[..at],
            1 => [.. good[..at], .. HugeLength, .. good[(at + 1)..]],
            2 => [.. good[..at], .. good[random.Next(good.Length)..]],
            _ => [.. good[..at], (byte)(good[at] ^ 1 << random.Next(8)), .. good[(at + 1)..]],
        };
    }

    private static void LoadEverything(List<(PackEntry Entry, byte[] Bytes)> assets)
    {
        using MemoryStream bytes = new();
        PackFile.Write(bytes, assets);
        long before = GC.GetAllocatedBytesForCurrentThread();
        AssetArchive archive = AssetArchive.LoadFromMemory(bytes.ToArray())!;
        foreach (SceneObject template in archive.LoadAllAssets().OfType<SceneObject>())
            StageObject.DestroyNow(StageObject.Instantiate(template));
        archive.Unload(true);
        Assert.InRange(GC.GetAllocatedBytesForCurrentThread() - before, 0, 20_000_000);
    }

    [Fact]
    public void A_damaged_asset_is_missing_or_loads_and_never_takes_much_memory()
    {
        WholeFile.Write(Folder + "/source/gem.png", new Texture2D(4, 4).EncodeToPng());
        Assert.Empty(
            ContentTests.PackInto(
                Folder,
                [.. ContentTests.Files, ("box.asset.json", """{ "class": "Mesh", "Shapes": [{ "Shape": "Plane" }] }""")]
            )
        );
        using PackFile pack = PackFile.Open(Path.Combine(Folder, "out", ContentStore.PackName));
        List<(PackEntry Entry, byte[] Bytes)> good =
        [
            .. pack.Entries.Where(entry => entry.Type != "Scene").Select(entry => (entry with { }, pack.Read(entry))),
        ];
        int[] chosen = [.. Enumerable.Range(0, good.Count).SelectMany(i => Enumerable.Repeat(i, good[i].Bytes.Length))];
        for (int i = 0; i < 2000; i++)
        {
            int which = chosen[random.Next(chosen.Length)];
            LoadEverything([
                .. good.Select((asset, place) => place == which ? (asset.Entry, Damaged(asset.Bytes)) : asset),
            ]);
        }
    }

    [Fact]
    public void Endless_nesting_and_a_picture_that_lies_about_its_size_are_refused()
    {
        byte[] listsInLists = [1, 1, (byte)'a', .. Enumerable.Repeat<byte[]>([6, 1], 200_000).SelectMany(pair => pair)];
        byte[] png = new Texture2D(4, 4).EncodeToPng();
        BinaryPrimitives.WriteInt64BigEndian(png.AsSpan(16), 20_000L << 32 | 20_000);
        BinaryPrimitives.WriteUInt32BigEndian(png.AsSpan(29), Checksum(png[12..29]));
        LoadEverything([
            (new("deep", nameof(Table), []), listsInLists),
            (new("wide", nameof(Texture2D), []), [0, .. png]),
        ]);
        Assert.Equal(2, Log.Count(line => line.Text.Contains("cannot be loaded")));

        static uint Checksum(byte[] bytes) =>
            ~bytes.Aggregate(
                ~0u,
                (sum, next) =>
                    Enumerable.Range(0, 8).Aggregate(sum ^ next, (bits, _) => bits >> 1 ^ (bits & 1) * 0xedb88320)
            );
    }

    [Fact]
    public void A_damaged_source_is_an_error_that_names_a_file()
    {
        Assert.Empty(ContentTests.PackInto(Folder, ContentTests.Files));
        byte[] good = Encoding.UTF8.GetBytes(ContentTests.Boss);
        for (int i = 0; i < 500; i++)
        {
            File.WriteAllBytes(Folder + "/source/Boss.template.json", Damaged(good));
            Assert.All(
                ContentPacker.Pack([Folder + "/source"], Folder + "/out"),
                error => Assert.True(error.File.EndsWith(".json") && error.Line > 0, error.ToString())
            );
        }
    }
}
