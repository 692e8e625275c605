using Stage.Graphics;

namespace OrxPostProcess;

/// <summary>A step of the post-process stage that has a fixed slot, and a material of its own.</summary>
public abstract class ScreenEffectStep(string shaderName) : PostProcessStep
{
    private SceneMaterial? material;

    /// <summary>Made on first use. Null if the shader is missing or unsupported.</summary>
    private protected SceneMaterial? Material =>
        material != null ? material : material = ScreenEffect.CreateMaterial(shaderName);
}
