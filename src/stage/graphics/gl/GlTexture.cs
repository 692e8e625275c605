/*
 * Owns one OpenGL texture object on behalf of a flat texture, a render target, a texture array or
 * a 1x1 fallback. Constructors allocate the storage. Pixels of a Texture2D arrive later through
 * UploadChanges, which compares version numbers and sends only what is out of date, while an
 * array's pixels are sent at construction. Bind attaches the texture to a unit and lets Change
 * rewrite the sampler parameters when they differ from the cached ones. Uploads, mipmap generation
 * and parameter changes act on whatever texture is bound, so each of these paths binds the handle
 * first.
 */
using Silk.NET.OpenGL;
using Stage.Profiling;

namespace Stage.Graphics.Gl;

/// <summary>
/// How a shader samples a texture: normally, without sRGB decoding, with a depth comparison, by layer, or by a
/// direction.
/// </summary>
internal enum Reading
{
    Plain,
    Encoded,
    Compared,
    /// <summary>
    /// Change writes the same parameters for this and for Cubic as for Plain; only Encoded and
    /// Compared alter the texture's state.
    /// </summary>
    Layered,
    Cubic,
}

/// <summary>A GPU texture, with a cache of its sampler settings.</summary>
internal sealed unsafe class GlTexture : GpuCopy
{
    /// <summary>
    /// Compared by value in Bind, so anything that Change writes per use has to be a member here,
    /// or a difference in it would go unnoticed.
    /// </summary>
    private readonly record struct Settings(
        FilterMode Filter,
        TextureWrap WrapU,
        TextureWrap WrapV,
        int Anisotropy,
        float Bias,
        int BaseLevel,
        Reading Reading
    );

    /// <summary>
    /// Change uses these three to turn sRGB decoding off for Reading.Encoded and on again
    /// afterwards.
    /// </summary>
    private const TextureParameterName Decoding = (TextureParameterName)0x8A48;
    private const GLEnum Decode = (GLEnum)0x8A49;
    private const GLEnum SkipDecode = (GLEnum)0x8A4A;

    private readonly GlDevice device;
    private readonly bool hasMipmaps;
    /// <summary>
    /// Counts the full-size level too, so the highest valid level index is one less.
    /// </summary>
    private readonly int levels;
    private readonly TextureTarget target;
    /// <summary>
    /// The parameters last written to the texture object. Null until the first Bind, which
    /// therefore writes them all.
    /// </summary>
    private Settings? settings;
    /// <summary>
    /// Once true it stays true, and the texture keeps its full resolution from then on.
    /// </summary>
    private bool isOnInterface;
    /// <summary>
    /// The owner's version at the last upload. The initial -1 means that nothing was uploaded yet,
    /// and makes UploadChanges send all rows.
    /// </summary>
    private int version = -1;

    public uint Handle { get; }

    /// <summary>For a render target's texture, the framebuffer from which its pixels are read back.</summary>
    public uint Frame;

    private GlTexture(
        GlDevice device,
        TextureFormat format,
        bool linear,
        int width,
        int height,
        bool mipmaps,
        void* pixels,
        bool isCube = false
    )
    {
        this.device = device;
        target = isCube ? TextureTarget.TextureCubeMap : TextureTarget.Texture2D;
        hasMipmaps = mipmaps;
        // The chain runs until the longer side is 1: 256x64 gives 1 + 8 = 9 levels, and 300x200
        // also gives 9, as the logarithm is cut to 8.
        levels = 1 + (mipmaps ? (int)Math.Log2(Math.Max(width, height)) : 0);
        Handle = device.Api.GenTexture();
        device.Live++;
        device.BindTexture(GlDevice.ScratchUnit, Handle, target);
        var (inner, layout, type) = Formats(format, linear);
        // Pixels that are passed in are Color32 whatever the texture's own format is. With null,
        // OpenGL only reserves storage and its content is undefined until something is uploaded or
        // drawn.
        if (pixels is not null)
            (layout, type) = (PixelFormat.Rgba, PixelType.UnsignedByte);
        for (int side = 0; side < (isCube ? 6 : 1); side++)
            device.Api.TexImage2D(Side(side), 0, inner, (uint)width, (uint)height, 0, layout, type, pixels);
    }

