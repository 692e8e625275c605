using System.Runtime.InteropServices;
using Stage.Graphics;

namespace Stage;

/// <summary>A texture whose pixels are kept in memory and uploaded to the GPU when it is drawn.</summary>
public sealed partial class Texture2D : Texture
{
    private Color32[] pixels = [];

    public Texture2D(
        int width,
        int height,
        TextureFormat format = TextureFormat.Rgba8,
        bool mipmaps = true,
        bool linear = false
    )
    {
        Format = format;
        HasMipmaps = mipmaps;
        IsLinear = linear;
        Resize(width, height);
    }

    /// <summary>Takes over the pixels, bottom row first.</summary>
    private Texture2D(int width, int height, Color32[] pixels)
    {
        CheckSize(width, height);
        (Width, Height) = (width, height);
        HasMipmaps = true;
        this.pixels = pixels;
    }

    public TextureFormat Format { get; }

    [Authored]
    public bool HasMipmaps { get; private set; }

    /// <summary>True if the pixels are linear data, which sampling does not convert from sRGB.</summary>
    [Authored]
    public bool IsLinear { get; private set; }

    /// <summary>False after <see cref="Apply"/> has discarded the CPU copy of the pixels.</summary>
    public bool IsReadable { get; private set; } = true;

    /// <summary>
    /// True if the GPU copy is block-compressed to a quarter of the size, where the driver supports that.
    /// </summary>
    public bool IsCompressed { get; private set; }

    internal override bool HoldsEncodedColors => !IsLinear && Format is TextureFormat.Rgba8 or TextureFormat.Rgb8;
    private protected override bool IsMipmapped => HasMipmaps;

    public static Texture2D White => StageHost.Current.Graphics.BuiltIn.White;
    public static Texture2D Black => StageHost.Current.Graphics.BuiltIn.Black;
    public static Texture2D LinearGray => StageHost.Current.Graphics.BuiltIn.LinearGray;

    /// <summary>A flat normal map.</summary>
    public static Texture2D FlatNormals => StageHost.Current.Graphics.BuiltIn.FlatNormals;

    /// <summary>The range of rows that changed since the last upload.</summary>
    internal int DirtyFrom;
    internal int DirtyTo = int.MaxValue;

    /// <summary>Changes the size and clears all pixels.</summary>
    public void Resize(int width, int height)
    {
        CheckSize(width, height);
        FreeGpu();
        Width = width;
        Height = height;
        pixels = new Color32[width * height];
        IsReadable = true;
    }

    /// <summary>Compresses the GPU copy, with some loss of colour quality. The CPU copy is unchanged.</summary>
    public void Compress()
    {
        if (!IsReadable)
            throw new InvalidOperationException($"{Name} has given its pixels away.");
        IsCompressed = true;
        FreeGpu();
    }

    /// <summary>Four bytes a pixel, red first, whatever the format.</summary>
    public byte[] GetRawData() => MemoryMarshal.AsBytes(Raw).ToArray();

    public void LoadRawData(byte[] data)
    {
        if (data.Length != Raw.Length * 4)
            throw new ArgumentException($"{data.Length} bytes for a texture of {Raw.Length * 4}.");
        data.CopyTo(MemoryMarshal.AsBytes(Raw));
    }

    public Color32[] GetPixels32() => Raw.ToArray();

    public void SetPixels32(Color32[] colors)
    {
        if (colors.Length != Width * Height)
            throw new ArgumentException($"{colors.Length} pixels for a texture of {Width * Height}.");
        colors.CopyTo(Raw);
    }

    /// <summary>The pixels for writing in place, bottom row first.</summary>
    public Span<Color32> Raw =>
        IsReadable ? pixels : throw new InvalidOperationException($"{Name} has given its pixels away.");

    public Color[] GetPixels(int x, int y, int width, int height)
    {
        if ((uint)width > (uint)Width || (uint)height > (uint)Height)
            throw new ArgumentException("The block is larger than the texture.");
        Color[] block = new Color[width * height];
        for (int row = 0; row < height; row++)
        for (int column = 0; column < width; column++)
            block[row * width + column] = Raw[Index(x + column, y + row)];
        return block;
    }

