using Stage.Graphics;

/// <summary>
/// Draws the transparent objects of the layer "MotionShadow" after all other transparent objects. A depth pre-pass
/// keeps these after-images from showing through themselves or each other.
/// </summary>
internal static class RoleMotionShadowPass
{
    private const string k_RoleMotionShadowTag = "Draw RMS";
    private const string MotionShadowLayerMask = "MotionShadow";
    private static readonly int Mask = Layers.GetMask(MotionShadowLayerMask);

    /// <summary>Handles <see cref="GraphicsWorld.CameraDraws"/>.</summary>
    public static void Execute(CameraStep step, CameraView view)
    {
        if (step != CameraStep.AfterTransparent)
            return;
        view.Commands.BeginSample(k_RoleMotionShadowTag);
        if ((view.SeenLayers & Mask) != 0)
        {
            view.DrawAgain(transparent: true, Mask, "MotionOnlyDepth");
            view.DrawAgain(transparent: true, Mask, "MotionBlend");
        }
        view.Commands.EndSample(k_RoleMotionShadowTag);
    }
}
