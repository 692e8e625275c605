using LuaRuntime;
using static FaceShaping.HairProperties;

// Blend shapes, and the colours of skin, hair and beard.
public partial class FSInterface
{
    private static readonly int skinSmoothnessIndex = Shader.PropertyToId("_RoughnessA");
    private static readonly int albedoPropertyIndex = Shader.PropertyToId("_MainTex");
    private static readonly int normalPropertyIndex = Shader.PropertyToId("_BumpMap");
    private static readonly int baseColorPropertyIndex = Shader.PropertyToId("_Color");
    private static readonly Color NoColor = new(-1, -1, -1, -1);

    public int skinDiffuseColorIndex = Shader.PropertyToId("_FashionDiffuseColorA");
    public int skinSpecColorIndex = Shader.PropertyToId("_SpecColor");

    /// <summary>Sets several sliders at once. The three arrays hold the arguments of the other overload.</summary>
    public void SetBlendShapeWeight(SkinnedRenderer renderer, LuaTable table1, LuaTable table2, LuaTable table3)
    {
        int[] zeroed = table1.ToArray<int>();
        int[] set = table2.ToArray<int>();
        int[] values = table3.ToArray<int>();
        for (int i = 0; i < zeroed.Length; i++)
            SetBlendShapeWeight(renderer, zeroed[i], set[i], values[i]);
    }

    /// <summary>
    /// Sets one slider, which owns two opposite shapes: the first gets the weight 0 and the second the value, from 0 to
    /// 100. An index that does not exist is skipped.
    /// </summary>
    public void SetBlendShapeWeight(SkinnedRenderer renderer, int index1, int index2, int value)
    {
        if (renderer.SharedMesh == null)
        {
            var switcher = renderer.GetComponent<CustomLODSwitcher>();
            if (switcher == null || switcher.m_SkinnedMeshRenderer == null)
                return;
            renderer = switcher.m_SkinnedMeshRenderer;
        }
        SetSlider(renderer, index1, index2, value);
    }

    internal static void SetSlider(SkinnedRenderer? renderer, int zeroed, int set, int value)
    {
        if (renderer == null)
            return;
        renderer.SetBlendShapeWeight(zeroed, 0f);
        renderer.SetBlendShapeWeight(set, value);
    }

    /// <summary>Logs each shape whose weights differ. Returns true if the last shape's weights are equal.</summary>
    public bool GetBlendShapeWeightD_Value(SkinnedRenderer renderer1, SkinnedRenderer renderer2)
    {
        bool isEqual = false;
        for (int shape = 0; shape < ShapeCount(renderer1); shape++)
        {
            isEqual = renderer1.GetBlendShapeWeight(shape) == renderer2.GetBlendShapeWeight(shape);
            if (!isEqual)
                DebugLog.Error(
                    $"blendName>>>>>{ShapeName(renderer1, shape)}renderer2+++++{ShapeName(renderer2, shape)}"
                );
        }
        return isEqual;
    }

    public void SetSkinColor(SkinnedRenderer faceR, SkinnedRenderer bodyR, Color color)
    {
        SetColors(faceR, (skinDiffuseColorIndex, color), (skinSpecColorIndex, color));
        SetColors(bodyR, (skinDiffuseColorIndex, color), (skinSpecColorIndex, color));
    }

    public void SetSkinSmoothness(SkinnedRenderer faceR, SkinnedRenderer bodyR, float smoothness)
    {
        SetFloat(faceR, skinSmoothnessIndex, smoothness * 0.8f);
        SetFloat(bodyR, skinSmoothnessIndex, smoothness * 0.8f);
    }

    public void SetHairColor1(SkinnedRenderer hairRenderer, Color color) =>
        SetColors(hairRenderer, (hairDiffuseColor1Index, color), (hairSpecularColor1Index, Highlight(color)));

    public void SetHairColor2(SkinnedRenderer hairRenderer, Color color) =>
        SetColors(hairRenderer, (hairDiffuseColor2Index, color), (hairSpecularColor2Index, Highlight(color)));

    /// <summary>Sets where along the hair, from 0 to 1, each of the two colours is pure.</summary>
    public void SetHairColorFactor(SkinnedRenderer hairRenderer, float value1, float value2)
    {
        using (Edit(hairRenderer))
            WriteFactors(value1, value2, _propery.SetFloat);
    }

    public void SetHairSmoothness(SkinnedRenderer hairRenderer, float value) =>
        SetFloat(hairRenderer, hairSmoothnessIndex, value);

    public void SetBeard(SkinnedRenderer? beardR, Texture albedoTex, Texture normalTex)
    {
        if (!MaterialHas(beardR, albedoPropertyIndex) || !MaterialHas(beardR, normalPropertyIndex))
            return;
        using (Edit(beardR!))
        {
            _propery.SetTexture(albedoPropertyIndex, albedoTex);
            _propery.SetTexture(normalPropertyIndex, normalTex);
        }
    }

    /// <summary>The colour (-1, -1, -1, -1) leaves the beard as it is.</summary>
    public void SetBeardColor(SkinnedRenderer? beardR, Color baseColor)
    {
        if (baseColor != NoColor && MaterialHas(beardR, baseColorPropertyIndex))
            SetColors(beardR!, (baseColorPropertyIndex, baseColor));
    }

    public void SetBeardColor(SkinnedRenderer? beardR, float r, float g, float b, float a) =>
        SetBeardColor(beardR, new Color(r, g, b, a));

    private static Color Highlight(Color color)
    {
        Color.ToHsv(color, out float hue, out float saturation, out float value);
        return Color.FromHsv(
            hue + 10f / 255f,
            MathF.Max(0f, saturation - 30f / 255f),
            MathF.Min(0.9f, value + (1f - value) * 0.3f + 30f / 255f)
        );
    }

    private void SetColors(Renderer renderer, params ReadOnlySpan<(int Id, Color Color)> colors)
    {
        using (Edit(renderer))
            foreach (var (id, color) in colors)
                _propery.SetColor(id, color);
    }

    private void SetFloat(Renderer renderer, int id, float value)
    {
        using (Edit(renderer))
            _propery.SetFloat(id, value);
    }

    private static bool MaterialHas(Renderer? renderer, int id) =>
        renderer != null && renderer.SharedMaterial != null && renderer.SharedMaterial.HasProperty(id);

    private static int ShapeCount(SkinnedRenderer renderer) =>
        renderer.SharedMesh == null ? 0 : renderer.SharedMesh.BlendShapeCount;

    private static string ShapeName(SkinnedRenderer renderer, int shape) =>
        shape < ShapeCount(renderer) ? renderer.SharedMesh!.GetBlendShapeName(shape) : "";
}