    public Color[] GetPixels() => GetPixels(0, 0, Width, Height);

    public void SetPixels(int x, int y, int width, int height, Color[] colors)
    {
        if (colors.Length < width * height || x < 0 || y < 0 || x + width > Width || y + height > Height)
            throw new ArgumentException("The block does not fit the texture or its colours.");
        for (int row = 0; row < height; row++)
        for (int column = 0; column < width; column++)
            Raw[(y + row) * Width + x + column] = colors[row * width + column];
    }

    public void SetPixels(Color[] colors) => SetPixels(0, 0, Width, Height, colors);

    /// <summary>Returns a pixel. Coordinates outside the texture follow its wrap mode.</summary>
    public Color GetPixel(int x, int y) => Raw[Index(x, y)];

    public void SetPixel(int x, int y, Color color) => Raw[Index(x, y)] = color;

    private int Index(int x, int y) => Wrapped(y, Height, WrapModeV) * Width + Wrapped(x, Width, WrapModeU);

    private static int Wrapped(int at, int size, TextureWrap wrap)
    {
        if ((uint)at < (uint)size)
            return at;
        if (wrap == TextureWrap.Clamp)
            return Maths.Clamp(at, 0, size - 1);
        if (wrap == TextureWrap.MirrorOnce)
            return Math.Min(at < 0 ? -1 - at : at, size - 1);
        int period = wrap == TextureWrap.Mirror ? size * 2 : size;
        at = (at % period + period) % period;
        return at < size ? at : period - 1 - at;
    }

    /// <summary>Samples with bilinear filtering; (0, 0) is the texture's lower left corner.</summary>
    public Color GetPixelBilinear(float u, float v)
    {
        float x = u * Width - 0.5f;
        float y = v * Height - 0.5f;
        int left = (int)MathF.Floor(x);
        int low = (int)MathF.Floor(y);
        Color below = Color.Lerp(GetPixel(left, low), GetPixel(left + 1, low), x - left);
        return Color.Lerp(below, Color.Lerp(GetPixel(left, low + 1), GetPixel(left + 1, low + 1), x - left), y - low);
    }

    /// <summary>Marks the pixels for upload.</summary>
    /// <param name="forgetPixels">Uploads now and discards the CPU copy, which can then no longer be read.</param>
    public void Apply(bool mipmaps = true, bool forgetPixels = false)
    {
        ApplyRows(0, Height);
        if (!forgetPixels)
            return;
        StageHost.Current.Graphics.Device.Upload(this);
        (pixels, IsReadable) = ([], false);
    }

    /// <summary>Marks only a range of rows for upload.</summary>
    public void ApplyRows(int first, int count)
    {
        Version++;
        (DirtyFrom, DirtyTo) = (Math.Min(DirtyFrom, first), Math.Max(DirtyTo, first + count));
    }

    internal override Texture2D Copy()
    {
        Texture2D copy = CopyMembersTo(new Texture2D(Width, Height, Format));
        Raw.CopyTo(copy.Raw);
        return copy;
    }

    internal override long MemoryBytes => base.MemoryBytes + SizeOfPixels(4);

    /// <summary>Copies from the render target that is active, or from the screen.</summary>
    public void ReadPixels(Rect source, int toX, int toY)
    {
        GraphicsWorld graphics = StageHost.Current.Graphics;
        RenderTexture from = RenderTexture.Active != null ? RenderTexture.Active : graphics.Screen;
        int x = Maths.Clamp((int)source.X, 0, from.Width);
        int y = Maths.Clamp((int)source.Y, 0, from.Height);
        int width = Math.Min((int)source.Width, Math.Min(from.Width - x, Width - toX));
        int height = Math.Min((int)source.Height, Math.Min(from.Height - y, Height - toY));
        if (width < 1 || height < 1 || toX < 0 || toY < 0)
            return;
        Color32[] read = graphics.Device.Read(from, x, y, width, height);
        for (int row = 0; row < height; row++)
            read.AsSpan(row * width, width).CopyTo(Raw[((toY + row) * Width + toX)..]);
    }
}
