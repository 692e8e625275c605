/*
 * Measures each vertical drag step against the last pointer position and moves the group's content
 * when the list itself can scroll no further. The group must call Init first, because Active and
 * DeActive switch the CanvasGroup found or added there. On release, the group gets the drag's
 * vertical direction and picks a view.
 */
using Stage.UI;
using Stage.UIEvents;

/// <summary>
/// One scroll view of a <see cref="VQ_UIScrollGroup"/>. It forwards drags past its ends to the group.
/// </summary>
public class VQ_UIScrollGroupItem : ScriptComponent, IBeginDragHandler, IDragHandler, IEndDragHandler
{
    private const float ShortestDrag = 0.1f;

    private VQ_UIScrollGroup? m_VQ_UIScrollGroup;
    private ScrollView? m_myScrollRect;
    private CanvasGroup? m_canvasGroup;
    private Vector2 lastPosition;

    public void Init(VQ_UIScrollGroup group)
    {
        m_VQ_UIScrollGroup = group;
        m_myScrollRect = GetComponent<ScrollView>();
        m_canvasGroup = GetComponent<CanvasGroup>();
        if (m_canvasGroup == null)
            m_canvasGroup = Owner.AddComponent<CanvasGroup>();
    }

    public void Active() => TakeTouches(true);

    public void DeActive() => TakeTouches(false);

    private void TakeTouches(bool on) => m_canvasGroup!.BlocksRaycasts = m_canvasGroup.Interactable = on;

    public Bounds GetViewportBound() => VQ_UIScrollGroup.GetBoundFromRectranform(m_myScrollRect!.Viewport);

    public Bounds GetScrollViewBound() => VQ_UIScrollGroup.GetBoundFromRectranform((RectNode)Node);

    public void OnBeginDrag(PointerEventData eventData) => lastPosition = eventData.Position;

    public void OnDrag(PointerEventData eventData)
    {
        float way = eventData.Position.Y - lastPosition.Y;
        if (way == 0f || m_VQ_UIScrollGroup == null)
            return;
        // Stored even when the list is not at an end, so distance it scrolled itself never reaches
        // the group as a jump.
        lastPosition = eventData.Position;
        Bounds view = GetViewportBound();
        Bounds content = VQ_UIScrollGroup.GetBoundFromRectranform(m_myScrollRect!.Content);
        // Dragging down requires the content's top at or below the viewport's. Rounding tolerates
        // small gaps: a top 0.4 too high gives -0.4, which counts as 0.
        bool isAtEnd =
            way < 0f ? MathF.Round(view.Max.Y - content.Max.Y) >= 0f : MathF.Round(view.Min.Y - content.Min.Y) <= 0f;
        if (isAtEnd)
            m_VQ_UIScrollGroup.Move(new(0f, way));
    }

    public void OnEndDrag(PointerEventData eventData)
    {
        // Taken from the press position, so a slight move back before release does not flip the
        // direction.
        Vector2 way = eventData.Position - eventData.PressPosition;
        if (way.Length >= ShortestDrag && m_VQ_UIScrollGroup != null)
            m_VQ_UIScrollGroup.DragEnd(new(0f, way.Y));
    }
}
