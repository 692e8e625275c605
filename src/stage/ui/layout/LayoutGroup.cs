/*
 * Holds what layouts share: the list of children that take part, the measured sizes, alignment,
 * and the placing of a child. In a rebuild, MeasureHorizontal collects the children and the other
 * three passes reuse that list. Subclasses store their totals with SetMeasured, from where parents
 * and LayoutUtility read them through the size properties. Each placed child is marked as driven
 * by this group until another controller claims it or the group is disabled. Property changes go
 * through Set or SetDirty, which queue a rebuild while the group is active.
 */
using Stage.UIEvents;

namespace Stage.UI;

/// <summary>The base class of components that arrange the children of their object.</summary>
[Requires(typeof(RectNode))]
public abstract class LayoutGroup : UIBehaviour, ILayoutElement, ILayoutController
{
    private RectOffset padding = new();
    private TextAnchor childAlignment;
    /// <summary>
    /// X holds the widths and Y the heights, so that code can index all three vectors by axis, 0 or
    /// 1.
    /// </summary>
    private Vector2 minSize = Vector2.Zero;
    private Vector2 preferredSize = Vector2.Zero;
    private Vector2 flexibleSize = Vector2.Zero;

    /// <summary>The padding. After changing one side in place, mark the layout for a rebuild.</summary>
    public RectOffset Padding
    {
        get => padding;
        set
        {
            // Null becomes a new RectOffset, so readers need no check. There is no equality test,
            // so assigning the same instance again also requests a rebuild.
            padding = value ?? new();
            SetDirty();
        }
    }
    public TextAnchor ChildAlignment
    {
        get => childAlignment;
        set => Set(ref childAlignment, value);
    }

    /// <summary>The children that take part, in order.</summary>
    protected List<RectNode> Arranged { get; } = [];

    public virtual float MinWidth => minSize.X;
    public virtual float PreferredWidth => preferredSize.X;
    public virtual float FlexibleWidth => flexibleSize.X;
    public virtual float MinHeight => minSize.Y;
    public virtual float PreferredHeight => preferredSize.Y;
    public virtual float FlexibleHeight => flexibleSize.Y;
    public virtual int LayoutPriority => 0;

    /// <summary>
    /// Overrides must call this before they read Arranged, or they measure the children of the
    /// previous rebuild.
    /// </summary>
    public virtual void MeasureHorizontal()
    {
        Arranged.Clear();
        foreach (SceneNode child in RectNode!.Children)
            if (child is RectNode rect && rect.Owner.ActiveInHierarchy && !Ignores(rect))
                Arranged.Add(rect);
    }

    public abstract void MeasureVertical();
    public abstract void LayoutHorizontal();
    public abstract void LayoutVertical();

    private static bool Ignores(RectNode rect)
    {
        bool any = false;
        foreach (Component component in rect.Owner.ComponentList)
            if (component is ILayoutIgnorer ignorer)
            {
                // One ignorer that is disabled or answers false keeps the child in the layout. It
                // is left out only if it has ignorers and all of them are enabled and answer true.
                if (!ignorer.IgnoreLayout || component is Behaviour { Enabled: false })
                    return false;
                any = true;
            }
        return any;
    }

    protected void SetMeasured(float min, float preferred, float flexible, int axis)
    {
        minSize[axis] = min;
        preferredSize[axis] = preferred;
        flexibleSize[axis] = flexible;
    }

    /// <summary>Returns the aligned start offset for content of this size, which excludes the padding.</summary>
    protected float StartOffset(int axis, float requiredWithoutPadding)
    {
        float surplus =
            RectNode!.Rect.Size[axis] - requiredWithoutPadding - (axis == 0 ? padding.Horizontal : padding.Vertical);
        // With a width of 300, 10 of padding on both sides and content of 200, the surplus is 80,
        // so centred content starts at 10 + 80 * 0.5 = 50. If the content is too large the surplus
        // is negative, and centred content sticks out on both sides.
        return (axis == 0 ? padding.Left : padding.Top) + surplus * AlignmentOn(axis);
    }

    /// <summary>0, 0.5 or 1, from the left or the top.</summary>
    protected float AlignmentOn(int axis) => (axis == 0 ? (int)childAlignment % 3 : (int)childAlignment / 3) * 0.5f;

    /// <summary>Places a child from the left or top edge, and sizes it when a size is given.</summary>
    protected void SetChildAlongAxis(RectNode child, int axis, float position, float? size = null, float scale = 1f)
    {
        child.DrivenBy = this;
        Vector2 min = child.AnchorMin;
        Vector2 max = child.AnchorMax;
        // The axis number doubles as the anchor: 0 is the left edge for x, 1 is the top edge for
        // y.
        min[axis] = max[axis] = axis;
        child.AnchorMin = min;
        child.AnchorMax = max;
        if (size is { } length)
        {
            Vector2 delta = child.SizeDelta;
            delta[axis] = length;
            child.SizeDelta = delta;
        }
        Vector2 at = child.AnchoredPosition;
        // Read after the size was written above, so a new length counts here.
        float taken = child.SizeDelta[axis] * scale;
        // Converts the distance from the edge into the pivot's position. Vertical positions count
        // downwards while y grows upwards, hence the signs: position 20, height 40 and pivot 0.5
        // give -20 - 20 = -40.
        at[axis] = axis == 0 ? position + taken * child.Pivot.X : -position - taken * (1f - child.Pivot.Y);
        child.AnchoredPosition = at;
    }

    protected override void WhenEnabled() => SetDirty();

    protected override void WhenDisabled()
    {
        // Releases just the children that this group still drives, and leaves the claims of other
        // controllers alone.
        foreach (RectNode child in Arranged)
            if (child != null && child.DrivenBy == this)
                child.DrivenBy = null;
        // Does not use SetDirty, whose IsActive test would drop the request for an inactive group,
        // though layouts around it must still adapt.
        LayoutRebuilder.MarkForRebuild(RectNode);
    }

    protected internal override void WhenParentChanged()
    {
        if (IsActive())
            SetDirty();
    }

    protected void SetDirty()
    {
        if (IsActive())
            LayoutRebuilder.MarkForRebuild(RectNode);
    }

    protected void Set<T>(ref T field, T value)
    {
        // Uses the default comparer because enums, which several properties hold, do not implement
        // IEquatable.
        if (EqualityComparer<T>.Default.Equals(field, value))
            return;
        field = value;
        SetDirty();
    }
}
