namespace Stage.Graphics;

/// <summary>
/// The keywords that a shader declares; a variant is one bit for each that is on. Most are switched by materials or for
/// everybody. Some follow from the draw, so that a surface pays only for what it has: a processor that draws runs both
/// sides of every branch.
/// </summary>
internal sealed class ShaderKeywords
{
    private const int Most = 62;
    private const ulong Skinned = 1ul << 63;
    private const ulong Clipped = 1ul << 62;

    /// <summary>"HAS_BumpMap": the draw brings that texture.</summary>
    private const string Has = "HAS";

    /// <summary>
    /// "ENCODED_MainTex": that texture is read as it is stored, and the shader decodes it if it must.
    /// </summary>
    public const string Encoded = "ENCODED";

    private readonly List<string> names = [];
    private readonly List<(ulong Bit, int Texture, bool IfEncoded)> ofTextures = [];
    private ulong shadows;
    private ulong softShadows;
    private ulong nearLights;

    public void Declare(IEnumerable<string> keywords)
    {
        foreach (string name in keywords.Except(names).ToArray())
        {
            if (names.Count == Most)
                throw new FormatException($"A shader has at most {Most} keywords.");
            ulong bit = 1ul << names.Count;
            names.Add(name);
            if (name == "SUN_SHADOWS")
                shadows = bit;
            else if (name == "SOFT_SHADOWS")
                softShadows = bit;
            else if (name == "NEAR_LIGHTS")
                nearLights = bit;
            else if (name.Split('_', 2) is [Has or Encoded, var texture] parts)
                ofTextures.Add((bit, Shader.PropertyToId("_" + texture), parts[0] == Encoded));
        }
    }

    /// <summary>The bits of those in the set.</summary>
    public ulong Among(HashSet<string> on)
    {
        ulong variant = 0;
        for (int i = 0; i < names.Count; i++)
            if (on.Contains(names[i]))
                variant |= 1ul << i;
        return variant;
    }

    /// <summary>The bits that follow from what is drawn.</summary>
    /// <param name="readsEncoded">The driver does better without decoding the colours of textures.</param>
    public ulong Of(in DrawCall call, bool readsEncoded)
    {
        ulong variant = (call.Bones is null ? 0 : Skinned) | (call.Clip is null ? 0 : Clipped);
        if (call.Light.Shadows != LightShadows.None)
            variant |= shadows;
        if (call.Light.Shadows == LightShadows.Soft)
            variant |= softShadows;
        if (call.Light.Near != 0)
            variant |= nearLights;
        foreach (var (bit, id, ifEncoded) in ofTextures)
        {
            Texture? texture = call.OwnTexture(id);
            if (texture != null && (!ifEncoded || readsEncoded && texture.HoldsEncodedColors))
                variant |= bit;
        }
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
