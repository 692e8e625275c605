using Stage.Graphics;
using Stage.Profiling;

namespace Stage;

public enum FilterMode
{
    Point,
    Bilinear,
    Trilinear,
}

public enum TextureWrap
{
    Repeat,
    Clamp,
    Mirror,
    MirrorOnce,
}

public enum TextureFormat
{
    Rgba8,
    R8,
    Rg8,
    Rgb8,
    R16F,
    Rg16F,
    Rgba16F,
    R32F,
    Depth24Stencil8,
}

/// <summary>The base of textures. The first row of pixels is the bottom one.</summary>
public abstract class Texture : StageObject
{
    /// <summary>The maximum width and height.</summary>
    private protected const int MaxSize = 16384;

    /// <summary>The maximum number of pixels.</summary>
    private const int MaxPixels = 8192 * 8192;

    public int Width { get; private protected set; }
    public int Height { get; private protected set; }

    /// <summary>
    /// 1, except for a <see cref="TextureArray"/> and the six sides of a cube, which shaders read in other ways.
    /// </summary>
    public virtual int LayerCount => 1;
    public Vector2 TexelSize => new(1f / Width, 1f / Height);

    public FilterMode FilterMode { get; set; } = FilterMode.Bilinear;

    /// <summary>Sets the wrap mode of both directions.</summary>
    public TextureWrap WrapMode
    {
        get => WrapModeU;
        set => WrapModeU = WrapModeV = value;
    }
    public TextureWrap WrapModeU { get; set; }
    public TextureWrap WrapModeV { get; set; }
    public int Anisotropy { get; set; } = 1;

    /// <summary>Negative values select sharper mipmap levels, positive values blurrier ones.</summary>
    public float MipmapBias { get; set; }

    /// <summary>The number of mipmap levels, including the full-size one.</summary>
    public int MipmapCount => IsMipmapped ? 1 + int.Log2(Math.Max(Width, Height)) : 1;

    /// <summary>The number of live textures. The memory figures below are in bytes.</summary>
    public static int TextureCount => ObjectTable.OfType<Texture>().Count();
    public static long TotalTextureMemory => ObjectTable.OfType<Texture>().Sum(texture => texture.MemoryBytes);

    /// <summary>The memory of the textures that are uploaded to the GPU.</summary>
    public static long CurrentTextureMemory =>
        ObjectTable.OfType<Texture>().Where(texture => texture.OnGpu is not null).Sum(texture => texture.MemoryBytes);

    /// <summary>Incremented whenever the pixels change, so that the GPU copy can be updated.</summary>
    internal int Version;
    internal GpuCopy? OnGpu;

    /// <summary>True if the texture is sRGB, so that sampling decodes it.</summary>
    internal abstract bool HoldsEncodedColors { get; }
    private protected abstract bool IsMipmapped { get; }

    internal override void TearDown() => FreeGpu();

    /// <summary>The size of one layer or one sample, with its mipmaps.</summary>
    private protected long SizeOfPixels(int bytesEach) => (long)Width * Height * bytesEach * (IsMipmapped ? 4 : 3) / 3;

    private protected static bool IsPossible(int width, int height) =>
        width is >= 1 and <= MaxSize && height is >= 1 and <= MaxSize && width * height <= MaxPixels;

    /// <summary>Throws if a texture cannot have this size.</summary>
    public static void CheckSize(int width, int height)
    {
        if (!IsPossible(width, height))
            throw new ArgumentException(
                $"No texture has {width} x {height} pixels: 1 to {MaxSize} each way, and {MaxPixels} in all."
            );
    }

    private protected void FreeGpu()
    {
        OnGpu?.Dispose();
        OnGpu = null;
    }
}