    /// <summary>What to call a side of a cube. A flat texture has only the first.</summary>
    public TextureTarget Side(int side) =>
        target == TextureTarget.TextureCubeMap ? TextureTarget.TextureCubeMapPositiveX + side : TextureTarget.Texture2D;

    public GlTexture(GlDevice device, Texture2D owner)
        : this(device, owner.Format, owner.IsLinear, owner.Width, owner.Height, owner.HasMipmaps, null) { }

    public GlTexture(GlDevice device, RenderTexture owner)
        : this(device, owner.Format, owner.IsLinear, owner.Width, owner.Height, owner.HasMipmaps, null, owner.IsCube)
    { }

    /// <summary>
    /// Does not chain to the private constructor, so it has to generate the handle, count it in
    /// Live and bind it itself. The pixels of all layers go up in one call, here and not in
    /// UploadChanges, which takes only a Texture2D.
    /// </summary>
    public GlTexture(GlDevice device, TextureArray owner)
    {
        this.device = device;
        target = TextureTarget.Texture2DArray;
        hasMipmaps = owner.HasMipmaps;
        levels = owner.MipmapCount;
        Handle = device.Api.GenTexture();
        device.Live++;
        device.BindTexture(GlDevice.ScratchUnit, Handle, target);
        var (inner, layout, type) = Formats(TextureFormat.Rgba8, owner.IsLinear);
        fixed (Color32* pixels = owner.Pixels)
            device.Api.TexImage3D(
                target,
                0,
                inner,
                (uint)owner.Width,
                (uint)owner.Height,
                (uint)owner.LayerCount,
                0,
                layout,
                type,
                pixels
            );
        if (hasMipmaps)
            device.Api.GenerateMipmap(target);
    }

    /// <summary>Creates a 1x1 texture. A depth texture holds the far plane.</summary>
    public GlTexture(GlDevice device, Color32 color, bool isDepth, bool isCube = false)
        : this(
            device,
            isDepth ? TextureFormat.Depth24Stencil8 : TextureFormat.Rgba8,
            true,
            1,
            1,
            false,
            isDepth ? null : &color,
            isCube
        )
    {
        if (!isDepth)
            return;
        // The upper 24 bits are depth and the lower 8 are stencil, so this is depth 1.0 with
        // stencil 0. The upload relies on the chained constructor having left the texture bound.
        uint farthest = 0xffffff00;
        device.Api.TexImage2D(
            TextureTarget.Texture2D,
            0,
            InternalFormat.Depth24Stencil8,
            1,
            1,
            0,
            PixelFormat.DepthStencil,
            PixelType.UnsignedInt248,
            &farthest
        );
    }

    /// <summary>
    /// The inner format is how the GPU stores texels; layout and type describe data handed over.
    /// Only Rgb8 and the last case, which takes Rgba8 and whatever is not listed, have an sRGB
    /// variant, so linear has no effect on the others.
    /// </summary>
    public static (InternalFormat Inner, PixelFormat Layout, PixelType Type) Formats(
        TextureFormat format,
        bool linear
    ) =>
        format switch
        {
            TextureFormat.R8 => (InternalFormat.R8, PixelFormat.Red, PixelType.UnsignedByte),
            TextureFormat.Rg8 => (InternalFormat.RG8, PixelFormat.RG, PixelType.UnsignedByte),
            TextureFormat.Rgb8 => (
                linear ? InternalFormat.Rgb8 : InternalFormat.Srgb8,
                PixelFormat.Rgb,
                PixelType.UnsignedByte
            ),
            TextureFormat.R16F => (InternalFormat.R16f, PixelFormat.Red, PixelType.HalfFloat),
            TextureFormat.Rg16F => (InternalFormat.RG16f, PixelFormat.RG, PixelType.HalfFloat),
            TextureFormat.Rgba16F => (InternalFormat.Rgba16f, PixelFormat.Rgba, PixelType.HalfFloat),
            TextureFormat.R32F => (InternalFormat.R32f, PixelFormat.Red, PixelType.Float),
            TextureFormat.Depth24Stencil8 => (
                InternalFormat.Depth24Stencil8,
                PixelFormat.DepthStencil,
                PixelType.UnsignedInt248
            ),
            _ => (linear ? InternalFormat.Rgba8 : InternalFormat.Srgb8Alpha8, PixelFormat.Rgba, PixelType.UnsignedByte),
        };

