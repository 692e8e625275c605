using Stage.UI;
using Stage.UIEvents;

namespace VQ.UI;

/// <summary>
/// Pairs this object's scroll view with another. Pulling far enough past one end switches to the other view.
/// </summary>
public class VQ_ScollViewSpliter : ScriptComponent, IBeginDragHandler, IEndDragHandler
{
    /// <summary>The side on which the other scroll view lies.</summary>
    public enum ShowDirection
    {
        None,
        OnTop,
        OnBottom,
        OnLeft,
        OnRight,
    }

    /// <summary>The cosine of the widest angle between a pull and its direction.</summary>
    private const float Mainly = 0.6f;

    private ScrollView? m_myScrollRect;
    private Vector3 startPoint;

    /// <summary>The side of the other scroll view. None disables the component.</summary>
    public ShowDirection m_direction;
    public ScrollView? m_otherScrollRect;

    /// <summary>The required pull distance, as a fraction of the scroll view's size.</summary>
    public float m_minRadio = 0.3f;

    /// <summary>This scroll view shows first; the other is hidden.</summary>
    public bool m_showOnStart;

    private bool IsReady =>
        m_direction != ShowDirection.None && m_myScrollRect != null && m_myScrollRect.Content != null;

    protected override void WhenStarted()
    {
        if (m_direction == ShowDirection.None)
            return;
        m_myScrollRect = GetComponent<ScrollView>();
        if (IsReady && m_showOnStart && m_otherScrollRect != null)
            SetShown(m_otherScrollRect, false);
    }

    private static void SetShown(ScrollView view, bool shown)
    {
        if (view.Viewport is var viewport && viewport != null)
            viewport.Owner.SetActive(shown);
    }

    public void OnBeginDrag(PointerEventData eventData)
    {
        if (IsReady)
            startPoint = m_myScrollRect!.Content!.Position;
    }

    public void OnEndDrag(PointerEventData eventData)
    {
        if (IsReady)
            ShowOther(
                CheckShowDirection(
                    GetScrollRectBound(),
                    GetContentBound(),
                    (m_myScrollRect!.Content!.Position - startPoint).Normalized
                )
            );
    }

    public Bounds GetScrollRectBound() =>
        VQ_UIScrollGroup.GetBoundFromRectranform(m_myScrollRect == null ? null : m_myScrollRect.RectNode);

    public Bounds GetContentBound() =>
        VQ_UIScrollGroup.GetBoundFromRectranform(m_myScrollRect == null ? null : m_myScrollRect.Content);

    /// <summary>Returns the side from which the content was pulled far enough away, or None.</summary>
    public ShowDirection CheckShowDirection(Bounds scrollBounds, Bounds contentBounds, Vector3 direction)
    {
        Vector3 least = scrollBounds.Size * m_minRadio;
        Vector3 low = contentBounds.Min - scrollBounds.Min;
        Vector3 high = scrollBounds.Max - contentBounds.Max;
        if (low.Y > least.Y && direction.Y > Mainly)
            return ShowDirection.OnBottom;
        if (low.X > least.X && direction.X > Mainly)
            return ShowDirection.OnLeft;
        if (high.X > least.X && direction.X < -Mainly)
            return ShowDirection.OnRight;
        if (high.Y > least.Y && direction.Y < -Mainly)
            return ShowDirection.OnTop;
        return ShowDirection.None;
    }

    /// <summary>
    /// Switches to the other scroll view if it is on this side, and sets its scroll position for that side.
    /// </summary>
    public void ShowOther(ShowDirection showDirection)
    {
        ScrollView? other = m_otherScrollRect;
        if (
            m_direction == ShowDirection.None
            || showDirection != m_direction
            || other == null
            || other.Viewport == null
            || other.Content == null
        )
            return;
        SetShown(m_myScrollRect!, false);
        SetShown(other, true);
        if (showDirection is ShowDirection.OnTop or ShowDirection.OnBottom)
            other.VerticalNormalizedPosition = showDirection == ShowDirection.OnTop ? 0f : 1f;
        else
            other.HorizontalNormalizedPosition = showDirection == ShowDirection.OnLeft ? 0f : 1f;
    }

    /// <summary>Creates a cube at a world position, for debugging bounds.</summary>
    public static void CreateCube(Vector3 position, string cubeName)
    {
        SceneObject cube = SceneObject.CreateShape(SceneShape.Cube);
        cube.Name = cubeName;
        (cube.Node.Position, cube.Node.LocalScale) = (position, Vector3.One * 3f);
    }
}
