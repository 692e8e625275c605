using Stage.UIEvents;

namespace Stage.UI;

/// <summary>
/// Clips its descendants to its rectangle and culls those entirely outside. It is cheaper than a stencil mask. A
/// rotated rectangle clips to its axis-aligned bounds.
/// </summary>
[Requires(typeof(RectNode))]
public class RectMask : UIBehaviour, IRaycastFilter
{
    internal RectMask? Outer;

    /// <summary>
    /// The intersection of this mask and all outer masks in canvas space, as of the last <see cref="Measure"/>.
    /// </summary>
    internal Rect Opening;

    /// <summary>The last measurement changed the opening.</summary>
    internal bool HasMoved;

    /// <summary>Shrinks the clip rectangle: left, bottom, right, top.</summary>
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
        // A canvas that follows its camera has small rounding differences each frame, which must not cause rebatching.
        HasMoved = Vector2.Distance(now.Min, Opening.Min) + Vector2.Distance(now.Max, Opening.Max) > 0.01f;
        if (HasMoved)
            Opening = now;
    }
}
