/*
 * Shares one implementation between rows and columns: the vertical flag names the stacking
 * direction and axis the dimension being handled. Measure adds up the children along the stacking
 * axis and takes the largest across it, then stores the totals. Arrange reads these totals back to
 * divide the actual size, so it must follow Measure on the same axis. Both get each child's
 * figures from SizesOf, which keeps their sums consistent.
 */
namespace Stage.UI;

/// <summary>
/// Arranges children in a row or column. Each gets its preferred size if it fits, plus its share of the remaining
/// space.
/// </summary>
public abstract class LinearLayout : LayoutGroup
{
    private float spacing;
    private bool expandWidth = true;
    private bool expandHeight = true;
    private bool controlWidth;
    private bool controlHeight;
    private bool scaleWidth;
    private bool scaleHeight;
    private bool reverse;

    public float Spacing
    {
        get => spacing;
        set => Set(ref spacing, value);
    }

    /// <summary>Distributes the remaining space to all children, even those without a flexible size.</summary>
    public bool ChildForceExpandWidth
    {
        get => expandWidth;
        set => Set(ref expandWidth, value);
    }
    public bool ChildForceExpandHeight
    {
        get => expandHeight;
        set => Set(ref expandHeight, value);
    }

    /// <summary>Whether the layout sets the children's size. If false, it only positions them.</summary>
    public bool ChildControlWidth
    {
        get => controlWidth;
        set => Set(ref controlWidth, value);
    }
    public bool ChildControlHeight
    {
        get => controlHeight;
        set => Set(ref controlHeight, value);
    }

    /// <summary>Counts a child's own scale in its size.</summary>
    public bool ChildScaleWidth
    {
        get => scaleWidth;
        set => Set(ref scaleWidth, value);
    }
    public bool ChildScaleHeight
    {
        get => scaleHeight;
        set => Set(ref scaleHeight, value);
    }
    public bool ReverseArrangement
    {
        get => reverse;
        set => Set(ref reverse, value);
    }

    private (float Min, float Preferred, float Flexible, float Scale) SizesOf(RectNode child, int axis)
    {
        bool control = axis == 0 ? controlWidth : controlHeight;
        float scale =
            (axis == 0 ? scaleWidth : scaleHeight)
                ? axis == 0
                    ? child.LocalScale.X
                    : child.LocalScale.Y
                : 1f;
        // Without control, the child's present size serves as both minimum and preferred size.
        float min = child.SizeDelta[axis];
        float preferred = min;
        float flexible = 0f;
        if (control)
        {
            min = LayoutUtility.GetMinSize(child, axis);
            preferred = LayoutUtility.GetPreferredSize(child, axis);
            flexible = LayoutUtility.GetFlexibleSize(child, axis);
        }
        // Raises the flexible size to at least 1, so each child gets part of the spare room. A
        // child with 3 keeps it and gets three times the share of a child with 1.
        if (axis == 0 ? expandWidth : expandHeight)
            flexible = MathF.Max(flexible, 1f);
        return (min, preferred, flexible, scale);
    }

    private protected void Measure(int axis, bool vertical)
    {
        float around = axis == 0 ? Padding.Horizontal : Padding.Vertical;
        float min = around;
        float preferred = around;
        float flexible = 0f;
        // True on the stacking axis: axis 0 for a row, axis 1 for a column.
        bool along = vertical == (axis == 1);
        foreach (RectNode child in Arranged)
        {
            var own = SizesOf(child, axis);
            if (along)
            {
                min += own.Min * own.Scale + spacing;
                preferred += own.Preferred * own.Scale + spacing;
                flexible += own.Flexible * own.Scale;
            }
            else
            {
                min = MathF.Max(min, own.Min * own.Scale + around);
                preferred = MathF.Max(preferred, own.Preferred * own.Scale + around);
                flexible = MathF.Max(flexible, own.Flexible * own.Scale);
            }
        }
        // The loop added a gap after each child, so the last is taken back. Children of 50 and 70
        // with a spacing of 10 and 20 of padding give 20 + 60 + 80 - 10 = 150. Without children
        // just the padding remains.
        if (along && Arranged.Count > 0)
        {
            min -= spacing;
            preferred -= spacing;
        }
        SetMeasured(min, MathF.Max(min, preferred), flexible, axis);
    }

    private protected void Arrange(int axis, bool vertical)
    {
        float size = RectNode!.Rect.Size[axis];
        bool control = axis == 0 ? controlWidth : controlHeight;
        // Across the stacking axis, each child is placed on its own, without regard to the others.
        if (vertical != (axis == 1))
        {
            float inner = size - (axis == 0 ? Padding.Horizontal : Padding.Vertical);
            foreach (RectNode child in Arranged)
            {
                var own = SizesOf(child, axis);
                // A flexible child may fill the inner size; others stop at their preferred size.
                // With 100 inside, a minimum of 20 and a preferred size of 60, the length is 100
                // if flexible and 60 if not.
                float length = Maths.Clamp(inner, own.Min, own.Flexible > 0f ? size : own.Preferred);
                float start = StartOffset(axis, length * own.Scale);
                // A child whose size is not controlled keeps it and is aligned inside the length
                // worked out for it.
                if (control)
                    SetChildAlongAxis(child, axis, start, length, own.Scale);
                else
                    SetChildAlongAxis(
                        child,
                        axis,
                        start + (length - child.SizeDelta[axis]) * AlignmentOn(axis),
                        null,
                        own.Scale
                    );
            }
            return;
        }
        float min = axis == 0 ? MinWidth : MinHeight;
        float preferred = axis == 0 ? PreferredWidth : PreferredHeight;
        float flexible = axis == 0 ? FlexibleWidth : FlexibleHeight;
        float at = axis == 0 ? Padding.Left : Padding.Top;
        float share = 0f;
        float surplus = size - preferred;
        if (surplus > 0f)
        {
            // If nothing is flexible, the children move as one block by the alignment. StartOffset
            // adds the padding itself, so it is subtracted here. Otherwise share is the space per
            // flexible unit: a surplus of 90 over a total of 3 gives 30.
            if (flexible == 0f)
                at = StartOffset(axis, preferred - (axis == 0 ? Padding.Horizontal : Padding.Vertical));
            else
                share = surplus / flexible;
        }
        // Says how far children grow from minimum to preferred size: with totals of 100 and 200, a
        // size of 150 gives 0.5. Below the minimum it stays 0 and the children overflow. Equal
        // totals would divide by zero.
        float between = min == preferred ? 0f : Maths.Clamp01((size - min) / (preferred - min));
        for (int i = 0; i < Arranged.Count; i++)
        {
            // Reversing changes just the order of the children; positions still run from the left
            // or top.
            RectNode child = Arranged[reverse ? Arranged.Count - 1 - i : i];
            var own = SizesOf(child, axis);
            float length = Maths.Lerp(own.Min, own.Preferred, between) + own.Flexible * share;
            if (control)
                SetChildAlongAxis(child, axis, at, length, own.Scale);
            else
                SetChildAlongAxis(
                    child,
                    axis,
                    at + (length - child.SizeDelta[axis]) * AlignmentOn(axis),
                    null,
                    own.Scale
                );
            // Advances by the scaled length, matching the scaled sums in Measure, and by the full
            // length even if the child itself was not resized.
            at += length * own.Scale + spacing;
        }
    }
}
