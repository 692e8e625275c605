/*
 * Supplies hand-set layout sizes for its object and can take the object out of its parent's
 * layout. LayoutUtility reads the sizes and skips negative ones, so a property left at -1 leaves
 * the decision to other components. LayoutGroup reads IgnoreLayout when it collects its children.
 * Setters that change a value, and changes of state or parent, request a rebuild.
 */
using Stage.UIEvents;

namespace Stage.UI;

/// <summary>
/// Overrides the layout sizes that other components on the object report. Negative values are unspecified.
/// </summary>
[Requires(typeof(RectNode))]
public class LayoutElement : UIBehaviour, ILayoutElement, ILayoutIgnorer
{
    private bool ignoreLayout;
    private float minWidth = -1f;
    private float minHeight = -1f;
    private float preferredWidth = -1f;
    private float preferredHeight = -1f;
    private float flexibleWidth = -1f;
    private float flexibleHeight = -1f;
    /// <summary>
    /// Above the 0 of LayoutGroup, so a size set here wins even when smaller: a MinWidth of 50
    /// beats a group's 200.
    /// </summary>
    private int layoutPriority = 1;

    public virtual bool IgnoreLayout
    {
        get => ignoreLayout;
        set => Set(ref ignoreLayout, value);
    }
    public virtual float MinWidth
    {
        get => minWidth;
        set => Set(ref minWidth, value);
    }
    public virtual float MinHeight
    {
        get => minHeight;
        set => Set(ref minHeight, value);
    }
    public virtual float PreferredWidth
    {
        get => preferredWidth;
        set => Set(ref preferredWidth, value);
    }
    public virtual float PreferredHeight
    {
        get => preferredHeight;
        set => Set(ref preferredHeight, value);
    }
    public virtual float FlexibleWidth
    {
        get => flexibleWidth;
        set => Set(ref flexibleWidth, value);
    }
    public virtual float FlexibleHeight
    {
        get => flexibleHeight;
        set => Set(ref flexibleHeight, value);
    }
    public virtual int LayoutPriority
    {
        get => layoutPriority;
        set => Set(ref layoutPriority, value);
    }

    /// <summary>
    /// Nothing to calculate, since the sizes are set directly.
    /// </summary>
    public virtual void MeasureHorizontal() { }

    public virtual void MeasureVertical() { }

    private void Set<T>(ref T field, T value)
        where T : IEquatable<T>
    {
        // An equal value costs no rebuild.
        if (field.Equals(value))
            return;
        field = value;
        // Queues nothing unless the parent has an active layout group or this object has an active
        // layout controller.
        LayoutRebuilder.MarkForRebuild(RectNode);
    }

    protected override void WhenEnabled() => LayoutRebuilder.MarkForRebuild(RectNode);

    protected override void WhenDisabled() => LayoutRebuilder.MarkForRebuild(RectNode);

    protected internal override void WhenParentChanged() => LayoutRebuilder.MarkForRebuild(RectNode);
}
