using Stage.UI;

/// <summary>
/// An image that hands two vectors to its material. Outside masks that material is shared: whoever else uses it sees
/// them too.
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
