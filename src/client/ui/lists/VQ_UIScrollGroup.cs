using System.Collections;
using Stage.UI;

/// <summary>
/// A stack of vertical scroll views in one movable content. Only the current view receives touches. Dragging past its
/// end moves the whole stack, which snaps to a view on release.
/// </summary>
public class VQ_UIScrollGroup : ScriptComponent
{
    private const float Near = 0.1f;

    /// <summary>From top to bottom.</summary>
    public ScrollView[] m_scrollRects = [];

    /// <summary>The one that is current at first.</summary>
    public int startIndex;
    public RectNode? m_viewPort;
    public RectNode? m_content;

    /// <summary>The tolerance, in content units, for deciding which scroll view fills the viewport.</summary>
    public float m_ignoreSize;

    /// <summary>The fraction of the remaining distance that the content moves per second.</summary>
    public float m_smoothForce;

    private VQ_UIScrollGroupItem[] m_scrollItems = [];
    private int curIndex = -1;
    private Routine? glide;

    // Measured on use, because an opening animation can still scale the view when the group starts.
    private Bounds m_viewBound => GetBoundFromRectranform(m_viewPort);
    private float Tolerance => m_ignoreSize * Node.WorldScale.Y;

    protected override void WhenStarted()
    {
        if (m_scrollRects is not { Length: > 0 } || m_viewPort == null || m_content == null)
            return;
        InitVQ_UIScrollGroupItems(m_scrollRects);
        SetCurrentScrollRect(startIndex);
        StartRoutine(Settle());
    }

    /// <summary>Hiding the group ends a glide, during which no scroll view takes touches.</summary>
    protected override void WhenEnabled()
    {
        if (m_scrollItems.Length > 0)
            StartRoutine(Settle());
    }

    private IEnumerator Settle()
    {
        yield return null; // the layout of the first frame
        SetScrollSmoothAuto(false);
    }

    public void InitVQ_UIScrollGroupItems(ScrollView[] scrollRects)
    {
        m_scrollItems = Array.ConvertAll(
            scrollRects,
            view =>
            {
                VQ_UIScrollGroupItem? item = view.GetComponent<VQ_UIScrollGroupItem>();
                if (item == null)
                    item = view.Owner.AddComponent<VQ_UIScrollGroupItem>();
                item.Init(this);
                return item;
            }
        );
    }

    public void SetCurrentScrollRect(int index)
    {
        curIndex = Math.Min(index, m_scrollItems.Length - 1);
        m_scrollItems[curIndex].Active();
    }

    /// <summary>
    /// Moves the current scroll view into the viewport by the shortest distance, then enables its input.
    /// </summary>
    public void SetScrollSmoothAuto(bool smooth)
    {
        StopRoutine(glide);
        foreach (VQ_UIScrollGroupItem item in m_scrollItems)
            item.DeActive();
        Bounds view = m_viewBound;
        Bounds list = m_scrollItems[curIndex].GetScrollViewBound();
        Bounds room = new(list.Center, list.Size - view.Size);
        Vector3 way = room.Size.Y < 0f ? view.Max - list.Max : view.Center - room.ClosestPoint(view.Center);
        // A list that is narrower than the viewport cannot fill it, so it stays where it is.
        if (room.Size.X < 0f)
            way.X = 0f;
        Vector3 target = m_content!.Position + way;
        if (smooth)
            glide = StartRoutine(Glide(target));
        else
            Land(target);
    }

    private IEnumerator Glide(Vector3 target)
    {
        while (MathF.Abs(m_content!.Position.Y - target.Y) >= Near)
        {
            m_content.Position = Vector3.Lerp(m_content.Position, target, m_smoothForce * Time.Delta);
            yield return null;
        }
        Land(target);
    }

    private void Land(Vector3 target)
    {
        m_content!.Position = target;
        m_scrollItems[curIndex].Active();
    }

    /// <summary>Moves the content by the vertical part of the pointer's movement.</summary>
    public void Move(Vector2 distance) => m_content!.AnchoredPosition += new Vector2(0f, distance.Y);

    /// <summary>Chooses the scroll view that the release leaves in the viewport, and goes there.</summary>
    public void DragEnd(Vector2 direction)
    {
        Bounds content = GetBoundFromRectranform(m_content);
        float beyond = content.Max.Y - m_viewBound.Max.Y;
        if (beyond == 0f)
            return;
        float[] heights = Array.ConvertAll(m_scrollItems, item => item.GetScrollViewBound().Size.Y);
        curIndex = direction.Y > 0f ? FirstBelow(heights, beyond) : LastAbove(heights, beyond);
        SetScrollSmoothAuto(true);
    }

    /// <summary>From the top, the first one whose lower edge lies below the viewport.</summary>
    private int FirstBelow(float[] heights, float beyond)
    {
        float view = m_viewBound.Size.Y;
        float above = 0f;
        for (int i = 0; i < heights.Length; i++)
        {
            above += heights[i];
            if (beyond - above - MathF.Max(view - heights[i], 0f) - Tolerance < -view)
                return i;
        }
        return heights.Length - 1;
    }

    /// <summary>From the bottom, the first one whose upper edge lies above the viewport.</summary>
    private int LastAbove(float[] heights, float beyond)
    {
        float below = -m_content!.Rect.Height * m_content.WorldScale.Y;
        for (int i = heights.Length - 1; i > 0; i--)
        {
            below += heights[i];
            if (Tolerance + beyond + below > 0f)
                return i;
        }
        return 0;
    }

    /// <summary>Returns the world bounds of a rectangle, or empty bounds for null.</summary>
    public static Bounds GetBoundFromRectranform(RectNode? rect) =>
        rect == null ? default : Bounds.MinMax(rect.TransformPoint(rect.Rect.Min), rect.TransformPoint(rect.Rect.Max));
}
