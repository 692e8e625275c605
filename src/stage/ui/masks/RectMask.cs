using Stage.UIEvents;

namespace Stage.UI;

/// <summary>
/// Cuts everything below the object to its rectangle, and leaves out what lies wholly outside. Cheaper than a mask by
/// stencil; a turned rectangle cuts by its bounds.
/// </summary>
[Requires(typeof(RectNode))]
public class RectMask : UIBehaviour, IRaycastFilter
{
    internal RectMask? Outer;

    /// <summary>
    /// What the masks from here upwards leave, in the space of the canvas, as of the last <see cref="Measure"/>.
    /// </summary>
    internal Rect Opening;

    /// <summary>The last measurement changed the opening.</summary>
    internal bool HasMoved;

    /// <summary>Draws the rectangle in from its edges: left, bottom, right, top.</summary>
    public Vector4 Padding { get; set; }

    protected override void WhenEnabled() => StageHost.Current.Ui.OrderChanged();

    protected override void WhenDisabled() => StageHost.Current.Ui.OrderChanged();

    public virtual bool IsRaycastLocationValid(Vector2 screenPoint, Camera? eventCamera) =>
        !IsActive() || RectNodeUtility.RectangleContainsScreenPoint(RectNode!, screenPoint, eventCamera, Padding);

    /// <summary>Outer masks must be measured first.</summary>
    internal void Measure(in Matrix4x4 toCanvas)
    {
        Rect own = RectNode!.Rect;
        own = Rect.MinMax(own.X + Padding.X, own.Y + Padding.Y, own.XMax - Padding.Z, own.YMax - Padding.W);
        Rect now = Rects.Around(own, Node.LocalToWorld * toCanvas);
        if (Outer != null)
            now = Rects.Intersection(now, Outer.Opening);
        // A canvas that follows its camera measures a little differently in each frame; that must not join its draws
        // anew.
        HasMoved = Vector2.Distance(now.Min, Opening.Min) + Vector2.Distance(now.Max, Opening.Max) > 0.01f;
        if (HasMoved)
            Opening = now;
    }
}
