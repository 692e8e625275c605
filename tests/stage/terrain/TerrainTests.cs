/*
 * Follows terrain data from its JSON description through the packer and back out of an archive,
 * and checks heights, normals, layers, collisions and the handling of bad input. PackValley chains
 * the helpers: PackInto writes a pack to the folder, PackedAssets reads its entries and ArchiveOf
 * loads them from memory. TerrainDrawnTests uses PackValley as well. Some tests skip the packer
 * and build TerrainData directly from a few heights that can be checked by hand.
 */
using Packer;
using Stage;
using Stage.Assets;
using Stage.Content;

namespace Stage.Tests;

public sealed class TerrainTests : HostTest
{
    /// <summary>
    /// The tests here sample this land at fixed places, so moving a stroke or reordering the layers
    /// breaks their numbers. Strokes and weights refer to layers by position, counted from 0.
    /// </summary>
    internal const string Valley = """
        { "class": "TerrainData", "Size": [128, 20, 128], "Cells": 128, "Noise": [1.5, 30],
          "Strokes": [
            { "Hill": [40, 80], "Radius": 25, "Height": 16 },
            { "Flat": [90, 70], "Radius": 8, "Height": 2, "Layer": 3 },
            { "Road": [[50, 0], [62, 40], [84, 64]], "Width": 4, "Layer": 1 } ],
          "Layers": [{ "Color": "#6a9a4a" }, { "Texture": "dirt", "Tile": 2 }, { "Color": "#888888", "Steeper": 35 },
            { "Color": "#d8c890" }] }
        """;

    private const string Dirt = """
        { "Size": [16, 16], "WrapMode": "Repeat", "Shapes": [
          { "Box": [0, 0, 16, 16], "Color": "#9a7a50" }, { "Box": [2, 2, 8, 8], "Color": "#80603c" }] }
        """;

    internal static TerrainData PackValley(string folder)
    {
        Assert.Empty(ContentTests.PackInto(folder, ("valley.asset.json", Valley), ("dirt.picture.json", Dirt)));
        return ArchiveOf(PackedAssets(folder)).LoadAllAssets().OfType<TerrainData>().Single();
    }

    internal static List<(PackEntry Entry, byte[] Bytes)> PackedAssets(string folder)
    {
        using PackFile pack = PackFile.Open(Path.Combine(folder, "out", ContentStore.PackName));
        // The list is filled before the pack is closed on return, so the bytes stay usable.
        return
        [
            .. pack.Entries.Where(entry => entry.Type != "Scene").Select(entry => (entry with { }, pack.Read(entry))),
        ];
    }

    internal static AssetArchive ArchiveOf(List<(PackEntry Entry, byte[] Bytes)> assets)
    {
        using MemoryStream bytes = new();
        PackFile.Write(bytes, assets);
        return AssetArchive.LoadFromMemory(bytes.ToArray())!;
    }

    /// <summary>
    /// The cell is split from corner (0, 0) to (1, 1), with corner heights 0, 1, 2 and 4. At (0.75,
    /// 0.25) the height is 0.75 * 1 + 0.25 * 3 = 1.5. The middle gives 2, where blending four
    /// corners would give 1.75. Out of range, 7 counts as 1 and NaN as 0, which is the corner of
    /// height 1.
    /// </summary>
    [Theory]
    [InlineData(0.5f, 0.5f, 2)] // on the diagonal
    [InlineData(0.75f, 0.25f, 1.5f)]
    [InlineData(0.25f, 0.75f, 2)]
    [InlineData(7, float.NaN, 1)] // clamped
    public void Heights_lie_on_the_two_triangles_of_a_cell(float u, float v, float expected) =>
        Assert.Equal(expected, new TerrainData(new(2, 4, 2), 1, [0, 1, 2, 4]).GetInterpolatedHeight(u, v));

    [Fact]
    public void The_normal_follows_the_slope_in_metres()
    {
        // Cells are 2 m by 4 m. The ground rises 2 per cell along X, a slope of 1, and 1 per cell
        // along Z, a slope of 0.25. Ignoring the cell size would tilt the normal wrongly.
        TerrainData ramp = new(new(4, 4, 8), 2, [0, 2, 4, 1, 3, 5, 2, 4, 6]);

        Assert.True(new Vector3(-1, 1, -0.25f).Normalized.Near(ramp.GetInterpolatedNormal(0.9f, 0.2f)));
    }

