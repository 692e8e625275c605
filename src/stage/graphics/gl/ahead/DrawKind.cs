using System.Text.Json;
using System.Text.Json.Serialization;

namespace Stage.Graphics.Gl;

/// <summary>
/// All that decides about the machine code which a driver makes for a draw. Draws that differ only in their values, their
/// pictures and their geometry are of one kind.
/// </summary>
/// <param name="Shader">The shader's own name.</param>
/// <param name="Keywords">All that are on for this draw.</param>
/// <param name="Encodes">The shader outputs sRGB colours, as for the UI.</param>
/// <param name="Target">Null stands for the screen.</param>
/// <param name="Textures">By the names of their uniforms. Where one is missing, a fallback is sampled.</param>
internal sealed record DrawKind(
    string Shader,
    int Pass,
    string[] Keywords,
    VertexParts Vertices,
    RenderState State,
    bool IsClipped,
    bool Encodes,
    TextureKind? Target,
    TextureKind? Second,
    TextureKind? Depth,
    Dictionary<string, TextureKind> Textures
)
{
    private static readonly JsonSerializerOptions Short = new()
    {
        DefaultIgnoreCondition = JsonIgnoreCondition.WhenWritingDefault,
    };

    /// <summary>One line of JSON. Equal kinds have equal lines.</summary>
    public override string ToString() => JsonSerializer.Serialize(this, Short);

    /// <summary>Returns null if the line is damaged.</summary>
    public static DrawKind? Parse(string line)
    {
        try
        {
            return JsonSerializer.Deserialize<DrawKind>(line) is { Shader: not null, Keywords: not null } kind
                ? kind with
                {
                    Textures = kind.Textures ?? [],
                }
                : null;
        }
        catch (JsonException)
        {
            return null;
        }
    }
}

/// <summary>What a draw's vertices consist of. Positions are not mentioned.</summary>
[Flags]
internal enum VertexParts
{
    Canvas = 1,
    Quads = 2,
    CustomData = 4,
    Normals = 8,
    Tangents = 16,
    Colors = 32,
    Uv = 64,
    Uv2 = 128,
    Bones = 256,
    Uv3 = 512,
    Uv4 = 1024,
}

/// <summary>What the machine code depends on in a texture that a draw samples or draws to.</summary>
internal sealed record TextureKind(TextureSort Sort, TextureFormat Format, bool IsLinear, bool HasMipmaps)
{
    public bool IsCompressed { get; init; }

    /// <summary>The width is no power of two.</summary>
    public bool IsOddWide { get; init; }
    public bool IsOddHigh { get; init; }
    public FilterMode Filter { get; init; }
    public TextureWrap WrapU { get; init; }
    public TextureWrap WrapV { get; init; }

    /// <summary>The bias that the texture is sampled with, which also depends on the quality.</summary>
    public float MipmapBias { get; init; }
    public bool HasDepth { get; init; }
    public int Samples { get; init; }

    public static TextureKind OfSampled(Texture texture, float mipmapBias)
    {
        var (sort, format, isLinear) = texture switch
        {
            Texture2D picture => (TextureSort.Picture, picture.Format, picture.IsLinear),
            TextureArray layers => (TextureSort.Layers, TextureFormat.Rgba8, layers.IsLinear),
            RenderTexture { IsCube: true } cube => (TextureSort.Cube, cube.Format, cube.IsLinear),
            _ => (TextureSort.Target, ((RenderTexture)texture).Format, ((RenderTexture)texture).IsLinear),
        };
        return new(sort, format, isLinear, texture.MipmapCount > 1)
        {
            IsCompressed = texture is Texture2D { IsCompressed: true },
            IsOddWide = !int.IsPow2(texture.Width),
            IsOddHigh = !int.IsPow2(texture.Height),
            Filter = texture.FilterMode,
            WrapU = texture.WrapModeU,
            WrapV = texture.WrapModeV,
            MipmapBias = mipmapBias,
        };
    }

    public static TextureKind OfTarget(RenderTexture target) =>
        new(TextureSort.Target, target.Format, target.IsLinear, target.HasMipmaps)
        {
            HasDepth = target.DepthBits > 0,
            Samples = target.Samples,
        };

    /// <summary>Creates a small texture of this kind.</summary>
    public Texture Create()
    {
        int width = IsOddWide ? 12 : 8;
        int height = IsOddHigh ? 12 : 8;
        Texture texture = Sort switch
        {
            TextureSort.Target => new RenderTexture(
                width,
                height,
                HasDepth ? 24 : 0,
                Format,
                Samples,
                IsLinear,
                HasMipmaps
            ),
            TextureSort.Cube => new RenderTexture(width, width, 0, Format, 1, IsLinear, HasMipmaps) { IsCube = true },
            TextureSort.Layers => new TextureArray(new(width, height, Format, HasMipmaps, IsLinear), 1, 1),
            _ => new Texture2D(width, height, Format, HasMipmaps, IsLinear),
        };
        if (IsCompressed)
            ((Texture2D)texture).Compress();
        (texture.FilterMode, texture.WrapModeU, texture.WrapModeV) = (Filter, WrapU, WrapV);
        return texture;
    }
}

internal enum TextureSort
{
    Picture,
    Target,
    Layers,
    Cube,
}
