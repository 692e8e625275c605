namespace Stage;

/// <summary>
/// A texture that can be drawn into. New ones hold zeros, and so does one whose size or layout was changed.
/// </summary>
public sealed class RenderTexture : Texture
{
    /// <param name="linear">
    /// It holds values. Otherwise eight bits hold colours, encoded when written and decoded when sampled.
    /// </param>
    public RenderTexture(
        int width,
        int height,
        int depthBits = 24,
        TextureFormat format = TextureFormat.Rgba8,
        int samples = 1,
        bool linear = false,
        bool mipmaps = false
    )
    {
        Resize(width, height);
        DepthBits = depthBits;
        Format = format;
        Samples = samples;
        IsLinear = linear;
        HasMipmaps = mipmaps;
        WrapMode = TextureWrap.Clamp;
    }

    public TextureFormat Format
    {
        get;
        set => Change(ref field, value == TextureFormat.Rgb8 ? TextureFormat.Rgba8 : value);
    }

    /// <summary>0 for none; any other number gives 24 bits of depth with 8 of stencil.</summary>
    public int DepthBits
    {
        get;
        set => Change(ref field, value);
    }

    /// <summary>More than the driver has count as its most.</summary>
    public int Samples
    {
        get;
        set => Change(ref field, Math.Max(1, value));
    }
    public bool IsLinear
    {
        get;
        set => Change(ref field, value);
    }

    /// <summary>The smaller levels follow what is drawn by themselves.</summary>
    public bool HasMipmaps
    {
        get;
        set => Change(ref field, value);
    }

    /// <summary>At least one pixel each way.</summary>
    public void Resize(int width, int height)
    {
        (width, height) = (Math.Max(1, width), Math.Max(1, height));
        CheckSize(width, height);
        if ((width, height) != (Width, Height))
            Release();
        (Width, Height) = (width, height);
    }

    private void Change<T>(ref T setting, T value)
    {
        if (!EqualityComparer<T>.Default.Equals(setting, value))
            Release();
        setting = value;
    }

    /// <summary>It has its memory on the GPU: from the first use until it is released.</summary>
    public bool IsCreated => OnGpu is not null;

    public void Create() => StageHost.Current.Graphics.Device.Create(this);

    /// <summary>Gives the memory back; the next use makes it anew.</summary>
    public void Release() => FreeGpu();

    /// <summary>
    /// What <see cref="Texture2D.ReadPixels"/> reads and executed command buffers begin with; none: the screen.
    /// </summary>
    public static RenderTexture? Active
    {
        get => StageHost.Current.Graphics.ActiveTarget;
        set => StageHost.Current.Graphics.ActiveTarget = value;
    }

    /// <summary>A target from the pool. What it holds is left over from others.</summary>
    public static RenderTexture GetTemporary(
        int width,
        int height,
        int depthBits = 0,
        TextureFormat format = TextureFormat.Rgba8,
        int samples = 1,
        bool linear = false
    ) => StageHost.Current.Graphics.Targets.Take(width, height, depthBits, format, samples, linear);

    public static void ReleaseTemporary(RenderTexture? target) => StageHost.Current.Graphics.Targets.Return(target);

    /// <summary>Taken from the pool, and not yet given back.</summary>
    internal bool IsTemporary { get; set; }
    internal override bool HoldsEncodedColors => !IsLinear && Format == TextureFormat.Rgba8;
    private protected override bool IsMipmapped => HasMipmaps;
}
