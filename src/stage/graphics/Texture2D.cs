using SkiaSharp;
using Stage.Graphics;

namespace Stage;

/// <summary>Pixels in memory, copied to the GPU when drawn.</summary>
public sealed class Texture2D : Texture
{
    private Color32[] pixels;

    public Texture2D(int width, int height, TextureFormat format = TextureFormat.Rgba8, bool mipmaps = true, bool linear = false)
    {
        if (width < 1 || height < 1) throw new ArgumentOutOfRangeException(nameof(width), "A texture has at least one pixel.");
        (Width, Height, Format, HasMipmaps, IsLinear) = (width, height, format, mipmaps, linear);
        pixels = new Color32[width * height];
    }

    public TextureFormat Format { get; }
    [Authored] public bool HasMipmaps { get; private set; }
    /// <summary>The pixels hold values, not colours: sampling does not convert them.</summary>
    [Authored] public bool IsLinear { get; private set; }
    /// <summary>False once <see cref="Apply"/> was told to forget the pixels.</summary>
    public bool IsReadable { get; private set; } = true;

    internal override bool HoldsEncodedColors => !IsLinear && Format is TextureFormat.Rgba8 or TextureFormat.Rgb8;

    public static Texture2D White => StageHost.Current.Graphics.BuiltIn.White;
    public static Texture2D Black => StageHost.Current.Graphics.BuiltIn.Black;
    public static Texture2D LinearGray => StageHost.Current.Graphics.BuiltIn.LinearGray;

    /// <summary>The rows that changed since the GPU's copy was made.</summary>
    internal int DirtyFrom, DirtyTo = int.MaxValue;

    public Color32[] GetPixels32() => (Color32[])Raw.ToArray();
    public void SetPixels32(Color32[] colors)
    {
        if (colors.Length != Width * Height) throw new ArgumentException($"{colors.Length} pixels for a texture of {Width * Height}.");
        colors.CopyTo(Raw);
    }

    /// <summary>Lowest row first, for writing in place.</summary>
    public Span<Color32> Raw => IsReadable ? pixels : throw new InvalidOperationException($"{Name} has given its pixels away.");

    public Color[] GetPixels(int x, int y, int width, int height)
    {
        Color[] block = new Color[width * height];
        for (int row = 0; row < height; row++)
            for (int column = 0; column < width; column++) block[row * width + column] = Raw[Index(x + column, y + row)];
        return block;
    }
    public Color[] GetPixels() => GetPixels(0, 0, Width, Height);

    public void SetPixels(int x, int y, int width, int height, Color[] colors)
    {
        if (colors.Length < width * height || x < 0 || y < 0 || x + width > Width || y + height > Height) throw new ArgumentException("The block does not fit the texture or its colours.");
        for (int row = 0; row < height; row++)
            for (int column = 0; column < width; column++) Raw[(y + row) * Width + x + column] = colors[row * width + column];
    }
    public void SetPixels(Color[] colors) => SetPixels(0, 0, Width, Height, colors);

    /// <summary>Places outside wrap as the texture does.</summary>
    public Color GetPixel(int x, int y) => Raw[Index(x, y)];
    public void SetPixel(int x, int y, Color color) => Raw[Index(x, y)] = color;

    private int Index(int x, int y) => Wrapped(y, Height) * Width + Wrapped(x, Width);
    private int Wrapped(int at, int size)
    {
        if ((uint)at < (uint)size) return at;
        if (WrapMode == TextureWrap.Clamp) return Maths.Clamp(at, 0, size - 1);
        if (WrapMode == TextureWrap.MirrorOnce) return Math.Min(at < 0 ? -1 - at : at, size - 1);
        int period = WrapMode == TextureWrap.Mirror ? size * 2 : size;
        at = (at % period + period) % period;
        return at < size ? at : period - 1 - at;
    }

    /// <summary>Blends the four pixels around a place; (0, 0) is the texture's lower left corner.</summary>
    public Color GetPixelBilinear(float u, float v)
    {
        float x = u * Width - 0.5f, y = v * Height - 0.5f;
        int left = (int)MathF.Floor(x), low = (int)MathF.Floor(y);
        Color below = Color.Lerp(GetPixel(left, low), GetPixel(left + 1, low), x - left);
        return Color.Lerp(below, Color.Lerp(GetPixel(left, low + 1), GetPixel(left + 1, low + 1), x - left), y - low);
    }

