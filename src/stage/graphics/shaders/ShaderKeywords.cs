namespace Stage.Graphics;

/// <summary>
/// The keywords that a shader declares. A variant is a bit mask of the enabled ones. MaxKeywords are set by materials
/// or globally. Some are derived from the draw call, so that a surface only pays for the features it uses: a software
/// rasterizer executes both sides of every branch.
/// </summary>
internal sealed class ShaderKeywords
{
    private const int MaxKeywords = 62;
    private const ulong Skinned = 1ul << 63;
    private const ulong Clipped = 1ul << 62;

    /// <summary>A keyword like "HAS_BumpMap" is enabled when the draw has that texture.</summary>
    private const string Has = "HAS";

    /// <summary>
    /// A keyword like "ENCODED_MainTex" is enabled when that texture is sampled without sRGB decoding; the shader then
    /// decodes it if needed.
    /// </summary>
    public const string Encoded = "ENCODED";

    /// <summary>
    /// A keyword like "USES_Character" is enabled when the draw's value of that property is neither zero nor black.
    /// </summary>
    private const string Uses = "USES";

    /// <summary>Switched on by materials, and by draws whose level of detail changes.</summary>
    private const string Fade = "LOD_FADE_CROSSFADE";

    /// <summary>Keywords that a shader has without declaring them.</summary>
    public static readonly string[] OfEveryShader = ["SKINNED", "CLIPPED"];

    private readonly List<string> names = [];
    private readonly List<(ulong Bit, int Texture, bool IfEncoded)> ofTextures = [];
    private readonly List<(ulong Bit, int Property)> ofValues = [];
    private ulong shadows;
    private ulong softShadows;
    private ulong nearLights;
    private ulong fades;
    private ulong lightPictures;

    public void Declare(IEnumerable<string> keywords)
    {
        foreach (string name in keywords.Except(names).ToArray())
        {
            if (names.Count == MaxKeywords)
                throw new FormatException($"A shader has at most {MaxKeywords} keywords.");
            ulong bit = 1ul << names.Count;
            names.Add(name);
            if (name == "SUN_SHADOWS")
                shadows = bit;
            else if (name == "SOFT_SHADOWS")
                softShadows = bit;
            else if (name == "NEAR_LIGHTS")
                nearLights = bit;
            else if (name == Fade)
                fades = bit;
            else if (name == "LIGHT_PICTURES")
                lightPictures = bit;
            else if (name.Split('_', 2) is [Uses, var property])
                ofValues.Add((bit, Shader.PropertyToId("_" + property)));
            else if (name.Split('_', 2) is [Has or Encoded, var texture] parts)
                ofTextures.Add((bit, Shader.PropertyToId("_" + texture), parts[0] == Encoded));
        }
    }

    /// <summary>Whether the shader can dither a surface in and out.</summary>
    public bool CanFade => fades != 0;

    /// <summary>Returns the bits of the keywords that are in the set.</summary>
    public ulong Among(HashSet<string> on)
    {
        ulong variant = 0;
        for (int i = 0; i < names.Count; i++)
            if (on.Contains(names[i]))
                variant |= 1ul << i;
        return variant;
    }

    /// <summary>The inverse of <see cref="Names"/>.</summary>
    public ulong Named(HashSet<string> on) =>
        Among(on) | (on.Contains("SKINNED") ? Skinned : 0) | (on.Contains("CLIPPED") ? Clipped : 0);

    /// <summary>Returns the bits that are derived from the draw call.</summary>
    /// <param name="standard">The declared properties with their defaults.</param>
    /// <param name="readsEncoded">True if the driver is faster when it does not decode sRGB textures.</param>
    public ulong Of(in DrawCall call, Dictionary<int, (Vector4 Vector, string? Texture)> standard, bool readsEncoded)
    {
        ulong variant = (call.Bones is null ? 0 : Skinned) | (call.Clip is null ? 0 : Clipped);
        if (call.Light.Shadows != LightShadows.None)
            variant |= shadows;
        if (call.Light.Shadows == LightShadows.Soft)
            variant |= softShadows;
        if (call.Light.Near != 0)
            variant |= nearLights;
        if (call.Light.HasPicture)
            variant |= lightPictures;
        if (call.LodFade != 0f)
            variant |= fades;
        foreach (var (bit, id, ifEncoded) in ofTextures)
        {
            Texture? texture = call.OwnTexture(id);
            if (texture != null && (!ifEncoded || readsEncoded && texture.HoldsEncodedColors))
                variant |= bit;
        }
        foreach (var (bit, id) in ofValues)
            if (call.OwnVector(id, standard.GetValueOrDefault(id).Vector) is not { X: 0f, Y: 0f, Z: 0f })
                variant |= bit;
        return variant;
    }

    public IEnumerable<string> Names(ulong variant)
    {
        foreach (string name in names.Where((_, i) => (variant >> i & 1) != 0))
            yield return name;
        if ((variant & Skinned) != 0)
            yield return "SKINNED";
        if ((variant & Clipped) != 0)
            yield return "CLIPPED";
    }
}
