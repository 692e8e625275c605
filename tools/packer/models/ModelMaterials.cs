using Stage;
using Stage.Content;
using Gltf = SharpGLTF.Schema2;

namespace Packer;

/// <summary>Converts the materials of one glTF model to "Stage/Lit", with their textures.</summary>
/// <param name="newAsset">Gives an unused path for an asset, from its name in the model or else a fallback.</param>
internal sealed class ModelMaterials(
    AssetCompiler compiler,
    Func<string?, string, SourceFile> newAsset,
    List<PackedAsset> assets
)
{
    private const long TransparentQueue = 3000;

    private readonly Dictionary<int, string> materials = [];
    private readonly Dictionary<(Gltf.Texture, string), string> textures = [];

    /// <summary>Converts a material when it is first asked for. Null stands for the default material.</summary>
    public string PathOf(Gltf.Material? material)
    {
        if (materials.TryGetValue(material?.LogicalIndex ?? -1, out string? path))
            return path;
        SourceFile file = newAsset(material?.Name, "Material");
        ContentRecord fields = Written.Record((MaterialContent.ShaderField, "Stage/Lit"));
        if (material is not null)
            fields.AddRange(
                Written.Record([
                    .. Surface(material).Concat(Transparency(material)).Where(field => field.Item2 is not null),
                ])
            );
        assets.AddRange(MaterialCompiler.Material(compiler, file, fields));
        return materials[material?.LogicalIndex ?? -1] = file.Name;
    }

    private IEnumerable<(string, object?)> Surface(Gltf.Material material)
    {
        if ((material.FindChannel("BaseColor") ?? material.FindChannel("Diffuse")) is { } color)
        {
            yield return ("_Color", ModelSpace.Color(color.Color));
            yield return ("_MainTex", Texture(color, isLinear: false));
        }
        if (material.FindChannel("MetallicRoughness") is { } metal)
        {
            // Their map has the metal in blue and the roughness in green; ours the metal in red and the gloss in alpha.
            float roughness = metal.GetFactor("RoughnessFactor");
            string? map = Texture(
                metal,
                isLinear: true,
                p => new(p.B, 0, 0, (byte)(255 - p.G * roughness)),
                $"{roughness}"
            );
            yield return ("_Metallic", metal.GetFactor("MetallicFactor"));
            yield return ("_Glossiness", map is null ? 1f - roughness : 1f);
            yield return ("_MetallicGlossMap", map);
        }
        if (material.FindChannel("Normal") is { Texture: not null } normal)
        {
            yield return ("_BumpMap", Texture(normal, isLinear: true));
            yield return ("_BumpScale", normal.GetFactor("NormalScale"));
        }
        if (material.FindChannel("Occlusion") is { } occlusion)
            yield return ("_OcclusionMap", Texture(occlusion, isLinear: true, p => new(p.R, p.R, p.R, 255)));
        if (material.FindChannel("Emissive") is { } emission)
        {
            yield return ("_EmissionColor", ModelSpace.Color(emission.Color));
            yield return ("_EmissionMap", Texture(emission, isLinear: false));
        }
        if (material.DoubleSided)
            yield return ("_Cull", 0f);
    }

    private static (string, object?)[] Transparency(Gltf.Material material) =>
        material.Alpha switch
        {
            Gltf.AlphaMode.MASK => [("Keywords", new[] { "_ALPHATEST_ON" }), ("_Cutoff", material.AlphaCutoff)],
            Gltf.AlphaMode.BLEND =>
            [
                ("_SrcBlend", (long)Stage.Graphics.BlendFactor.SrcAlpha),
                ("_DstBlend", (long)Stage.Graphics.BlendFactor.OneMinusSrcAlpha),
                ("_ZWrite", 0f),
                (nameof(SceneMaterial.RenderQueue), TransparentQueue),
            ],
            _ => [],
        };

    /// <summary>Returns the path of a channel's texture, or null if it has none.</summary>
    /// <param name="variant">Tells apart different repackings of one texture for one channel.</param>
    private string? Texture(
        Gltf.MaterialChannel channel,
        bool isLinear,
        Func<Color32, Color32>? repack = null,
        string variant = ""
    )
    {
        // The shader reads all maps with the first texture coordinates, so one that needs others would be misplaced.
        if (channel.TextureCoordinate != 0 || channel.Texture is not { PrimaryImage: { } image } texture)
            return null;
        if (textures.TryGetValue((texture, channel.Key + variant), out string? path))
            return path;
        byte[] bytes = image.Content.Content.ToArray();
        if (!Texture2D.TryDecode(bytes, out Texture2D? pixels))
            throw new ContentException($"The model's picture {image.LogicalIndex} cannot be read.");
        if (repack is not null)
        {
            Texture2D repacked = new(pixels!.Width, pixels.Height);
            repacked.SetPixels32([.. pixels.GetPixels32().Select(repack)]);
            bytes = repacked.EncodeToPng();
        }
        bool isPoint = texture.Sampler?.MagFilter == Gltf.TextureInterpolationFilter.NEAREST;
        ContentRecord fields = Written.Record(
            (nameof(Texture2D.HasMipmaps), true),
            (nameof(Texture2D.IsLinear), isLinear),
            (nameof(Texture2D.FilterMode), (long)(isPoint ? FilterMode.Point : FilterMode.Trilinear)),
            (nameof(Texture2D.WrapModeU), (long)Wrap(texture.Sampler?.WrapS)),
            (nameof(Texture2D.WrapModeV), (long)Wrap(texture.Sampler?.WrapT))
        );
        SourceFile file = newAsset(image.Name, channel.Key);
        assets.Add(AssetCompiler.Pack(file, typeof(Texture2D), fields, bytes));
        return textures[(texture, channel.Key + variant)] = file.Name;
    }

    private static TextureWrap Wrap(Gltf.TextureWrapMode? mode) =>
        mode switch
        {
            Gltf.TextureWrapMode.CLAMP_TO_EDGE => TextureWrap.Clamp,
            Gltf.TextureWrapMode.MIRRORED_REPEAT => TextureWrap.Mirror,
            _ => TextureWrap.Repeat,
        };
}
