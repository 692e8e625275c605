/// <summary>
/// Dyes costumes. The dyes go into each renderer's property block, so characters that share a material can differ.
/// </summary>
public partial class FashionInterface
{
    [PerHost]
    private static FashionInterface? instance;

    /// <summary>The shader property of each part: three dyes, the skin colour and the glow.</summary>
    private readonly List<int> diffuseColorIndex =
    [
        Shader.PropertyToId("_FashionDiffuseColorR"),
        Shader.PropertyToId("_FashionDiffuseColorG"),
        Shader.PropertyToId("_FashionDiffuseColorB"),
        Shader.PropertyToId("_FashionDiffuseColorA"),
        Shader.PropertyToId("_EmissionColor"),
    ];
    private readonly PropertyBlock _propery = new();
    private readonly Color DefaultColor = Color.White;

    public static FashionInterface Instance => instance ??= new();

    /// <summary>Dyes a part, from 0 to 4. The brightness scales red, green and blue, also beyond 1.</summary>
    public void SetFashionColor(SkinnedRenderer bodyR, int part, Color color, float brightness = 1f)
    {
        int id = diffuseColorIndex[part];
        using (new BlockEdit(bodyR, _propery))
            _propery.SetColor(id, (color * brightness).WithAlpha(color.A));
    }

    /// <summary>Takes an HTML colour. A text that cannot be parsed gives white.</summary>
    public void SetFashionColor(SkinnedRenderer bodyR, int part, string hexcolor, float brightness = 1f) =>
        SetFashionColor(bodyR, part, Color.TryParseHtml(hexcolor, out Color color) ? color : Color.White, brightness);

    /// <summary>Takes an HTML colour. A text that cannot be parsed gives transparent black.</summary>
    public void SetFashionColorByHtmlColor(SkinnedRenderer bodyR, int part, string htmlColor, float brightness = 1f) =>
        SetFashionColor(bodyR, part, Color.TryParseHtml(htmlColor, out Color color) ? color : Color.Clear, brightness);

    /// <summary>Returns the block's value, or the material's if the renderer's block is entirely empty.</summary>
    public Color GetFashionColor(SkinnedRenderer bodyR, int part)
    {
        int id = diffuseColorIndex[part];
        bodyR.GetPropertyBlock(_propery);
        if (!_propery.IsEmpty)
            return _propery.GetColor(id);
        SceneMaterial? material = bodyR.SharedMaterial;
        return material != null && material.HasProperty(id) ? material.GetColor(id) : DefaultColor;
    }

    /// <summary>Returns "RRGGBBAA", or "" if the part is not dyed.</summary>
    public string GetFashionHexColor(SkinnedRenderer bodyR, int part)
    {
        Color color = GetFashionColor(bodyR, part);
        return color == Color.White || color == Color.Clear ? "" : ColorToHex(color);
    }

    private static string ColorToHex(Color color) => color.ToHtml();
}
