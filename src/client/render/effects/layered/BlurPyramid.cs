namespace OrxPostProcess;

/// <summary>What the layered blurs and the fast depth of field share.</summary>
internal static class BlurPyramid
{
    /// <summary>
    /// From the circle of confusion to a sample's weight (x and y) and to the kernel's size (z and w).
    /// </summary>
    public static readonly int CoCParams = Shader.PropertyToId("_CoCParams");

    /// <summary>From the circle of confusion to the share of the coarser layer (x and y).</summary>
    public static readonly int CoCParamsUp = Shader.PropertyToId("_CoCParamsUp");

    /// <summary>The blur radius in pixels. The layer tables are tuned for a frame that is 1080 pixels high.</summary>
    public static float Radius(float strength, float maxRadius, int height, float largest) =>
        Maths.Clamp(strength * maxRadius * (0.875f * maxRadius + 0.125f) * (largest * height / 1080f), 0f, largest);

    /// <summary>The radius at which a sample has its full weight in a layer that covers the given band.</summary>
    public static float FullWeightRadius(float radius, float lastMax, float max) =>
        MathF.Min(max, MathF.Max(radius, lastMax * 1.1f + 0.5f));

    /// <summary>The value of <see cref="CoCParamsUp"/> for the last draw, which mixes with the sharp frame.</summary>
    public static Vector4 FinalBlend(float radius, float blendMax) =>
        new(radius / MathF.Min(blendMax, radius), 0, 0, 0);

    /// <summary>The property ids of one render target for each layer: the prefix, then the layer's number.</summary>
    public static int[] TargetIds(string prefix, int layers) =>
        [.. Enumerable.Range(0, layers).Select(layer => Shader.PropertyToId(prefix + layer))];

    public static TextureFormat SelectFormat(TextureFormat primary, TextureFormat secondary) =>
        SystemInfo.SupportsRenderTextureFormat(primary) ? primary
        : SystemInfo.SupportsRenderTextureFormat(secondary) ? secondary
        : TextureFormat.Rgba8;
}
