using SkiaSharp;
using Stage;
using Stage.Content;

namespace Packer;

/// <summary>
/// Compiles a picture into a texture and a sprite of the same path. Its settings are the texture's fields; "Sprite"
/// holds those of the sprite, and "Sprites" names further ones, each found below the picture's path. With "Layers"
/// it is cut into a texture array instead.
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
        CheckPixels(codec);
        if (settings.Find("Layers") is { } layers)
            return [CutIntoLayers(source, file, codec.Info, layers, settings, settingsPath)];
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

    private static void CheckPixels(SKCodec codec)
    {
        try
        {
            Texture.CheckSize(codec.Info.Width, codec.Info.Height);
        }
        catch (ArgumentException error)
        {
            throw new ContentException(error.Message);
        }
        if (codec.GetPixels(out _) != SKCodecResult.Success)
            throw new ContentException("The picture is damaged, or its file ends too early.");
    }

    public static PackedAsset CompileArray(
        SourceFile source,
        byte[] file,
        int columns,
        int rows,
        ContentRecord settings
    ) => AssetCompiler.Pack(source, typeof(TextureArray), settings, [(byte)columns, (byte)rows, .. file]);

    private static PackedAsset CutIntoLayers(
        SourceFile source,
        byte[] file,
        SKImageInfo sheet,
        ContentValue layers,
        ContentRecord settings,
        string settingsPath
    )
    {
        settings.RemoveAll(field => field.Name == "Layers");
        try
        {
            Vector2Int grid = AssetCompiler.Read<Vector2Int>(layers);
            bool Divides(int count, int pixels) => count is >= 1 and <= byte.MaxValue && pixels % count == 0;
            if (!Divides(grid.X, sheet.Width) || !Divides(grid.Y, sheet.Height) || grid.X * grid.Y > 256)
                throw new ContentException(
                    "\"Layers\" are columns and rows that divide the picture evenly, into at most 256.",
                    layers.Line
                );
            return CompileArray(source, file, grid.X, grid.Y, settings);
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
