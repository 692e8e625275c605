namespace Stage;

/// <summary>
/// A texture that can be rendered to. It is cleared to zero when created and when its size or format changes.
/// </summary>
public sealed class RenderTexture : Texture
{
    /// <param name="linear">
    /// True to store linear data. Otherwise an 8-bit target is sRGB: encoded on write and decoded when sampled.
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

    /// <summary>0 means no depth buffer; any other number gives 24 bits of depth and 8 of stencil.</summary>
    public int DepthBits
    {
        get;
        set => Change(ref field, value);
    }

    /// <summary>The multisampling count. It is clamped to what the driver supports.</summary>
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

    public bool HasMipmaps
    {
        get;
        set => Change(ref field, value);
    }

    /// <summary>
    /// Whether mipmaps are updated when the texture is shown after a change, or only by <see cref="GenerateMipmaps"/>.
    /// </summary>
    public bool AutoMipmaps { get; set; } = true;

    /// <summary>
    /// Whether it is a cube: six square sides that a shader reads through a <c>samplerCube</c>, by a direction in the
    /// world. <see cref="Camera.RenderCube"/> draws them, and so does a camera that has it as its target.
    /// </summary>
    public bool IsCube
    {
        get;
        set
        {
            Change(ref field, value);
            Resize(Width, Height);
        }
    }
    public override int LayerCount => IsCube ? 6 : 1;

    /// <summary>Updates the mipmaps now, if it has any.</summary>
    public void GenerateMipmaps() => StageHost.Current.Graphics.Device.GenerateMipmaps(this);

    /// <summary>Lets all shaders read it as the global property of this name.</summary>
    public void SetGlobalProperty(string name) => Shader.SetGlobalTexture(name, this);

    /// <summary>Changes the size, to at least one pixel each way. A cube's sides are as high as they are wide.</summary>
    public void Resize(int width, int height)
    {
        (width, height) = (Math.Max(1, width), Math.Max(1, IsCube ? width : height));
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

    /// <summary>True while it has GPU memory, from its first use until it is released.</summary>
    public bool IsCreated => OnGpu is not null;

    public void Create() => StageHost.Current.Graphics.Device.Create(this);

    /// <summary>Frees the GPU memory. The next use allocates it again.</summary>
    public void Release() => FreeGpu();

    /// <summary>
    /// The target that <see cref="Texture2D.ReadPixels"/> reads and that executed command buffers start with. Null
    /// means the screen.
    /// </summary>
    public static RenderTexture? Active
    {
        get => StageHost.Current.Graphics.ActiveTarget;
        set => StageHost.Current.Graphics.ActiveTarget = value;
    }

    /// <summary>Takes a target from the pool. Its contents are undefined.</summary>
    public static RenderTexture GetTemporary(
        int width,
        int height,
        int depthBits = 0,
        TextureFormat format = TextureFormat.Rgba8,
        int samples = 1,
        bool linear = false
    ) => StageHost.Current.Graphics.Targets.Take(width, height, depthBits, format, samples, linear);

    public static void ReleaseTemporary(RenderTexture? target) => StageHost.Current.Graphics.Targets.Return(target);

    /// <summary>True while it is taken from the pool.</summary>
    internal bool IsTemporary { get; set; }
    internal override bool HoldsEncodedColors => !IsLinear && Format == TextureFormat.Rgba8;
    private protected override bool IsMipmapped => HasMipmaps;

    /// <summary>The copy is empty.</summary>
    internal override RenderTexture Copy() => CopyMembersTo(new RenderTexture(Width, Height));

    internal override long MemoryBytes => base.MemoryBytes + Samples * BytesOfOneSample;

    internal long BytesOfOneSample =>
        LayerCount
            * SizeOfPixels(
                Format switch
                {
                    TextureFormat.R8 => 1,
                    TextureFormat.Rg8 or TextureFormat.R16F => 2,
                    TextureFormat.Rgba16F => 8,
                    _ => 4,
                }
            )
        + (DepthBits > 0 ? 4L * Width * Height : 0);
}
