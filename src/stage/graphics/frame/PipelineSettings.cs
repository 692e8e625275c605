namespace Stage.Graphics;

/// <summary>How the frame is drawn, changeable at any time.</summary>
public sealed class PipelineSettings : DataAsset
{
    public bool SupportsMainLightShadows { get; set; } = true;
    public bool SupportsSoftShadows { get; set; } = true;
    public float ShadowDistance { get; set; } = 50f;

    /// <summary>Pixels along each side of the shadow map.</summary>
    public int ShadowResolution
    {
        get;
        set => field = Math.Clamp(value, 64, 8192);
    } = 2048;

    /// <summary>Parts into which the shadow distance is cut, the nearest being the finest: 1, 2 or 4.</summary>
    public int ShadowCascades { get; set; } = 4;

    /// <summary>Of what cameras draw to the screen, against the screen itself.</summary>
    public float RenderScale
    {
        get;
        set => field = Maths.Clamp(value, 0.1f, 2f);
    } = 1f;

    /// <summary>The same for the user interface.</summary>
    public float renderScaleUI
    {
        get;
        set => field = Maths.Clamp(value, 0.1f, 2f);
    } = 1f;

    /// <summary>1, 2, 4 or 8 samples a pixel; 0 counts as 1.</summary>
    public int Samples { get; set; } = 4;

    /// <summary>
    /// Instead of taking several samples, the screen's cameras have their edges smoothed by a filter. It begins on
    /// where the processor draws.
    /// </summary>
    public bool FiltersEdges { get; set; }

    /// <summary>
    /// The window wants encoded colours and does not encode by itself. Otherwise the user interface goes through a
    /// buffer.
    /// </summary>
    public bool ScreenNeedsEncoding { get; set; } = true;

    public PostProcessCustomData? customData { get; set; }
}
