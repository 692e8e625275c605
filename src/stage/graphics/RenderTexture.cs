using Stage.Graphics;

namespace Stage;

/// <summary>A texture that can be drawn into. New ones hold zeros.</summary>
public sealed class RenderTexture : Texture
{
    public RenderTexture(int width, int height, int depthBits = 24, TextureFormat format = TextureFormat.Rgba8, int samples = 1, bool linear = true, bool mipmaps = false)
    {
        (Width, Height) = (Math.Max(1, width), Math.Max(1, height));
        (DepthBits, Format, Samples, IsLinear, HasMipmaps) = (depthBits, format, Math.Max(1, samples), linear, mipmaps);
        WrapMode = TextureWrap.Clamp;
    }

    public TextureFormat Format { get; }
    /// <summary>0 for none; any other number gives 24 bits of depth with 8 of stencil.</summary>
    public int DepthBits { get; }
    public int Samples { get; }
    public bool IsLinear { get; }
    public bool HasMipmaps { get; }

    /// <summary>Taken from the pool, and not yet given back.</summary>
    internal bool IsTemporary { get; set; }
    internal override bool HoldsEncodedColors => !IsLinear && Format is TextureFormat.Rgba8 or TextureFormat.Rgb8;

    /// <summary>It has its memory on the GPU: from the first use until it is released.</summary>
    public bool IsCreated => OnGpu is not null;
    public void Create() => StageHost.Current.Graphics.Device.Create(this);
    /// <summary>Gives the memory back; the next use makes it anew.</summary>
    public void Release() => FreeGpu();

    /// <summary>What <see cref="Texture2D.ReadPixels"/> reads and immediate draws hit; none: the screen.</summary>
    public static RenderTexture? Active
    {
        get => StageHost.Current.Graphics.ActiveTarget;
        set => StageHost.Current.Graphics.ActiveTarget = value;
    }

    /// <summary>A target from the pool. What it holds is left over from others.</summary>
    public static RenderTexture GetTemporary(int width, int height, int depthBits = 0, TextureFormat format = TextureFormat.Rgba8, int samples = 1) =>
        StageHost.Current.Graphics.Targets.Take(width, height, depthBits, format, samples);
    public static void ReleaseTemporary(RenderTexture? target) => StageHost.Current.Graphics.Targets.Return(target);
}
