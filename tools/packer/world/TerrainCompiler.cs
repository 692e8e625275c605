/*
 * Turns authored fields into terrain data, either as a packed asset through Compile or as a live
 * terrain through Open, for sources that need its ground. Both rely on Build, which reads a
 * TerrainShape, decodes its picture and lets the shape compute heights and paint. Open keeps each
 * terrain per compiler, together with the inputs that were read for it.
 */
using System.Runtime.CompilerServices;
using Stage;
using Stage.Content;

namespace Packer;

/// <summary>Compiles a terrain from a height picture, noise and strokes, which are applied in this order.</summary>
internal static class TerrainCompiler
{
    /// <summary>The terrains that each compiler has built so far, because many sources stand on the same one.</summary>
    private static readonly ConditionalWeakTable<
        AssetCompiler,
        Dictionary<string, (PlacedTerrain Terrain, HashSet<CompilerInput> Inputs)>
    > Opened = [];

    public static IEnumerable<PackedAsset> Compile(AssetCompiler compiler, SourceFile source, ContentRecord fields) =>
        [AssetCompiler.Pack(source, typeof(TerrainData), LayersOf(fields), Build(compiler, fields).Data.ToBytes())];

    /// <summary>Builds the terrain of that name for a source that stands on it. Its layers have no textures.</summary>
    public static PlacedTerrain Open(AssetCompiler compiler, string name)
    {
        var opened = Opened.GetOrCreateValue(compiler);
        if (!opened.TryGetValue(name, out var known))
            opened[name] = known = compiler.Track(() => Read(compiler, name));
        // Runs on a cache hit too: the files are not read again then, so the second source on a
        // terrain would otherwise not depend on them.
        compiler.DependOn(known.Inputs);
        return known.Terrain;
    }

    private static PlacedTerrain Read(AssetCompiler compiler, string name)
    {
        string path = name + AssetCompiler.DataEnding;
        if (!compiler.Exists(path))
            throw new ContentException($"There is no terrain \"{name}\".", 1);
        try
        {
            ContentRecord fields = ObjectSource.Record(compiler.ReadJson(path), "An asset");
            // Build would otherwise hand this field to TerrainShape, which has no member for it.
            fields.RemoveAll(field => field.Name == "class");
            PlacedTerrain terrain = Build(compiler, fields);
            terrain.Data.Layers = fields.Read<TerrainLayer[]>(nameof(TerrainData.Layers), []);
            return terrain;
        }
        catch (Exception error) when (error is ContentException or ArgumentException)
        {
            // The line of the inner error counts in the terrain's file, so only its message is
            // kept.
            throw new ContentException($"\"{name}\" is no valid terrain. {error.Message}", 1);
        }
    }

    private static ContentRecord LayersOf(ContentRecord fields) =>
        [.. fields.Where(field => field.Name == nameof(TerrainData.Layers))];

    private static PlacedTerrain Build(AssetCompiler compiler, ContentRecord fields)
    {
        ContentRecord layers = LayersOf(fields);
        ContentRecord written = [.. fields.Except(layers)];
        TerrainShape shape = AssetCompiler.Read<TerrainShape>(new(written, 1));
        // Only the count matters here: the shape checks the layer of each stroke against it.
        // Without layers it still accepts layer 0.
        int layerCount = layers.Count == 0 ? 0 : ObjectSource.List(layers[0].Value, "\"Layers\"").Length;
        if (layerCount > TerrainData.MaxLayers)
            throw new ContentException($"A terrain has at most {TerrainData.MaxLayers} layers.", layers[0].Value.Line);
        try
        {
            // Without a picture the shape starts from ground at height 0 of the strokes: a corner
            // at Y = -5 gives samples of 5.
            Texture2D? picture = shape.Heights is null ? null : ReadPicture(compiler, shape.Heights);
            return new(shape.Build(picture, layerCount), shape.Corner);
        }
        catch (ArgumentException error)
        {
            throw new ContentException(error.Message, 1);
        }
    }

    private static Texture2D ReadPicture(AssetCompiler compiler, string path)
    {
        if (!compiler.Exists(path))
            throw new ArgumentException($"There is no picture file \"{path}\".");
        if (!Texture2D.TryDecode(compiler.ReadBytes(path), out Texture2D? picture, allowTruncated: false))
            throw new ArgumentException($"\"{path}\" is damaged or no picture.");
        // Samples on an edge must not blend with pixels of the opposite edge, as they could in a
        // repeating picture.
        picture!.WrapMode = TextureWrap.Clamp;
        return picture;
    }
}
