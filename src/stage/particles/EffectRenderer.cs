namespace Stage;

/// <summary>
/// The base of the particle and trail renderers. Below an overlay canvas, which no camera sees, they are drawn with the
/// overlays: in pixels, and by their own sorting order.
/// </summary>
public abstract class EffectRenderer : GeometryRenderer
{
    private Canvas? canvas;

    private protected EffectRenderer() => CastsShadows = false;

    internal override bool IsOverlay => canvas != null && canvas.RootCanvas.IsOverlay;

    protected internal override void WhenParentChanged() => canvas = GetComponentInParent<Canvas>();

    private protected override void Joined()
    {
        base.Joined();
        WhenParentChanged();
    }
}
