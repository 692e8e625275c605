namespace Stage.Graphics;

/// <summary>The settings of the render pipeline. They can be changed at any time.</summary>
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

    /// <summary>The number of shadow cascades: 1, 2 or 4.</summary>
    public int ShadowCascades { get; set; } = 4;

    /// <summary>Where the first of two shadow cascades ends, as a fraction of the shadow distance.</summary>
    public float ShadowCascade2Split { get; set; } = 0.33f;

    /// <summary>Where the first three of four shadow cascades end, as fractions of the shadow distance.</summary>
    public Vector3 ShadowCascade4Split { get; set; } = new(0.14f, 0.3f, 0.56f);

    /// <summary>
    /// A stable fit keeps the edges of shadows still while the camera moves. A close fit makes them sharper, because it
    /// wastes less of the shadow map.
    /// </summary>
    public ShadowProjection ShadowProjection { get; set; } = ShadowProjection.StableFit;

    /// <summary>The resolution at which the scene is rendered, relative to the screen's.</summary>
    public float RenderScale
    {
        get;
        set => field = Maths.Clamp(value, 0.1f, 2f);
    } = 1f;

    /// <summary>The resolution at which the UI is rendered, relative to the screen's.</summary>
    public float renderScaleUI
    {
        get;
        set => field = Maths.Clamp(value, 0.1f, 2f);
    } = 1f;

    /// <summary>The multisampling count: 1, 2, 4 or 8. Zero counts as 1.</summary>
    public int Samples { get; set; } = 4;

    /// <summary>
    /// Anti-aliases the screen's cameras with a post-process filter instead of multisampling. It is on by default with
    /// a software rasterizer.
    /// </summary>
    public bool FiltersEdges { get; set; }

    /// <summary>
    /// True if the window expects sRGB colours and does not convert them itself. If false, the UI is rendered through
    /// an intermediate buffer.
    /// </summary>
    public bool ScreenNeedsEncoding { get; set; } = true;

    public PostProcessCustomData? customData { get; set; }
}
