using Stage;
using Stage.Content;

namespace Packer;

/// <summary>Compiles a terrain from a height picture, noise and strokes, which are applied in this order.</summary>
internal static class TerrainCompiler
{
    public static IEnumerable<PackedAsset> Compile(AssetCompiler compiler, SourceFile source, ContentRecord fields)
    {
        ContentRecord layers = [.. fields.Where(field => field.Name == nameof(TerrainData.Layers))];
        ContentRecord written = [.. fields.Except(layers)];
        TerrainShape shape = AssetCompiler.Read<TerrainShape>(new(written, 1));
        int layerCount = layers.Count == 0 ? 0 : ObjectSource.List(layers[0].Value, "\"Layers\"").Length;
        if (layerCount > TerrainData.MaxLayers)
            throw new ContentException($"A terrain has at most {TerrainData.MaxLayers} layers.", layers[0].Value.Line);
        try
        {
            TerrainData terrain = shape.Build(
                shape.Heights is null ? null : ReadPicture(compiler, shape.Heights),
                layerCount
            );
            return [AssetCompiler.Pack(source, typeof(TerrainData), layers, terrain.ToBytes())];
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
        picture!.WrapMode = TextureWrap.Clamp;
        return picture;
    }
}
