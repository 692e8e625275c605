namespace Stage.Graphics;

/// <summary>
/// Draws the transparent objects of the layer "MotionShadow" after all other transparent objects. A depth pre-pass
/// keeps these after-images from showing through themselves or each other.
/// </summary>
internal sealed class RoleMotionShadowPass(ImmediateCommands commands)
{
    private const string k_RoleMotionShadowTag = "Draw RMS";
    private const string MotionShadowLayerMask = "MotionShadow";

    private readonly int layers = Layers.GetMask(MotionShadowLayerMask);

    /// <summary>Draws into the colour and depth targets that are bound.</summary>
    public void Execute(CameraView view)
    {
        commands.BeginSample(k_RoleMotionShadowTag);
        if ((view.SeenLayers & layers) != 0)
        {
            view.DrawAgain(transparent: true, layers, "MotionOnlyDepth");
            view.DrawAgain(transparent: true, layers, "MotionBlend");
        }
        commands.EndSample(k_RoleMotionShadowTag);
    }
}
