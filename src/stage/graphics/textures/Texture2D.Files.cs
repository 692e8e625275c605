using SkiaSharp;

namespace Stage;

// Reading and writing image files.
public sealed partial class Texture2D
{
    /// <summary>Decodes PNG, JPEG or another common format. Returns false if the bytes are not an image.</summary>
    /// <param name="allowTruncated">Accepts a file that ends early, and leaves its missing rows empty.</param>
    public static bool TryDecode(byte[] file, out Texture2D? texture, bool allowTruncated = true)
    {
        texture = null;
        // From a .NET stream, a damaged offset would make the library throw inside native code, which ends the process.
        using SKData data = SKData.CreateCopy(file);
        using SKCodec? codec = SKCodec.Create(data);
        if (codec is null || !IsPossible(codec.Info.Width, codec.Info.Height))
            return false;
        // No format compresses this well, so the header is corrupt. Do not allocate memory for it.
        if ((long)codec.Info.Width * codec.Info.Height > 8300L * file.Length)
            return false;
        SKImageInfo info = new(codec.Info.Width, codec.Info.Height, SKColorType.Rgba8888, SKAlphaType.Unpremul);
        Color32[] pixels = new Color32[info.Width * info.Height];
        unsafe
        {
            fixed (Color32* start = pixels)
            {
                SKCodecResult result = codec.GetPixels(info, (nint)start);
                if (result != SKCodecResult.Success && !(allowTruncated && result == SKCodecResult.IncompleteInput))
                    return false;
            }
        }
        Flip(pixels, info.Width);
        texture = new(info.Width, info.Height, pixels);
        return true;
    }

    /// <summary>
    /// Replaces the size and pixels with those of an image file. Returns false and changes nothing if the bytes are not
    /// an image.
    /// </summary>
    public bool LoadImage(byte[] file)
    {
        using var _ = Profiling.SlowFrames.Measure("picture", Name);
        if (!TryDecode(file, out Texture2D? read))
            return false;
        Resize(read!.Width, read.Height);
        read.Raw.CopyTo(Raw);
        DestroyNow(read);
        return true;
    }

    public byte[] EncodeToPng() => Encode(SKEncodedImageFormat.Png, 100);

    public byte[] EncodeToJpg(int quality = 75) => Encode(SKEncodedImageFormat.Jpeg, quality);

    private unsafe byte[] Encode(SKEncodedImageFormat format, int quality)
    {
        Color32[] rows = Raw.ToArray();
        Flip(rows, Width);
        bool opaque = format == SKEncodedImageFormat.Jpeg || Format == TextureFormat.Rgb8;
        fixed (Color32* start = rows)
        {
            using SKPixmap map = new(
                new SKImageInfo(
                    Width,
                    Height,
                    SKColorType.Rgba8888,
                    opaque ? SKAlphaType.Opaque : SKAlphaType.Unpremul
                ),
                (nint)start
            );
            using SKData data =
                map.Encode(format, quality)
                ?? throw new InvalidOperationException($"{Name} cannot be written as {format}.");
            return data.ToArray();
        }
    }

    /// <summary>Reverses the row order, because image files begin with the top row.</summary>
    private static void Flip(Span<Color32> pixels, int width)
    {
        Span<Color32> kept = new Color32[width];
        for (int low = 0, high = pixels.Length - width; low < high; low += width, high -= width)
        {
            pixels.Slice(low, width).CopyTo(kept);
            pixels.Slice(high, width).CopyTo(pixels[low..]);
            kept.CopyTo(pixels[high..]);
        }
    }

    [Assets.AssetLoader]
    private static Texture2D Load(string name, byte[] bytes) =>
        TryDecode(bytes, out Texture2D? texture)
            ? texture!
            : throw new InvalidDataException("The picture cannot be read.");
}
