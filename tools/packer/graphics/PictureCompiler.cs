using SkiaSharp;
using Stage;
using Stage.Content;

namespace Packer;

/// <summary>
/// Compiles a picture into a texture and a sprite of the same path. Its settings are the texture's fields; "Sprite"
/// holds those of the sprite, and "Sprites" names further ones, each found below the picture's path.
/// </summary>
internal static class PictureCompiler
{
    public static IEnumerable<PackedAsset> Image(AssetCompiler compiler, SourceFile source) =>
        Compile(source, compiler.ReadBytes(source.Path), compiler.ReadSettings(source.Path), source.Path + ".json");

    /// <summary>A picture painted from shapes. Its settings stand beside its size and shapes.</summary>
    public static IEnumerable<PackedAsset> Painted(AssetCompiler compiler, SourceFile source)
    {
        ContentRecord fields = ObjectSource.Record(compiler.ReadJson(source.Path), "A picture");
        if (fields.Find("Size") is not { } size || fields.Find("Shapes") is null)
            throw new ContentException("A picture has a \"Size\" and \"Shapes\".", 1);
        ContentValue shapes = ShapeList.Take(compiler, fields, ".picture.json");
        fields.RemoveAll(field => field.Name is "Size");
        byte[] file = PictureShapes.Paint(
            AssetCompiler.Read<Vector2>(size),
            AssetCompiler.ReadShapes<PictureShape>(shapes),
            shapes.Line
        );
        return Compile(source, file, fields, source.Path);
    }

    /// <param name="settingsPath">The file that the settings stand in, for errors.</param>
    public static List<PackedAsset> Compile(SourceFile source, byte[] file, ContentRecord settings, string settingsPath)
    {
        ContentRecord whole = settings.Find("Sprite") is { } one ? ObjectSource.Record(one, "\"Sprite\"") : [];
        ContentRecord several = settings.Find("Sprites") is { } list ? ObjectSource.Record(list, "\"Sprites\"") : [];
        settings.RemoveAll(field => field.Name is "Sprite" or "Sprites");
        using SKCodec codec =
            SKCodec.Create(new MemoryStream(file)) ?? throw new ContentException("This is no picture.");
        if (whole.Find("Rect") is null)
            whole.Add(
                (
                    "Rect",
                    new(
                        new ContentValue[]
                        {
                            new(0L),
                            new(0L),
                            new((long)codec.Info.Width),
                            new((long)codec.Info.Height),
                        }
                    )
                )
            );
        try
        {
            return
            [
                AssetCompiler.Pack(source, typeof(Texture2D), settings, file),
                CompileSprite(source, source.Name, whole),
                .. several.Select(sprite =>
                    CompileSprite(source, $"{source.Name}/{sprite.Name}", ObjectSource.Record(sprite.Value, "A sprite"))
                ),
            ];
        }
        catch (ContentException error)
        {
            throw new FileError(new SourceError(settingsPath, error.Line, error.Message));
        }
    }

    private static PackedAsset CompileSprite(SourceFile texture, string name, ContentRecord fields) =>
        AssetCompiler.Pack(
            texture with
            {
                Name = name,
            },
            typeof(Sprite),
            [("Texture", new ContentValue(texture.Name)), .. fields],
            []
        );
}