    /// <summary>Makes changed pixels visible.</summary>
    /// <param name="forgetPixels">Frees the memory here once the GPU has them; they can no longer be read.</param>
    public void Apply(bool mipmaps = true, bool forgetPixels = false)
    {
        ApplyRows(0, Height);
        if (!forgetPixels) return;
        StageHost.Current.Graphics.Device.Upload(this);
        (pixels, IsReadable) = ([], false);
    }

    /// <summary>Makes changed rows visible and leaves the others alone.</summary>
    public void ApplyRows(int first, int count)
    {
        Version++;
        (DirtyFrom, DirtyTo) = (Math.Min(DirtyFrom, first), Math.Max(DirtyTo, first + count));
    }

    /// <summary>Reads PNG, JPEG or another common picture; false when the bytes are none.</summary>
    public static bool TryDecode(byte[] file, out Texture2D? texture)
    {
        texture = null;
        using SKCodec? codec = SKCodec.Create(new MemoryStream(file));
        // No format packs more pixels into a byte: such a head lies, and is not worth the memory.
        if (codec is null || (long)codec.Info.Width * codec.Info.Height > 8300L * file.Length) return false;
        SKImageInfo info = new(codec.Info.Width, codec.Info.Height, SKColorType.Rgba8888, SKAlphaType.Unpremul);
        byte[] rows = new byte[info.BytesSize];
        unsafe
        {
            fixed (byte* start = rows)
                if (codec.GetPixels(info, (nint)start) is not (SKCodecResult.Success or SKCodecResult.IncompleteInput)) return false;
        }
        Texture2D decoded = new(info.Width, info.Height);
        Flip(System.Runtime.InteropServices.MemoryMarshal.Cast<byte, Color32>(rows), decoded.Raw, info.Width);
        texture = decoded;
        return true;
    }

    public byte[] EncodeToPng() => Encode(SKEncodedImageFormat.Png, 100);
    public byte[] EncodeToJpg(int quality = 75) => Encode(SKEncodedImageFormat.Jpeg, quality);

    private unsafe byte[] Encode(SKEncodedImageFormat format, int quality)
    {
        Color32[] rows = new Color32[Width * Height];
        Flip(Raw, rows, Width);
        bool opaque = format == SKEncodedImageFormat.Jpeg || Format == TextureFormat.Rgb8;
        fixed (Color32* start = rows)
        {
            using SKPixmap map = new(new SKImageInfo(Width, Height, SKColorType.Rgba8888, opaque ? SKAlphaType.Opaque : SKAlphaType.Unpremul), (nint)start);
            using SKData data = map.Encode(format, quality) ?? throw new InvalidOperationException($"{Name} cannot be written as {format}.");
            return data.ToArray();
        }
    }

    /// <summary>Files begin with the highest row.</summary>
    private static void Flip(ReadOnlySpan<Color32> from, Span<Color32> to, int width)
    {
        for (int at = 0; at < from.Length; at += width) from.Slice(at, width).CopyTo(to[(from.Length - width - at)..]);
    }

    /// <summary>Copies from the render target that is active, or from the screen.</summary>
    public void ReadPixels(Rect source, int toX, int toY)
    {
        GraphicsWorld graphics = StageHost.Current.Graphics;
        RenderTexture from = RenderTexture.Active != null ? RenderTexture.Active : graphics.Screen;
        int x = Maths.Clamp((int)source.X, 0, from.Width), y = Maths.Clamp((int)source.Y, 0, from.Height);
        int width = Math.Min((int)source.Width, Math.Min(from.Width - x, Width - toX)), height = Math.Min((int)source.Height, Math.Min(from.Height - y, Height - toY));
        if (width < 1 || height < 1) return;
        Color32[] read = graphics.Device.Read(from, x, y, width, height);
        for (int row = 0; row < height; row++) read.AsSpan(row * width, width).CopyTo(Raw[((toY + row) * Width + toX)..]);
    }
}
