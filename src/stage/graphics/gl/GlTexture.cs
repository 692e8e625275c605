using Silk.NET.OpenGL;

namespace Stage.Graphics.Gl;

/// <summary>A texture on the GPU, with the sampling settings it was last given.</summary>
internal sealed unsafe class GlTexture : GpuCopy
{
    private readonly GlDevice device;
    private readonly bool hasMipmaps;
    private readonly int levels;
    private (FilterMode Filter, TextureWrap Wrap, int Anisotropy, int BaseLevel, bool Compares) settings = ((FilterMode)(-1), default, 0, 0, false);
    private int version = -1;

    public uint Handle { get; }
    /// <summary>Set where the texture is a target's: what reads its pixels back.</summary>
    public uint Frame;

    private GlTexture(GlDevice device, TextureFormat format, bool linear, int width, int height, bool mipmaps, void* pixels)
    {
        this.device = device;
        hasMipmaps = mipmaps;
        levels = 1 + (mipmaps ? (int)Math.Log2(Math.Max(width, height)) : 0);
        Handle = device.Api.GenTexture();
        device.Live++;
        device.BindTexture(GlDevice.Scratch, TextureTarget.Texture2D, Handle);
        var (inner, layout, type) = Formats(format, linear);
        if (pixels is not null) (layout, type) = (PixelFormat.Rgba, PixelType.UnsignedByte);
        device.Api.TexImage2D(TextureTarget.Texture2D, 0, inner, (uint)width, (uint)height, 0, layout, type, pixels);
        if (mipmaps) device.Api.GenerateMipmap(TextureTarget.Texture2D);
    }

    public GlTexture(GlDevice device, Texture2D owner) : this(device, owner.Format, owner.IsLinear, owner.Width, owner.Height, owner.HasMipmaps, null) { }
    public GlTexture(GlDevice device, RenderTexture owner) : this(device, owner.Format, owner.IsLinear, owner.Width, owner.Height, owner.HasMipmaps, null) { }
    /// <summary>A single pixel; as depth it is the farthest.</summary>
    public GlTexture(GlDevice device, Color32 color, bool isDepth) : this(device, isDepth ? TextureFormat.Depth24Stencil8 : TextureFormat.Rgba8, true, 1, 1, false, isDepth ? null : &color)
    {
        if (!isDepth) return;
        uint farthest = 0xffffff00;
        device.Api.TexImage2D(TextureTarget.Texture2D, 0, InternalFormat.Depth24Stencil8, 1, 1, 0, PixelFormat.DepthStencil, PixelType.UnsignedInt248, &farthest);
    }

    private static (InternalFormat, PixelFormat, PixelType) Formats(TextureFormat format, bool linear) => format switch
    {
        TextureFormat.R8 => (InternalFormat.R8, PixelFormat.Red, PixelType.UnsignedByte),
        TextureFormat.Rg8 => (InternalFormat.RG8, PixelFormat.RG, PixelType.UnsignedByte),
        TextureFormat.Rgb8 => (linear ? InternalFormat.Rgb8 : InternalFormat.Srgb8, PixelFormat.Rgb, PixelType.UnsignedByte),
        TextureFormat.R16F => (InternalFormat.R16f, PixelFormat.Red, PixelType.HalfFloat),
        TextureFormat.Rg16F => (InternalFormat.RG16f, PixelFormat.RG, PixelType.HalfFloat),
        TextureFormat.Rgba16F => (InternalFormat.Rgba16f, PixelFormat.Rgba, PixelType.HalfFloat),
        TextureFormat.R32F => (InternalFormat.R32f, PixelFormat.Red, PixelType.Float),
        TextureFormat.Depth24Stencil8 => (InternalFormat.Depth24Stencil8, PixelFormat.DepthStencil, PixelType.UnsignedInt248),
        _ => (linear ? InternalFormat.Rgba8 : InternalFormat.Srgb8Alpha8, PixelFormat.Rgba, PixelType.UnsignedByte),
    };

    /// <summary>Takes over what changed since the last time.</summary>
    public void Follow(Texture2D owner)
    {
        if (version == owner.Version || !owner.IsReadable) return;
        int from = version < 0 ? 0 : Math.Clamp(owner.DirtyFrom, 0, owner.Height), to = version < 0 ? owner.Height : Math.Clamp(owner.DirtyTo, 0, owner.Height);
        version = owner.Version;
        (owner.DirtyFrom, owner.DirtyTo) = (int.MaxValue, 0);
        if (to <= from) return;
        device.BindTexture(GlDevice.Scratch, TextureTarget.Texture2D, Handle);
        fixed (Color32* pixels = owner.Raw)
            device.Api.TexSubImage2D(TextureTarget.Texture2D, 0, 0, from, (uint)owner.Width, (uint)(to - from), PixelFormat.Rgba, PixelType.UnsignedByte, pixels + from * owner.Width);
        if (hasMipmaps) device.Api.GenerateMipmap(TextureTarget.Texture2D);
    }

    public void Bind(int unit, Texture? owner, bool compares)
    {
        device.BindTexture(unit, TextureTarget.Texture2D, Handle);
        QualityState quality = device.World.Quality;
        int anisotropy = owner == null || !hasMipmaps || quality.Anisotropic == AnisotropicFiltering.Disable ? 1
            : Math.Clamp(Math.Max(owner.Anisotropy, quality.MinAnisotropy), 1, Math.Min(quality.MaxAnisotropy, device.MaxAnisotropy));
        int baseLevel = owner is Texture2D ? Math.Min(quality.DroppedMipmaps, levels - 1) : 0;
        var wanted = owner == null ? (FilterMode.Point, TextureWrap.Repeat, 1, 0, compares) : (owner.FilterMode, owner.WrapMode, anisotropy, baseLevel, compares);
        if (wanted == settings) return;
        settings = wanted;
        void set(TextureParameterName name, GLEnum value) => device.Api.TexParameter(TextureTarget.Texture2D, name, (int)value);
        var (filter, wrap, _, _, _) = wanted;
        set(TextureParameterName.TextureMagFilter, filter == FilterMode.Point ? GLEnum.Nearest : GLEnum.Linear);
        set(TextureParameterName.TextureMinFilter, (filter, hasMipmaps) switch
        {
            (FilterMode.Point, false) => GLEnum.Nearest, (FilterMode.Point, true) => GLEnum.NearestMipmapNearest,
            (_, false) => GLEnum.Linear, (FilterMode.Trilinear, true) => GLEnum.LinearMipmapLinear, _ => GLEnum.LinearMipmapNearest,
        });
        GLEnum wrapping = wrap switch { TextureWrap.Repeat => GLEnum.Repeat, TextureWrap.Mirror => GLEnum.MirroredRepeat, _ => GLEnum.ClampToEdge };
        set(TextureParameterName.TextureWrapS, wrapping);
        set(TextureParameterName.TextureWrapT, wrapping);
        set(TextureParameterName.TextureBaseLevel, (GLEnum)baseLevel);
        set(TextureParameterName.TextureMaxLevel, (GLEnum)(levels - 1));
        if (device.MaxAnisotropy > 1) set((TextureParameterName)0x84FE, (GLEnum)anisotropy);
        set(TextureParameterName.TextureCompareMode, compares ? GLEnum.CompareRefToTexture : GLEnum.None);
    }

    protected override void Free()
    {
        device.Unbind(Handle);
        device.Api.DeleteTexture(Handle);
        device.Live--;
    }
}
