using Stage.Graphics;

namespace OrxPostProcess;

/// <summary>Adds the client's screen effects and its own draws to the render pipeline.</summary>
public static class ScreenEffects
{
    internal const string DataName = "effects/OrxPostProcessData";

    /// <summary>The effects of one queue run in this order.</summary>
    private static readonly Type[] Order =
    [
        typeof(MenuBlur3),
        typeof(FlareLayer),
        typeof(Sequence3),
        typeof(ScreenFlow3),
        typeof(ScreenFlowSimple3),
        typeof(BurnEffect3),
        typeof(DecalFade3),
        typeof(SandStorm),
        typeof(Blurs),
        typeof(GaussianBlur3),
        typeof(DirectionalBlur3),
        typeof(RadialBlur3),
        typeof(LensDistortionBlur3),
        typeof(PostScreenRender),
        typeof(WaterWaveEffect3),
        typeof(FrostFlowerEffect3),
        typeof(WaveDistortion),
        typeof(ScreenTransition),
        typeof(OpenEye),
    ];

    /// <summary>Call this once for a host, before its first camera renders.</summary>
    public static void Install()
    {
        GraphicsWorld graphics = StageHost.Current.Graphics;
        Array.ForEach(Order, graphics.Volumes.Register);
        graphics.Pipeline.customData = PackagedResources.Load<OrxPostProcessData>(DataName);
        graphics.PostProcessSteps.Add(new FastDepthOfFieldRenderer());
        graphics.PostProcessSteps.Add(new AutoExposureRenderer());
        graphics.CameraDraws += RoleMotionShadowPass.Execute;
    }
}