    /// <summary>Uploads the rows that changed since the last upload.</summary>
    public void UploadChanges(Texture2D owner)
    {
        // An unreadable owner is skipped without recording its version.
        if (version == owner.Version || !owner.IsReadable)
            return;
        using var _ = SlowFrames.Measure("upload of texture", owner.Name);
        // The first upload ignores the dirty range, since the storage has no defined content yet.
        // Later ones clamp it to the texture's height.
        int from = version < 0 ? 0 : Math.Clamp(owner.DirtyFrom, 0, owner.Height);
        int to = version < 0 ? owner.Height : Math.Clamp(owner.DirtyTo, 0, owner.Height);
        // Recorded before the check for an empty range, so that a version without changed rows is
        // not examined again. The range is reset to an empty one: it clamps to from = height and
        // to = 0.
        version = owner.Version;
        (owner.DirtyFrom, owner.DirtyTo) = (int.MaxValue, 0);
        if (to <= from)
            return;
        device.BindTexture(GlDevice.ScratchUnit, Handle);
        uint width = (uint)owner.Width;
        InternalFormat compressed = owner.IsLinear
            ? InternalFormat.CompressedRgbaS3TCDxt5Ext
            : InternalFormat.CompressedSrgbAlphaS3TCDxt5Ext;
        // The compressing branch replaces the whole image, whichever rows changed, and has the
        // driver compress it. The other branch sends only the dirty rows: with width 256 and rows
        // 10 to 14, it sends 4 rows starting at pixel 2560.
        fixed (Color32* pixels = owner.Raw)
            if (owner is { IsCompressed: true, Format: TextureFormat.Rgba8 } && device.Compresses)
                device.Api.TexImage2D(
                    TextureTarget.Texture2D,
                    0,
                    compressed,
                    width,
                    (uint)owner.Height,
                    0,
                    PixelFormat.Rgba,
                    PixelType.UnsignedByte,
                    pixels
                );
            else
                device.Api.TexSubImage2D(
                    TextureTarget.Texture2D,
                    0,
                    0,
                    from,
                    width,
                    (uint)(to - from),
                    PixelFormat.Rgba,
                    PixelType.UnsignedByte,
                    pixels + from * width
                );
        // Smaller levels are derived from level 0, so they are rebuilt after every upload, even
        // one of a single row.
        if (hasMipmaps && device.IsSoftware && !owner.IsCompressed)
            UploadMipmaps(owner);
        else if (hasMipmaps)
            MakeMipmaps();
    }

    /// <summary>
    /// A software driver generates each mipmap with a draw, and waits for all earlier draws before the first.
    /// </summary>
    private void UploadMipmaps(Texture2D owner)
    {
        // Needs the texture still bound from UploadChanges. Each level is specified anew, so it
        // must have the same inner format as level 0.
        InternalFormat inner = Formats(owner.Format, owner.IsLinear).Inner;
        int width = owner.Width;
        int height = owner.Height;
        ReadOnlySpan<Color32> above = owner.Raw;
        for (int level = 1; level < levels; level++)
        {
            // Halve updates width and height to the new level's size, and its result is the source
            // for the next level. The order from large to small therefore matters.
            Color32[] halved = Mipmap.Halve(above, ref width, ref height, owner.HoldsEncodedColors);
            fixed (Color32* pixels = halved)
                device.Api.TexImage2D(
                    TextureTarget.Texture2D,
                    level,
                    inner,
                    (uint)width,
                    (uint)height,
                    0,
                    PixelFormat.Rgba,
                    PixelType.UnsignedByte,
                    pixels
                );
            above = halved;
        }
    }

    /// <summary>
    /// If the base level was raised, the cached settings now hold 0, so the next Bind that wants
    /// dropped levels sees a difference and raises it again.
    /// </summary>
    public void MakeMipmaps()
    {
        device.BindTexture(GlDevice.ScratchUnit, Handle, target);
        // Mipmaps are generated from the base level, so reset that first.
        if (settings is { BaseLevel: > 0 } now)
            Change(now with { BaseLevel = 0 });
        device.Api.GenerateMipmap(target);
    }

