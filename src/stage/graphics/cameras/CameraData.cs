namespace Stage;

public enum UIRenderType
{
    Scene = 0,
    UI = 1,
    Other = 2,
}

/// <summary>
/// What the frame wants to know of a camera beyond the camera itself. Only content or code puts it there; a camera
/// without it counts as <see cref="Stage.UIRenderType.Other"/> and gets no screen effects.
/// </summary>
public sealed class CameraData : Behaviour
{
    /// <summary>
    /// A scene's camera is paired with the next one for the user interface that draws to the same place.
    /// </summary>
    public UIRenderType uiRenderType { get; set; } = UIRenderType.Scene;
    public bool PostProcessing { get; set; }
    public bool RendersShadows { get; set; } = true;

    /// <summary>Shaders can read the depth of what is solid, as "_CameraDepthTexture".</summary>
    public bool NeedsDepthTexture { get; set; }

    /// <summary>Shaders can read the solid picture, as "_CameraOpaqueTexture".</summary>
    public bool NeedsOpaqueTexture { get; set; }

    /// <summary>The layers whose volumes count for this camera.</summary>
    public int VolumeLayers { get; set; } = -1;
}