    [Fact]
    public void Ground_with_an_odd_number_of_cells_is_solid_to_its_edge()
    {
        new SceneObject().AddComponent<TerrainCollider>().Data = new(new(3, 1, 3), 3, new float[16]);
        Frames(1);
        // The ray comes down in the last of the three cells on both axes, which is lost if cells
        // are handled only in pairs.
        Assert.True(Physics.Raycast(new Ray(new(2.5f, 5, 2.6f), -Vector3.Up), out _, 10f, Physics.AllLayers));
    }

    [Fact]
    public void Strokes_shape_and_paint_the_ground_and_steep_ground_gets_its_own_layer()
    {
        TerrainData valley = PackValley(Folder);

        // The hill's 16 m plus up to 1.5 m of noise. The next point is 3.6 m from the centre of
        // the flat stroke, within its radius of 8, and must be exactly 2 without noise.
        Assert.InRange(valley.GetHeight(40, 80), 16, 17.5f);
        Assert.Equal(2, valley.GetHeight(93, 72));
        Assert.Equal(new Vector4(1, 0, 0, 0), valley.GetLayerWeights(10, 10));
        // Halfway along the first piece of road, from (50, 0) to (62, 40). The point after it lies
        // on the flank of the hill, steep enough for the third layer.
        Assert.Equal(new Vector4(0, 1, 0, 0), valley.GetLayerWeights(56, 20));
        Assert.InRange(valley.GetLayerWeights(28, 80).Z, 0.9f, 1);
        Assert.Equal("dirt", valley.Layers[1].Texture!.Name);
    }

    [Fact]
    public void A_height_picture_reaches_from_edge_to_edge_and_is_refused_when_cut()
    {
        Texture2D picture = new(2, 2);
        picture.SetPixels([Color.Black, Color.White, Color.Black, Color.Black]);
        byte[] png = picture.EncodeToPng();
        string file = Directory.CreateDirectory(Folder + "/source").FullName + "/heights.png";
        var land = (
            "land.asset.json",
            """{ "class": "TerrainData", "Size": [4, 8, 4], "Cells": 4, "Heights": "heights.png" }"""
        );

        File.WriteAllBytes(file, png);
        Assert.Empty(ContentTests.PackInto(Folder, land));
        TerrainData data = ArchiveOf(PackedAssets(Folder)).LoadAllAssets().OfType<TerrainData>().Single();
        // Two pixels stretch over five samples: black is 0, white is the full 8 m, and the samples
        // between them rise by 2.
        Assert.Equal([0, 2, 4, 6, 8], Enumerable.Range(0, 5).Select(x => data.GetHeight(x, 0)));
        Assert.Equal(0, data.GetHeight(4, 4));

        // The end chunk of a PNG takes 12 bytes, so dropping 26 also cuts into the chunk before
        // it.
        File.WriteAllBytes(file, png[..^26]);
        Assert.Contains(
            ContentTests.PackInto(Folder, land),
            error => error.Message.Contains("\"heights.png\" is damaged")
        );
    }

    [Fact]
    public void The_levels_of_a_height_picture_leave_no_terraces()
    {
        Texture2D picture = new(33, 1);
        // Integer division makes stairs four pixels wide, and one level of 255 is 1 m here. Adding
        // black restores the alpha that scaling white has lowered.
        picture.SetPixels([.. Enumerable.Range(0, 33).Select(x => Color.White * (x / 4 / 255f) + Color.Black)]);
        Directory.CreateDirectory(Folder + "/source");
        File.WriteAllBytes(Folder + "/source/heights.png", picture.EncodeToPng());
        const string land =
            """{ "class": "TerrainData", "Size": [32, 255, 32], "Cells": 32, "Heights": "heights.png" }""";

        Assert.Empty(ContentTests.PackInto(Folder, ("land.asset.json", land)));

        TerrainData data = ArchiveOf(PackedAssets(Folder)).LoadAllAssets().OfType<TerrainData>().Single();
        // Stairs would give differences of 0, 0, 0 and 1. Smoothed ground climbs 0.25 at each
        // sample.
        for (int x = 8; x < 24; x++)
            Assert.Equal(0.25f, data.GetHeight(x + 1, 16) - data.GetHeight(x, 16), 0.1f);
    }

