namespace FaceShaping;

/// <summary>
/// The properties of the hair shader, which are written both into property blocks and into materials.
/// </summary>
internal static class HairProperties
{
    public static readonly int hairDiffuseColor1Index = Shader.PropertyToId("_Color1");
    public static readonly int hairDiffuseColor2Index = Shader.PropertyToId("_Color2");
    public static readonly int hairColor1Factor = Shader.PropertyToId("_Color1Factor");
    public static readonly int hairColor2Factor = Shader.PropertyToId("_Color2Factor");
    public static readonly int hairSmoothnessIndex = Shader.PropertyToId("_GlossMapScale");
    public static readonly int hairSpecularColor1Index = Shader.PropertyToId("_SpecularColor1");
    public static readonly int hairSpecularColor2Index = Shader.PropertyToId("_SpecularColor2");
    public static readonly int hairColorFactorSize = Shader.PropertyToId("_ColorFactorSize");

    /// <summary>Writes where the two colours lie. Close values are pushed apart, so that they always blend.</summary>
    public static void WriteFactors(float value1, float value2, Action<int, float> write)
    {
        bool isReversed = value1 > value2;
        float push =
            MathF.Abs(value1 - value2) > 0.015f ? 0f
            : isReversed ? 0.01f
            : -0.01f;
        write(hairColor1Factor, value1 + push);
        write(hairColor2Factor, value2 - push);
        write(hairColorFactorSize, isReversed ? 1f : 0f);
    }
}
