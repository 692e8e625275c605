namespace Stage.UI;

/// <summary>
/// Changes the material that a graphic on the same object is drawn with. They run in the order of the components.
/// </summary>
public interface IMaterialModifier
{
    SceneMaterial? GetModifiedMaterial(SceneMaterial? baseMaterial);
}
