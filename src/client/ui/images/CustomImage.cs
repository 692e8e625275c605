using Stage.UI;

/// <summary>
/// An image that passes two vectors to its material. Outside masks the material is shared, so its other users get them
/// too.
/// </summary>
public class CustomImage : Image
{
    public Vector4 vectorPosAndSize { get; set; }
    public Vector4 vectorOffset { get; set; }

    public override SceneMaterial? GetModifiedMaterial(SceneMaterial? baseMaterial)
    {
        SceneMaterial? material = base.GetModifiedMaterial(baseMaterial);
        if (material == null)
            return material;
        material.SetVector("_PosAndSize", vectorPosAndSize);
        material.SetVector("_Offset", vectorOffset);
        return material;
    }
}
