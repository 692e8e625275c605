using Stage.UIEvents;

namespace Stage.UI;

/// <summary>Sets the scale factor of a root canvas, so that a layout made for one resolution fits others.</summary>
[Requires(typeof(Canvas))]
public class CanvasScaler : UIBehaviour
{
    public enum ScaleMode
    {
        ConstantPixelSize,
        ScaleWithScreenSize,
    }

    /// <summary>Match mixes width and height; Expand shows at least the reference size, Shrink at most that.</summary>
    public enum MatchMode
    {
        MatchWidthOrHeight,
        Expand,
        Shrink,
    }

    public ScaleMode UiScaleMode { get; set; }
    public MatchMode ScreenMatchMode { get; set; }
    public Vector2 ReferenceResolution { get; set; } = new(800, 600);

    /// <summary>0 matches the width and 1 matches the height.</summary>
    public float MatchWidthOrHeight { get; set; }

    /// <summary>The factor for a constant pixel size.</summary>
    public float ScaleFactor { get; set; } = 1f;
    public float ReferencePixelsPerUnit { get; set; } = 100f;

    /// <summary>
    /// The pixels per unit at which a world canvas rasterizes glyphs. Raise it for text that is seen up close.
    /// </summary>
    public float DynamicPixelsPerUnit { get; set; } = 1f;

    protected override void WhenEnabled() => Apply();

    protected override void WhenDisabled()
    {
        if (GetComponent<Canvas>() is var canvas && canvas != null)
            canvas.ScaleFactor = 1f;
    }

    /// <summary>
    /// Updates the scale factor from the screen size and the settings. Called once per frame, before layout.
    /// </summary>
    internal void Apply()
    {
        Canvas? canvas = GetComponent<Canvas>();
        if (canvas == null || !canvas.IsRootCanvas)
            return;
        canvas.ReferencePixelsPerUnit = ReferencePixelsPerUnit;
        if (canvas.RenderMode == CanvasRenderMode.World)
            canvas.ScaleFactor = DynamicPixelsPerUnit;
        else
            canvas.ScaleFactor = UiScaleMode == ScaleMode.ConstantPixelSize ? ScaleFactor : For(canvas.PixelRect.Size);
    }

    private float For(Vector2 screen)
    {
        float width = screen.X / ReferenceResolution.X;
        float height = screen.Y / ReferenceResolution.Y;
        return ScreenMatchMode switch
        {
            MatchMode.Expand => MathF.Min(width, height),
            MatchMode.Shrink => MathF.Max(width, height),
            // Interpolate in log space, so that half the width and twice the height cancel out.
            _ => MathF.Pow(2f, Maths.Lerp(MathF.Log2(width), MathF.Log2(height), MatchWidthOrHeight)),
        };
    }
}