    [Fact]
    public void The_kit_describes_paint_and_slopes_to_the_material()
    {
        FoliageKit kit = new SceneObject("Land").AddComponent<FoliageKit>();
        Terrain terrain = kit.GetComponent<Terrain>()!;
        terrain.Data = PackValley(Folder);
        // One pixel for each of the 128 cells, so the pixel positions below match the places in
        // the valley.
        kit.ControlSize = 128;

        kit.ApplyMaterialProperties();

        SceneMaterial material = terrain.MaterialTemplate!;
        var control = (Texture2D)material.GetTexture("_Control")!;
        Assert.Equal(new Color(1, 0, 0, 0), control.GetPixel(10, 10));
        // Channels don't follow the layer numbers: the road is layer 1 but lands in blue, and
        // layer 3 lands in red of the second texture.
        Assert.Equal(new Color(0, 0, 1, 0), control.GetPixel(56, 20));
        Assert.Equal(1, ((Texture2D)material.GetTexture("_Control2")!).GetPixel(93, 72).R);
        Assert.Equal((43, 35), (material.GetFloat("_L1AngleMax"), material.GetFloat("_L3AngleMin")));
    }

    [Theory]
    [InlineData("""  "Cells": 100000 """, "\"Cells\"")]
    [InlineData("""  "Size": [0, 1, 1] """, "size")]
    [InlineData("""  "Heights": "missing.png" """, "missing.png")]
    [InlineData("""  "Strokes": [{ "Road": [[0, 0]] }] """, "\"Road\"")]
    [InlineData("""  "Strokes": [{ "Hill": [0, 0], "Layer": 2 }] """, "\"Layer\"")]
    [InlineData("""  "Hills": 3 """, "Hills")]
    public void The_packer_names_what_is_wrong(string field, string named)
    {
        // With two dollar signs, single braces are plain JSON and only the doubled ones insert the
        // field.
        var errors = ContentTests.PackInto(Folder, ("land.asset.json", $$"""{ "class": "TerrainData", {{field}} }"""));

        Assert.Contains(named, Assert.Single(errors).Message);
    }

    [Fact]
    public void Damaged_data_is_refused_or_stays_finite()
    {
        ContentTests.PackInto(
            Folder,
            ("land.asset.json", """{ "class": "TerrainData", "Cells": 2, "Noise": [1, 9] }""")
        );
        var (entry, good) = PackedAssets(Folder).Single();
        // Damages the data at each byte in two ways: cut off there, or five bytes overwritten.
        // Near the end Math.Min keeps the range valid, and the result grows longer than the
        // original.
        for (int at = 0; at < good.Length; at++)
            foreach (
                byte[] damaged in (byte[][])
                    [
                        good[..at],
                        [.. good[..at], 0xff, 0xff, 0xff, 0xff, 0x07, .. good[Math.Min(at + 5, good.Length)..]],
                    ]
            )
            {
                long before = GC.GetAllocatedBytesForCurrentThread();
                // Emptied each time, so that a message from an earlier round can't pass for this
                // one.
                Log.Clear();
                AssetArchive archive = ArchiveOf([(entry, damaged)]);
                // Cut data must never load. Overwritten data may, as long as its bounds are
                // finite, and a refusal must leave a message.
                if (archive.LoadAllAssets() is [TerrainData loaded])
                    Assert.True(damaged.Length >= good.Length && float.IsFinite(loaded.Bounds.Size.Length));
                else
                    Assert.NotEmpty(Log);
                archive.Unload(true);
                // Damage can turn a length into a huge number. The limit of 20 MB catches a loader
                // that allocates by it before checking.
                Assert.InRange(GC.GetAllocatedBytesForCurrentThread() - before, 0, 20_000_000);
            }
    }
}
