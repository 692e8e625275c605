using Stage.Events;
using Stage.UIEvents;

namespace VQ.UI;

/// <summary>
/// An invisible area in which dragging moves another rectangle, optionally along one axis or within the area. A tap
/// reports its position relative to that rectangle.
/// </summary>
public class VQ_UIDrag
    : VQ_TransparentMaskableGraphic,
        IPointerDownHandler,
        IPointerUpHandler,
        IBeginDragHandler,
        IDragHandler,
        IEndDragHandler
{
    [Authored]
    private RectNode? m_DragObj = null;
    private bool m_Interactable = true;
    private bool m_CanOutOfArea = true;
    private bool hisOnDragObj;
    private bool isDraging;
    private Vector2 pointerDownPos;
    private Vector2 objDownPos;
    private Vector4 maxminArea;

    /// <summary>The size for which the drag limits were last computed.</summary>
    private Vector2 limitedSize;

    public StageAction<float, float>? OnClick { get; set; }

    /// <summary>Drags only if the press began on the dragged object.</summary>
    public bool needHitObj { get; set; }
    public bool horizontal { get; set; } = true;
    public bool vertical { get; set; } = true;

    /// <summary>Lowest x and y, highest x and y of the rectangle's anchored position.</summary>
    public Vector4 MaxminArea => maxminArea;

    public bool interactable
    {
        get => m_Interactable;
        set
        {
            if (m_Interactable == value)
                return;
            m_Interactable = value;
            if (value)
                return;
            isDraging = false;
            pointerDownPos = objDownPos = Vector2.Zero;
        }
    }

    public bool CanOutOfArea
    {
        get => m_CanOutOfArea;
        set
        {
            if (m_CanOutOfArea && !value)
                CalMaxminArea();
            m_CanOutOfArea = value;
        }
    }

    protected override void WhenCreated()
    {
        base.WhenCreated();
        if (!CanOutOfArea)
            CalMaxminArea();
    }

    /// <summary>
    /// Computes the drag limits for a rectangle of this size, or of the dragged object's size if it is zero. A
    /// rectangle larger than the area always covers it. The limits of a stretched axis are left unchanged.
    /// </summary>
    public void CalMaxminArea(float x = 0f, float y = 0f)
    {
        limitedSize = new(x, y);
        if (m_DragObj == null)
            return;
        Vector2 size = limitedSize;
        Vector2 min = m_DragObj.AnchorMin;
        Vector2 max = m_DragObj.AnchorMax;
        if (size == Vector2.Zero)
            size = m_DragObj.Rect.Size;
        Vector2 spare = RectNode!.Rect.Size - size;
        Vector4 area = maxminArea;
        for (int axis = 0; axis < 2; axis++)
        {
            float anchor = min[axis];
            if (anchor != max[axis] || anchor is not (0f or 0.5f or 1f))
                continue;
            float low = -anchor * spare[axis];
            float high = low + spare[axis];
            (area[axis], area[axis + 2]) = (MathF.Min(low, high), MathF.Max(low, high));
        }
        maxminArea = area;
    }

    public void ClampToArea(ref Vector2 position) =>
        position = new(
            Maths.Clamp(position.X, maxminArea.X, maxminArea.Z),
            Maths.Clamp(position.Y, maxminArea.Y, maxminArea.W)
        );

    private bool IsReady => m_Interactable && m_DragObj != null;

    private Vector2 PointerIn(PointerEventData eventData)
    {
        RectNodeUtility.ScreenPointToLocalPoint(
            RectNode!,
            eventData.Position,
            eventData.PressEventCamera,
            out Vector2 local
        );
        return local;
    }

    public virtual void OnPointerDown(PointerEventData eventData)
    {
        if (!IsReady)
            return;
        objDownPos = m_DragObj!.AnchoredPosition;
        pointerDownPos = PointerIn(eventData);
        if (needHitObj)
            hisOnDragObj = eventData.PointerCurrentRaycast.Object == m_DragObj.Owner;
    }

    public virtual void OnBeginDrag(PointerEventData eventData)
    {
        if (!IsReady)
            return;
        if (!CanOutOfArea)
            CalMaxminArea(limitedSize.X, limitedSize.Y); // either rectangle may have another size by now
        isDraging = true;
        objDownPos = m_DragObj!.AnchoredPosition;
        pointerDownPos = PointerIn(eventData);
    }

    public virtual void OnDrag(PointerEventData eventData)
    {
        if (!IsReady || needHitObj && !hisOnDragObj)
            return;
        Vector2 position = objDownPos + PointerIn(eventData) - pointerDownPos;
        if (!horizontal)
            position.X = objDownPos.X;
        if (!vertical)
            position.Y = objDownPos.Y;
        if (!CanOutOfArea)
            ClampToArea(ref position);
        m_DragObj!.AnchoredPosition = position;
    }

    public virtual void OnEndDrag(PointerEventData eventData)
    {
        if (IsReady)
            isDraging = false;
    }

    public virtual void OnPointerUp(PointerEventData eventData)
    {
        // An area that was hidden during the press was not tapped.
        if (!IsReady || isDraging || !IsActive())
            return;
        Vector2 at = PointerIn(eventData) - m_DragObj!.AnchoredPosition;
        OnClick?.Invoke(at.X, at.Y);
    }

    protected override void WhenDestroyed()
    {
        base.WhenDestroyed();
        OnClick = null;
    }
}
