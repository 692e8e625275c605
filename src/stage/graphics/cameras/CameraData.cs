namespace Stage;

public enum UIRenderType
{
    Scene = 0,
    UI = 1,
    Other = 2,
}

/// <summary>
/// The pipeline's additional settings for a camera. It is never added automatically; a camera without it counts as
/// <see cref="Stage.UIRenderType.Other"/> and gets no post-processing.
/// </summary>
public sealed class CameraData : Behaviour
{
    /// <summary>A scene camera is paired with the next UI camera that draws to the same target.</summary>
    public UIRenderType uiRenderType { get; set; } = UIRenderType.Scene;
    public bool PostProcessing { get; set; }
    public bool RendersShadows { get; set; } = true;

    /// <summary>Makes the depth of opaque geometry available to shaders as "_CameraDepthTexture".</summary>
    public bool NeedsDepthTexture { get; set; }

    /// <summary>Makes the colour of opaque geometry available to shaders as "_CameraOpaqueTexture".</summary>
    public bool NeedsOpaqueTexture { get; set; }

    /// <summary>The mask of the layers whose volumes affect this camera.</summary>
    public int VolumeLayers { get; set; } = -1;
}
