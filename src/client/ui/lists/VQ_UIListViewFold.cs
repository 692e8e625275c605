using Stage.UI;
using Stage.UIEvents;

namespace VQ.UI;

/// <summary>
/// An accordion list. Selecting a parent cell collapses the open one, scrolls it to the top and slides out its child
/// cells. Scripts create the cells and add the parents once and the children before each selection.
/// </summary>
public class VQ_UIListViewFold : ScriptComponent, IEndDragHandler
{
    private const float Near = 0.1f;

    private readonly List<RectNode> m_parents = [];
    private readonly List<RectNode> m_children = [];

    /// <summary>The current step of the opening animation, run each frame.</summary>
    private Action? onListUpdate;
    private RectNode? currentParent;
    private Vector2 posStart;
    private Vector2 moveTarPos;

    /// <summary>The scroll view. If null, the one on this object is used.</summary>
    public ScrollView? scrollRect;

    // For the scripts that make the cells.
    public RectNode? parentPrefab;
    public RectNode? childPrefab;

    /// <summary>The spacing between cells.</summary>
    public float space = 10f;

    /// <summary>The fraction of the remaining distance that cells move per second.</summary>
    public float moveForce = 9f;
    public bool moveToTop = true;

    // Scripts lay the cells out when their view opens, which is before the first frame.
    private ScrollView Scroll => scrollRect != null ? scrollRect : scrollRect = GetComponent<ScrollView>()!;
    private RectNode Content => Scroll.Content!;
    private float Share => MathF.Min(1f, Time.Delta * moveForce);

    protected override void EachFrame() => onListUpdate?.Invoke();

    public void AddParent(RectNode parentCell) => m_parents.Add(parentCell);

    /// <summary>Also ends a running animation, which would move the parents that are added next.</summary>
    public void ClearParent()
    {
        m_parents.Clear();
        onListUpdate = null;
    }

    public void AddChild(RectNode childCell) => m_children.Add(childCell);

    public void ClearChildren() => m_children.Clear();

    /// <summary>Lays the parents out, all closed.</summary>
    public void ShowParents()
    {
        SetParentsPosition();
        posStart = Content.AnchoredPosition;
    }

    public void SetParentsPosition()
    {
        float y = 0f;
        foreach (RectNode parent in m_parents)
        {
            float height = parent.Rect.Height;
            parent.AnchoredPosition = new(0f, y - height / 2f);
            parent.LocalScale = Vector3.One;
            y -= height + space;
        }
        Content.SetHeight(-y);
    }

    public void ShowChildrenByParent(RectNode parentTrans) => SelectOneParent(parentTrans);

    public void SelectOneParent(RectNode parentTrans)
    {
        currentParent = parentTrans;
        Scroll.Movement = ScrollView.MovementType.Unrestricted;
        HideChildren();
    }

    public void HideChildren()
    {
        foreach (RectNode child in m_children)
            child.Owner.SetActive(false);
        onListUpdate = ResetParents;
    }

    /// <summary>Closes what was open. The chosen parent stays where it is on the screen.</summary>
    public void ResetParents()
    {
        Vector2 before = currentParent!.AnchoredPosition;
        SetParentsPosition();
        Vector2 now = currentParent.AnchoredPosition;
        if (moveToTop)
            Content.AnchoredPosition += before - now;
        else
            Scroll.Movement = ScrollView.MovementType.Elastic;
        moveTarPos = posStart - now - new Vector2(0f, currentParent.Rect.Height / 2f);
        onListUpdate = MoveParentToTop;
    }

    public void MoveParentToTop()
    {
        if (moveToTop && !Glide(Content, moveTarPos))
            return;
        foreach (RectNode child in m_children)
            child.AnchoredPosition = currentParent!.AnchoredPosition;
        onListUpdate = ShowChildren;
    }

    /// <summary>
    /// Slides the children out and the following parents down. When the first child arrives, all cells snap into place.
    /// </summary>
    public void ShowChildren()
    {
        Vector2 top = currentParent!.AnchoredPosition - new Vector2(0f, currentParent.Rect.Height / 2f + space);
        bool isPlaced = false;
        float opened = 0f;
        foreach (RectNode child in m_children)
        {
            child.SetAsFirstSibling(); // drawn behind the parents
            child.Owner.SetActive(true);
            isPlaced = Slide(child, ref top, isPlaced);
            if (isPlaced)
                opened += child.Rect.Height + space;
        }
        foreach (RectNode parent in m_parents.Skip(m_parents.IndexOf(currentParent) + 1))
            Slide(parent, ref top, isPlaced);
        if (!isPlaced)
            return;
        Content.SetHeight(Content.Rect.Height + opened);
        onListUpdate = null;
    }

    /// <summary>Moves a cell towards the next free place, or puts it there.</summary>
    private bool Slide(RectNode cell, ref Vector2 top, bool atOnce)
    {
        float height = cell.Rect.Height;
        Vector2 place = top - new Vector2(0f, height / 2f);
        top.Y -= height + space;
        if (!atOnce)
            return Glide(cell, place);
        cell.AnchoredPosition = place;
        return true;
    }

    /// <summary>Moves the node one step towards the target. Returns true when it has arrived.</summary>
    private bool Glide(RectNode node, Vector2 to)
    {
        bool isThere = Vector2.Distance(node.AnchoredPosition, to) < Near;
        node.AnchoredPosition = isThere ? to : Vector2.Lerp(node.AnchoredPosition, to, Share);
        return isThere;
    }

    public void OnEndDrag(PointerEventData eventData)
    {
        if (Scroll.Movement == ScrollView.MovementType.Unrestricted)
            Scroll.Movement = ScrollView.MovementType.Elastic;
    }
}
