/*
 * Switches the edge masks as the list scrolls and, when centring is on, brings one cell to the
 * middle of the viewport. Scroll changes arrive through a listener added on creation. A drag stops
 * the running tween, and its end makes OnCenterOnChild pick the nearest cell, while
 * MakeCenterOnChild takes a cell from the caller. Both paths lead to Internal_CenterOnChild, which
 * replaces the one shared tween and records the index.
 */
using System.Collections;
using Stage.UI;
using Stage.UIEvents;
using Tweening;

namespace VQ.UI;

public partial class VQ_ListViewBase
{
    private const float SecondsBeforeCentring = 0.1f;

    private ScrollView? mScrollRect;

    [Authored]
    private bool _centerOnChild = false;
    private Tween? centerOnChildTweener;

    /// <summary>Seconds that a cell takes to its place in the middle.</summary>
    public float centerOnChildDuration = 0.1f;

    /// <summary>Shown while there is more content above, or to the left.</summary>
    public SceneObject? topMask;

    /// <summary>Shown while there is more content towards the bottom.</summary>
    public SceneObject? bottomMask;

    /// <summary>The index of the most recently centred cell, or -1.</summary>
    [NotAuthored]
    public int CurCenterChildIndex { get; set; } = -1;

    public ScrollView? ScrollRect => mScrollRect != null ? mScrollRect : mScrollRect = GetComponent<ScrollView>();
    private protected bool IsHorizontal => ScrollRect != null && ScrollRect.Horizontal;

    /// <summary>Whether the nearest cell is centred in the viewport after a drag.</summary>
    [NotAuthored]
    public bool CenterOnChild
    {
        get => _centerOnChild;
        set
        {
            _centerOnChild = value;
            if (!value || ScrollRect == null)
                return;
            // A cell at either end can reach the middle only if the content may leave its bounds,
            // and inertia would keep moving the content during the tween.
            ScrollRect.Movement = ScrollView.MovementType.Unrestricted;
            ScrollRect.Inertia = false;
        }
    }

    protected override void WhenCreated()
    {
        if (ScrollRect != null)
            ScrollRect.OnValueChanged.AddListener(WhenScrolled);
    }

    protected override void WhenStarted() => StartRoutine(CentreSoon());

    private IEnumerator CentreSoon()
    {
        // Cells are made in late frames, so there may be none to centre at the start. The flag is
        // read after the wait and can still be changed until then.
        yield return new WaitForSeconds(SecondsBeforeCentring);
        if (_centerOnChild)
            OnCenterOnChild();
    }

    private protected virtual void WhenScrolled(Vector2 position)
    {
        int axis = IsHorizontal ? 0 : 1;
        // In a vertical list this runs from 1 at the top to 0 at the bottom: content of 500 in a
        // view of 200 shows both masks at 0.4, but only topMask at 0.
        float at = position[axis];
        if (bottomMask != null)
            bottomMask.SetActive(at > 0f && Content != null && Content.Rect.Height >= rectTransform.Rect.Height);
        // Content that fits its view has no position, and reports 0 or 1.
        if (topMask != null)
            topMask.SetActive(at < 1f && Content != null && Content.Rect.Size[axis] > rectTransform.Rect.Size[axis]);
    }

    public void MoveToZero()
    {
        if (ScrollRect == null)
            return;
        if (IsHorizontal)
            ScrollRect.HorizontalNormalizedPosition = 0f;
        else
            ScrollRect.VerticalNormalizedPosition = 0f;
    }

    public virtual void OnDrag(PointerEventData eventData)
    {
        onDrag?.Invoke(this, eventData.Position.X, eventData.Position.Y);
        if (_centerOnChild)
            StopCentring();
    }

    private protected void StopCentring() => centerOnChildTweener?.Kill();

    public virtual void OnEndDrag(PointerEventData eventData)
    {
        // Centring comes first, so the callback already sees the new CurCenterChildIndex while the
        // content is still moving.
        if (_centerOnChild)
            OnCenterOnChild();
        onDragEnd?.Invoke(this);
    }

    public virtual void MakeCenterOnChild(int cellIndex) => MakeCenterOnChild(GetCell(cellIndex));

    public virtual void MakeCenterOnChild(VQ_UIListViewCell? cell)
    {
        // An item that has no cell yet gives null, and the request is then dropped, not postponed.
        if (cell != null && Viewport is var viewport && viewport != null)
            Internal_CenterOnChild(cell, viewport);
    }

    private RectNode? Viewport => ScrollRect == null ? null : ScrollRect.Viewport;

    /// <summary>Centres the cell that is nearest to the viewport.</summary>
    public void OnCenterOnChild()
    {
        if (ScrollRect == null || ScrollRect.Content == null)
        {
            DebugLog.Error("Scroll Rect's <color=red><b>Content</b></color> is Null! Can't use CenterOnChild!");
            return;
        }
        RectNode? viewport = Viewport;
        if (viewport == null)
        {
            DebugLog.Error("Scroll Rect's <color=red><b>Viewport</b></color> is Null! Can't use CenterOnChild!");
            return;
        }
        // MinBy returns null if there are no cells, and the first of two that are equally near.
        VQ_UIListViewCell? nearest = ScrollRect
            .Content.GetComponentsInChildren<VQ_UIListViewCell>()
            .MinBy(cell =>
                MathF.Abs(IsHorizontal ? viewport.Position.X - cell.Node.Position.X : WayUp(cell, viewport))
            );
        if (nearest != null)
            Internal_CenterOnChild(nearest, viewport);
    }

    protected virtual void Internal_CenterOnChild(VQ_UIListViewCell cell, RectNode centerTarget)
    {
        if (Content == null)
            return;
        StopCentring();
        CurCenterChildIndex = GetCenterChildIndex(cell);
        if (IsHorizontal)
        {
            // The target depends on the index, not on centerTarget: index 3 and width 120 give x =
            // -360. This presumes cells of equal width without spacing. Index -1 counts as 0.
            centerOnChildTweener = Content.TweenAnchoredPosition(
                new(-Math.Max(0, CurCenterChildIndex) * cell.RectNode!.Rect.Width, Content.AnchoredPosition.Y),
                centerOnChildDuration
            );
            return;
        }
        // With the target at 500 and the cell's centre at 300, the content rises by 200 and
        // carries the cell along; a negative result lowers it.
        float up = WayUp(cell, centerTarget);
        centerOnChildTweener = Content.TweenPosition(Content.Position + Vector3.Up * up, centerOnChildDuration);
    }

    /// <summary>
    /// Returns how far the centre of a cell is below the target. Recycling lists put the pivots of their cells at the top.
    /// </summary>
    private static float WayUp(VQ_UIListViewCell cell, RectNode centerTarget) =>
        centerTarget.Position.Y - cell.RectNode!.TransformPoint(cell.RectNode.Rect.Center).Y;

    /// <summary>
    /// An override also changes the horizontal scroll target, which is computed from this index.
    /// </summary>
    protected virtual int GetCenterChildIndex(VQ_UIListViewCell cell) => GetIndex(cell);
}
