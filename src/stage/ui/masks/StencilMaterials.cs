using Stage.Graphics;

namespace Stage.UI;

/// <summary>A reference-counted cache of material variants with stencil state.</summary>
public static partial class StencilMaterials
{
    private sealed record Variant(SceneMaterial Base, StencilState State, int ColorMask, SceneMaterial Material)
    {
        public int Users;
    }

    [PerHost]
    private static readonly List<Variant> Variants = [];

    /// <summary>
    /// Returns a shared variant, or null if the base material is null. Each call must be paired with a release.
    /// </summary>
    public static SceneMaterial? Add(SceneMaterial? baseMaterial, StencilState state, int colorMask = 15)
    {
        if (baseMaterial == null)
            return null;
        Variant? variant = Variants.Find(v =>
            ReferenceEquals(v.Base, baseMaterial) && v.State == state && v.ColorMask == colorMask
        );
        if (variant is null)
        {
            SceneMaterial material = new(baseMaterial)
            {
                Name = $"{baseMaterial.Name} (stencil {state.Reference})",
                Stencil = state,
                ColorMask = colorMask,
            };
            Variants.Add(variant = new(baseMaterial, state, colorMask, material));
        }
        variant.Users++;
        return variant.Material;
    }

    public static void Release(SceneMaterial? material)
    {
        if (ReferenceEquals(material, null))
            return;
        int index = Variants.FindIndex(v => ReferenceEquals(v.Material, material));
        if (index < 0 || --Variants[index].Users > 0)
            return;
        StageObject.DestroyNow(material);
        Variants.RemoveAt(index);
    }
}
