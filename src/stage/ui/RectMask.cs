using Stage.UIEvents;

namespace Stage.UI;

/// <summary>Cuts everything below the object to its rectangle, and leaves out what lies wholly outside. Cheaper than a mask by stencil; a turned
/// rectangle cuts by its bounds.</summary>
[Requires(typeof(RectNode))]
public class RectMask : UIBehaviour, IRaycastFilter
{
    internal RectMask? Outer;
    private Vector4 padding;

    /// <summary>Draws the rectangle in from its edges: left, bottom, right, top.</summary>
    public Vector4 Padding { get => padding; set { padding = value; if (StageHost.IsRunning) StageHost.Current.Ui.ClippingChanged(); } }

    protected override void WhenEnabled() { StageHost.Current.Ui.RectMasks.Add(this); StageHost.Current.Ui.OrderChanged(); }
    protected override void WhenDisabled() { StageHost.Current.Ui.RectMasks.Remove(this); StageHost.Current.Ui.OrderChanged(); }

    public virtual bool IsRaycastLocationValid(Vector2 screenPoint, Camera? eventCamera) =>
        !IsActive() || RectNodeUtility.RectangleContainsScreenPoint(RectNode!, screenPoint, eventCamera, padding);

    /// <summary>What the masks from here upwards leave, in the space of the canvas.</summary>
    internal Rect RectIn(Canvas canvas, in Matrix4x4 toCanvas)
    {
        Rect own = RectNode!.Rect;
        own = CanvasDrawing.Around(Rect.MinMax(own.X + padding.X, own.Y + padding.Y, own.XMax - padding.Z, own.YMax - padding.W), Node.LocalToWorld * toCanvas);
        if (Outer == null) return own;
        Rect above = Outer.RectIn(canvas, toCanvas);
        float x = MathF.Max(own.X, above.X), y = MathF.Max(own.Y, above.Y);
        return Rect.MinMax(x, y, MathF.Max(x, MathF.Min(own.XMax, above.XMax)), MathF.Max(y, MathF.Min(own.YMax, above.YMax)));
    }
}
