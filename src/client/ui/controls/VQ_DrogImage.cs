using Stage.UIEvents;
using VQ.UI;

/// <summary>
/// An image that reports the direction of a swipe. It keeps its authored appearance until a state is set.
/// </summary>
public class VQ_DrogImage
    : VQ_UIImage,
        IPointerDownHandler,
        IPointerUpHandler,
        IPointerClickHandler,
        IBeginDragHandler,
        IDragHandler,
        IEndDragHandler
{
    private const int Right = 0;
    private const int Left = 1;

    private Vector2 m_beginPointPos;

    // Each callback receives the image and its name. The end of a drag also passes 0 for right or 1 for left.
    public Action<VQ_DrogImage, string>? m_OnDrag { get; set; }
    public Action<VQ_DrogImage, string, int>? m_OnDragEnd { get; set; }
    public Action<VQ_DrogImage, string>? m_OnBeginDrag { get; set; }
    public Action<VQ_DrogImage, string>? m_OnPointerDown { get; set; }
    public Action<VQ_DrogImage, string>? m_OnPointerUp { get; set; }

    /// <summary>Empty, because this image keeps the look that it was authored with instead of the default state.</summary>
    protected override void WhenCreated() { }

    public virtual void OnPointerDown(PointerEventData eventData)
    {
        m_OnPointerDown?.Invoke(this, Name);
        m_beginPointPos = eventData.Position;
        DebugLog.Info("StatPos>>>>>>>>>>" + m_beginPointPos);
    }

    public virtual void OnPointerUp(PointerEventData eventData)
    {
        m_OnPointerUp?.Invoke(this, Name);
        DebugLog.Info("EndPos>>>>>>>>>>" + eventData.Position);
    }

    public virtual void OnBeginDrag(PointerEventData eventData) => m_OnBeginDrag?.Invoke(this, Name);

    public virtual void OnDrag(PointerEventData eventData) => m_OnDrag?.Invoke(this, Name);

    public virtual void OnEndDrag(PointerEventData eventData)
    {
        int direction = eventData.Position.X > m_beginPointPos.X ? Right : Left;
        DebugLog.Info(direction == Right ? "right" : "left");
        m_OnDragEnd?.Invoke(this, Name, direction);
    }

    public virtual void OnPointerClick(PointerEventData eventData) { }
}
