/*
 * Sizes its own rectangle, on each axis separately, from what LayoutUtility reports for the
 * components on the same object. Changing a mode, enabling or disabling queues a rebuild; nothing
 * is resized at that moment. The queue later calls LayoutHorizontal and LayoutVertical, each after
 * the sizes of that axis were measured. As a self controller it runs before the layout groups on
 * its object, so they arrange children inside the fitted size.
 */
using Stage.UIEvents;

namespace Stage.UI;

/// <summary>Resizes its rectangle to the minimum or preferred size of its content.</summary>
[Requires(typeof(RectNode))]
public class ContentFitter : UIBehaviour, ILayoutSelfController
{
    public enum FitMode
    {
        Unconstrained,
        MinSize,
        PreferredSize,
    }

    private FitMode horizontalFit;
    private FitMode verticalFit;

    public FitMode HorizontalFit
    {
        get => horizontalFit;
        set
        {
            if (horizontalFit == value)
                return;
            horizontalFit = value;
            LayoutRebuilder.MarkForRebuild(RectNode);
        }
    }

    public FitMode VerticalFit
    {
        get => verticalFit;
        set
        {
            if (verticalFit == value)
                return;
            verticalFit = value;
            LayoutRebuilder.MarkForRebuild(RectNode);
        }
    }

    public virtual void LayoutHorizontal() => Fit(RectNode.Axis.Horizontal, horizontalFit);

    public virtual void LayoutVertical() => Fit(RectNode.Axis.Vertical, verticalFit);

    private void Fit(RectNode.Axis axis, FitMode mode)
    {
        if (mode == FitMode.Unconstrained)
            return;
        RectNode rect = RectNode!;
        // Claims the rectangle before resizing it, so that WhenDisabled can tell whether the claim
        // is still its own.
        rect.DrivenBy = this;
        rect.SetSizeWithCurrentAnchors(
            axis,
            mode == FitMode.MinSize
                ? LayoutUtility.GetMinSize(rect, (int)axis)
                : LayoutUtility.GetPreferredSize(rect, (int)axis)
        );
    }

    protected override void WhenEnabled() => LayoutRebuilder.MarkForRebuild(RectNode);

    protected override void WhenDisabled()
    {
        // Another controller, such as a parent layout group, may have claimed the rectangle since,
        // and its claim must stay.
        if (RectNode!.DrivenBy == this)
            RectNode.DrivenBy = null;
        LayoutRebuilder.MarkForRebuild(RectNode);
    }
}
