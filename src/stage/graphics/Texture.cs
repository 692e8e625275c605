namespace Stage;

public enum FilterMode { Point, Bilinear, Trilinear }
public enum TextureWrap { Repeat, Clamp, Mirror, MirrorOnce }
public enum TextureFormat { Rgba8, R8, Rg8, Rgb8, R16F, Rg16F, Rgba16F, R32F, Depth24Stencil8 }

/// <summary>What shaders sample. The first row of pixels is the lowest.</summary>
public abstract class Texture : StageObject
{
    public virtual int Width { get; private protected set; }
    public virtual int Height { get; private protected set; }
    public FilterMode FilterMode { get; set; } = FilterMode.Bilinear;
    public TextureWrap WrapMode { get; set; } = TextureWrap.Repeat;
    public int Anisotropy { get; set; } = 1;
    public Vector2 TexelSize => new(1f / Width, 1f / Height);

    /// <summary>Grows with each change of the pixels, so that the copy on the GPU knows when it is old.</summary>
    internal int Version;
}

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
    public bool HasMipmaps { get; }
    /// <summary>The pixels hold values, not colours: sampling does not convert them.</summary>
    public bool IsLinear { get; }

    public static Texture2D White => Graphics.BuiltIn.White;
    public static Texture2D Black => Graphics.BuiltIn.Black;
    public static Texture2D LinearGray => Graphics.BuiltIn.LinearGray;

    public Color32[] GetPixels32() => (Color32[])pixels.Clone();
    public void SetPixels32(Color32[] colors)
    {
        if (colors.Length != pixels.Length) throw new ArgumentException($"{colors.Length} pixels for a texture of {pixels.Length}.");
        pixels = (Color32[])colors.Clone();
    }
    internal Span<Color32> Raw => pixels;
    public Color GetPixel(int x, int y) => throw new NotImplementedException();
    public void SetPixel(int x, int y, Color color) => throw new NotImplementedException();
    public Color GetPixelBilinear(float u, float v) => throw new NotImplementedException();

    /// <summary>Makes changed pixels visible.</summary>
    public void Apply(bool mipmaps = true, bool forgetPixels = false) => Version++;

    /// <summary>Reads PNG or JPEG bytes; false when they are neither.</summary>
    public static bool TryDecode(byte[] file, out Texture2D? texture) => throw new NotImplementedException();
    public byte[] EncodeToPng() => throw new NotImplementedException();
    public byte[] EncodeToJpg(int quality = 75) => throw new NotImplementedException();
    /// <summary>Copies from the render target that is active, or from the screen.</summary>
    public void ReadPixels(Rect source, int toX, int toY) => throw new NotImplementedException();
}

/// <summary>A texture that can be drawn into. New ones hold zeros.</summary>
public sealed class RenderTexture : Texture
{
    public RenderTexture(int width, int height, int depthBits = 24, TextureFormat format = TextureFormat.Rgba8, int samples = 1, bool linear = true)
    {
        (Width, Height) = (Math.Max(1, width), Math.Max(1, height));
        (DepthBits, Format, Samples, IsLinear) = (depthBits, format, samples, linear);
        WrapMode = TextureWrap.Clamp;
    }

    public TextureFormat Format { get; }
    public int DepthBits { get; }
    public int Samples { get; }
    public bool IsLinear { get; }
    public bool IsCreated => throw new NotImplementedException();
    public void Release() => throw new NotImplementedException();

    public static RenderTexture? Active { get; set; }
    public static RenderTexture GetTemporary(int width, int height, int depthBits = 0, TextureFormat format = TextureFormat.Rgba8) => throw new NotImplementedException();
    public static void ReleaseTemporary(RenderTexture target) => throw new NotImplementedException();
}

/// <summary>A rectangle of a texture, with a pivot and a border that stays unstretched.</summary>
public sealed class Sprite : StageObject
{
    /// <param name="pivot">In fractions of the rectangle.</param>
    /// <param name="border">Left, bottom, right, top in pixels.</param>
    public static Sprite Create(Texture2D texture, Rect rect, Vector2 pivot, float pixelsPerUnit = 100f, Vector4 border = default) =>
        new() { Texture = texture, Rect = rect, Pivot = pivot, PixelsPerUnit = pixelsPerUnit, Border = border };

    public Texture2D Texture { get; set; } = null!;
    public Rect Rect { get; set; }
    public Vector2 Pivot { get; set; } = new(0.5f, 0.5f);
    public float PixelsPerUnit { get; set; } = 100f;
    public Vector4 Border { get; set; }
}
