using SkiaSharp;
using Stage;
using Stage.Content;

namespace Packer;

/// <summary>
/// Generates a square texture that tiles. One channel gives a grey picture, or with "Bump" its normal map; more give
/// red, green, blue and alpha.
/// </summary>
internal static class PatternCompiler
{
    private const int LargestSize = 2048;

    public static IEnumerable<PackedAsset> Compile(AssetCompiler compiler, SourceFile source)
    {
        ContentRecord fields = ObjectSource.Record(compiler.ReadJson(source.Path), "A pattern");
        if (fields.Find("Size") is not { } written || fields.Find("Channels") is not { } list)
            throw new ContentException("A pattern has a \"Size\" and \"Channels\".", 1);
        int size = AssetCompiler.Read<int>(written);
        PatternChannel[] channels = AssetCompiler.ReadShapes<PatternChannel>(list);
        float bump = fields.Find("Bump") is { } height ? AssetCompiler.Read<float>(height) : 0f;
        fields.RemoveAll(field => field.Name is "Size" or "Channels" or "Bump");
        if (size is < 4 or > LargestSize)
            throw new ContentException($"A pattern's size is 4 to {LargestSize} pixels.", written.Line);
        if (channels.Length is < 1 or > 4 || channels.Any(c => c.Cells < 1 || c.Cells > size || c.Crystals > size))
            throw new ContentException(
                "A pattern has 1 to 4 channels, with no more cells or crystals than its size.",
                list.Line
            );

        float[][] planes = Array.ConvertAll(channels, channel => Generate(channel, size));
        if (bump != 0f)
            planes = Normals(planes[0], size, bump);
        else if (planes is [var grey])
            planes = [grey, grey, grey];
        return PictureCompiler.Compile(source, Encode(planes, size), fields, source.Path);
    }

    /// <summary>Generates a texture array of normal maps: a flip-book of rain on water.</summary>
    public static IEnumerable<PackedAsset> Ripples(AssetCompiler compiler, SourceFile source)
    {
        ContentRecord fields = ObjectSource.Record(compiler.ReadJson(source.Path), "A flip-book of ripples");
        int Take(string name, int most)
        {
            ContentValue? written = fields.Find(name);
            int value = written is { } number ? AssetCompiler.Read<int>(number) : 0;
            fields.RemoveAll(field => field.Name == name);
            return value >= 1 && value <= most
                ? value
                : throw new ContentException($"Ripples need \"{name}\" from 1 to {most}.", written?.Line ?? 1);
        }
        int size = Take("Size", 256);
        int frames = Take("Frames", 64);
        int drops = Take("Drops", 200);
        float[][][] normals =
        [
            .. Enumerable
                .Range(0, frames)
                .Select(frame => Normals(RipplePattern.Generate(size, drops, (float)frame / frames), size, size / 40f)),
        ];
        float[][] planes =
        [
            .. Enumerable.Range(0, 3).Select(axis => normals.SelectMany(frame => frame[axis]).ToArray()),
        ];
        fields.Add(("IsLinear", new(true)));
        return [PictureCompiler.CompileArray(source, Encode(planes, size), 1, frames, fields)];
    }

    private static float[] Generate(PatternChannel channel, int size)
    {
        System.Random random = new(channel.Seed);
        float[] values = CloudPattern.Generate(size, channel.Cells, channel.Octaves, random);
        byte[]? crystals = channel.Crystals > 0 ? FrostPattern.Generate(size, channel.Crystals, random) : null;
        for (int i = 0; i < values.Length; i++)
            values[i] = float.Lerp(values[i] * channel.Clouds, 1f, crystals is null ? 0f : crystals[i] / 255f);
        return values;
    }

    /// <param name="bump">The height of white above black, in pixels.</param>
    private static float[][] Normals(float[] heights, int size, float bump)
    {
        float[][] normals = [new float[heights.Length], new float[heights.Length], new float[heights.Length]];
        for (int y = 0; y < size; y++)
        for (int x = 0; x < size; x++)
        {
            // The rows of the file run downwards, and the normal's y upwards.
            float right = heights[y * size + (x + size - 1) % size] - heights[y * size + (x + 1) % size];
            float up = heights[(y + 1) % size * size + x] - heights[(y + size - 1) % size * size + x];
            float scale = 0.5f / MathF.Sqrt((right * right + up * up) * bump * bump + 4f);
            normals[0][y * size + x] = 0.5f + right * bump * scale;
            normals[1][y * size + x] = 0.5f + up * bump * scale;
            normals[2][y * size + x] = 0.5f + 2f * scale;
        }
        return normals;
    }

    private static byte[] Encode(float[][] planes, int width)
    {
        using SKBitmap bitmap = new(
            new SKImageInfo(width, planes[0].Length / width, SKColorType.Rgba8888, SKAlphaType.Unpremul)
        );
        bitmap.Erase(SKColors.Black);
        Span<byte> pixels = bitmap.GetPixelSpan();
        for (int channel = 0; channel < planes.Length; channel++)
        for (int i = 0; i < planes[channel].Length; i++)
            pixels[i * 4 + channel] = (byte)(Math.Clamp(planes[channel][i], 0f, 1f) * 255f + 0.5f);
        using SKPixmap picture = bitmap.PeekPixels();
        using SKData file = picture.Encode(new SKPngEncoderOptions(SKPngEncoderFilterFlags.Sub, zLibLevel: 1))!;
        return file.ToArray();
    }
}
