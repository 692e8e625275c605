using Stage.Graphics;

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
    /// <summary>Below zero finer levels are sampled than the distance asks for, above it coarser ones.</summary>
    public float MipmapBias { get; set; }
    public Vector2 TexelSize => new(1f / Width, 1f / Height);

    /// <summary>Grows with each change of the pixels, so that the copy on the GPU knows when it is old.</summary>
    internal int Version;
    internal GpuCopy? OnGpu;
    /// <summary>Sampling decodes its colours.</summary>
    internal abstract bool HoldsEncodedColors { get; }

    internal override void TearDown() => FreeGpu();
    private protected void FreeGpu() { OnGpu?.Dispose(); OnGpu = null; }
}
