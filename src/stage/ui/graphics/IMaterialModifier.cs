namespace Stage.UI;

/// <summary>Changes the material of the graphic on the same object. Modifiers run in component order.</summary>
public interface IMaterialModifier
{
    SceneMaterial? GetModifiedMaterial(SceneMaterial? baseMaterial);
}
