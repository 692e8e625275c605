namespace Stage;

/// <summary>
/// A list of shader variants to compile ahead of time, so that their first draw does not stall a frame.
/// </summary>
public sealed class ShaderVariantCollection : DataAsset
{
    [Serializable]
    public sealed class Variant
    {
        public Shader? Shader;

        /// <summary>Every pass with this light mode is compiled.</summary>
        public string LightMode = "Forward";

        /// <summary>
        /// All keywords that are on, including global ones and those that a draw sets, like "SKINNED".
        /// </summary>
        public string[] Keywords = [];
    }

    public List<Variant> Variants = [];

    public bool IsWarmedUp { get; private set; }

    /// <summary>Compiles the variants now. Missing shaders are skipped, and undeclared keywords are ignored.</summary>
    public void WarmUp()
    {
        foreach (Variant variant in Variants)
        {
            if (variant.Shader == null || variant.Shader.Text is not { } text)
                continue;
            ulong keywords = text.Keywords.Named([.. variant.Keywords]);
            for (int pass = 0; pass < text.Passes.Count; pass++)
                if (text.Passes[pass].LightMode == variant.LightMode)
                    StageHost.Current.Graphics.Device.Compiles(variant.Shader, pass, keywords);
        }
        IsWarmedUp = true;
    }
}
