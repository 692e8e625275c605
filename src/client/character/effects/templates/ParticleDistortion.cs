using Distortion;

/// <summary>
/// Lets the particles of its object bend the picture behind them, with the shader "Particles/Distortion".
/// </summary>
public class ParticleDistortion : ScriptComponent
{
    private static readonly int DistortionParam = Shader.PropertyToId("_DistortionParam");
    private static readonly int DistortionMask = Shader.PropertyToId("_DistortionMask");

    /// <summary>The strength of the distortion.</summary>
    public float Instance;

    /// <summary>A constant shift of the picture, as a fraction of the screen.</summary>
    public float Bias_X = 0.001f;
    public float Bias_Y = 0.001f;

    private ParticleRenderer? Renderer;

    protected override void WhenCreated() => Renderer = GetComponent<ParticleRenderer>();

    protected override void WhenEnabled()
    {
        if (Renderer == null)
            return;
        DistortionManager manager = DistortionManager.Instance;
        manager.AddDistortion(Renderer);
        PropertyBlock block = new();
        using BlockEdit edit = new(Renderer, block);
        block.SetVector(DistortionParam, new(Instance, Bias_X, Bias_Y, 0f));
        if (manager.DistortionMaskTexture != null)
            block.SetTexture(DistortionMask, manager.DistortionMaskTexture);
    }

    // A renderer that was destroyed first must leave the manager's list too.
    protected override void WhenDisabled() => DistortionManager.Instance.RemoveDistortion(Renderer!);
}
