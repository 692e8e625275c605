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

/// <summary>What shaders sample. The first row of pixels is the lowest.</summary>
public abstract class Texture : StageObject
{
    /// <summary>No driver is asked for a longer side.</summary>
    private protected const int Largest = 16384;

    /// <summary>Nor for more pixels.</summary>
    private const int MostPixels = 8192 * 8192;

    public int Width { get; private protected set; }
    public int Height { get; private protected set; }
    public Vector2 TexelSize => new(1f / Width, 1f / Height);

    public FilterMode FilterMode { get; set; } = FilterMode.Bilinear;

    /// <summary>Sets both directions.</summary>
    public TextureWrap WrapMode
    {
        get => WrapModeU;
        set => WrapModeU = WrapModeV = value;
    }
    public TextureWrap WrapModeU { get; set; }
    public TextureWrap WrapModeV { get; set; }
    public int Anisotropy { get; set; } = 1;

    /// <summary>Below zero finer levels are sampled than the distance asks for, above it coarser ones.</summary>
    public float MipmapBias { get; set; }

    /// <summary>The whole picture counts as one.</summary>
    public int MipmapCount => IsMipmapped ? 1 + int.Log2(Math.Max(Width, Height)) : 1;

    /// <summary>Of all textures that are alive; sizes in bytes.</summary>
    public static int TextureCount => ObjectTable.OfType<Texture>().Count();
    public static long TotalTextureMemory => ObjectTable.OfType<Texture>().Sum(MemorySize.Of);

    /// <summary>Of those that have a copy on the GPU.</summary>
    public static long CurrentTextureMemory =>
        ObjectTable.OfType<Texture>().Where(texture => texture.OnGpu is not null).Sum(MemorySize.Of);

    /// <summary>Grows with each change of the pixels, so that the copy on the GPU knows when it is old.</summary>
    internal int Version;
    internal GpuCopy? OnGpu;

    /// <summary>Sampling decodes its colours.</summary>
    internal abstract bool HoldsEncodedColors { get; }
    private protected abstract bool IsMipmapped { get; }

    internal override void TearDown() => FreeGpu();

    private protected static bool IsPossible(int width, int height) =>
        width is >= 1 and <= Largest && height is >= 1 and <= Largest && width * height <= MostPixels;

    private protected static void CheckSize(int width, int height)
    {
        if (!IsPossible(width, height))
            throw new ArgumentException(
                $"No texture has {width} x {height} pixels: 1 to {Largest} each way, and {MostPixels} in all."
            );
    }

    private protected void FreeGpu()
    {
        OnGpu?.Dispose();
        OnGpu = null;
    }
}
