using SkiaSharp;
using Stage;
using Stage.Content;

namespace Packer;

/// <summary>Packs font files as they are, after checking that texts can use them.</summary>
internal static class FontCompiler
{
    public static IEnumerable<PackedAsset> Compile(AssetCompiler compiler, SourceFile source)
    {
        using SKData data = SKData.CreateCopy(compiler.ReadBytes(source.Path));
        using SKTypeface? typeface = SKTypeface.FromData(data);
        if (typeface is null)
            throw new ContentException("This is no font, or its file is damaged.");
        return AssetCompiler.Verbatim<Font>(compiler, source);
    }
}
