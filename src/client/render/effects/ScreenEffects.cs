using Stage.Graphics;

namespace OrxPostProcess;

/// <summary>Adds the client's screen effects to the render pipeline.</summary>
public static class ScreenEffects
{
    private const string Data = "effects/OrxPostProcessData";

    /// <summary>The effects of one queue run in this order.</summary>
    private static readonly Type[] Order =
    [
        typeof(MenuBlur3),
        typeof(GaussianBlur3),
        typeof(DirectionalBlur3),
        typeof(RadialBlur3),
        typeof(LensDistortionBlur3),
    ];

    /// <summary>Call this once for a host, before its first camera renders.</summary>
    public static void Install()
    {
        foreach (Type effect in Order)
            VolumeStack.Register(effect);
        GraphicsWorld graphics = StageHost.Current.Graphics;
        graphics.Pipeline.customData = PackagedResources.Load<OrxPostProcessData>(Data);
    }
}