    public void Bind(int unit, Texture? owner, Reading reading)
    {
        device.BindTexture(unit, Handle, target);
        // Without an owner, as for a fallback texture, point sampling with neutral values is used.
        Settings wanted =
            owner == null
                ? new(FilterMode.Point, TextureWrap.Repeat, TextureWrap.Repeat, 1, 0f, 0, reading)
                : SettingsOf(owner, reading);
        if (wanted != settings)
            Change(wanted);
    }

    private Settings SettingsOf(Texture owner, Reading reading)
    {
        QualityState quality = device.World.Quality;
        var (anisotropy, bias) = device.SharpnessOf(owner);
        // This lasts, so that a texture that the scene shows too does not change back and forth within a frame.
        isOnInterface |= device.DrawsInterface;
        // Lower quality skips the largest levels: with 9 levels from 256x256 and 2 dropped,
        // sampling starts at 64x64. The limit keeps at least the last level, so a texture without
        // mipmaps always stays at 0.
        int baseLevel = owner is Texture2D && !isOnInterface ? Math.Min(quality.DroppedMipmaps, levels - 1) : 0;
        return new(owner.FilterMode, owner.WrapModeU, owner.WrapModeV, anisotropy, bias, baseLevel, reading);
    }

    /// <summary>
    /// Expects the texture to be bound on the active unit, as both callers ensure.
    /// </summary>
    private void Change(Settings wanted)
    {
        void Set(TextureParameterName name, GLEnum value) => device.Api.TexParameter(target, name, (int)value);
        Set(TextureParameterName.TextureMagFilter, wanted.Filter == FilterMode.Point ? GLEnum.Nearest : GLEnum.Linear);
        // A filter that reads mipmaps is chosen only if they exist, as a texture lacking the
        // levels its filter needs is incomplete and cannot be sampled properly. Only Trilinear
        // blends between two levels.
        Set(
            TextureParameterName.TextureMinFilter,
            (wanted.Filter, hasMipmaps) switch
            {
                (FilterMode.Point, false) => GLEnum.Nearest,
                (FilterMode.Point, true) => GLEnum.NearestMipmapNearest,
                (_, false) => GLEnum.Linear,
                (FilterMode.Trilinear, true) => GLEnum.LinearMipmapLinear,
                _ => GLEnum.LinearMipmapNearest,
            }
        );
        static GLEnum Wrapping(TextureWrap wrap) =>
            wrap switch
            {
                TextureWrap.Repeat => GLEnum.Repeat,
                TextureWrap.Mirror => GLEnum.MirroredRepeat,
                _ => GLEnum.ClampToEdge,
            };
        Set(TextureParameterName.TextureWrapS, Wrapping(wanted.WrapU));
        Set(TextureParameterName.TextureWrapT, Wrapping(wanted.WrapV));
        Set(TextureParameterName.TextureBaseLevel, (GLEnum)wanted.BaseLevel);
        // OpenGL's default maximum is 1000, so the real last level is stated to keep the chain
        // complete.
        Set(TextureParameterName.TextureMaxLevel, (GLEnum)(levels - 1));
        device.Api.TexParameter(target, TextureParameterName.TextureLodBias, wanted.Bias);
        if (device.MaxAnisotropy > 1)
            Set(TextureParameterName.TextureMaxAnisotropy, (GLEnum)wanted.Anisotropy);
        Set(
            TextureParameterName.TextureCompareMode,
            wanted.Reading == Reading.Compared ? GLEnum.CompareRefToTexture : GLEnum.None
        );
        // Decoding is on by default in a new texture, so it is touched only when entering or
        // leaving Encoded. This reads the previous settings, which is why they are replaced last.
        if (wanted.Reading == Reading.Encoded || settings?.Reading == Reading.Encoded)
            Set(Decoding, wanted.Reading == Reading.Encoded ? SkipDecode : Decode);
        settings = wanted;
    }

    protected override void Free()
    {
        // OpenGL may give a deleted handle to a new texture, so the device has to drop what it
        // remembers about this one.
        device.ForgetTexture(Handle);
        device.Api.DeleteTexture(Handle);
        device.Live--;
    }
}
