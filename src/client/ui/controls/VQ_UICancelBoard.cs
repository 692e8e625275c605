using Stage.Events;
using Stage.UI;
using Stage.UIEvents;

namespace VQ.UI;

public class CancelBoardEvent : StageEvent;

/// <summary>
/// A menu or tooltip that detects presses outside it by holding the selection while it is shown. Presses on its
/// additional boards and on a tutorial hole mask count as inside.
/// </summary>
public class VQ_UICancelBoard : Selectable
{
    private readonly List<VQ_UICancelBoardAdditional> childrenBoard = [];
    private readonly List<RaycastResult> hits = [];
    private bool m_childSelected;

    public CancelBoardEvent? OnDeselected { get; set; } = new();

    public void AddChildBoard(VQ_UICancelBoardAdditional child)
    {
        if (!childrenBoard.Contains(child))
            childrenBoard.Add(child);
    }

    public void DelChildBoard(VQ_UICancelBoardAdditional child) => childrenBoard.Remove(child);

    protected override void WhenEnabled()
    {
        base.WhenEnabled();
        Select();
    }

    /// <summary>Takes the selection now, and again in every late-frame hook from now on.</summary>
    public override void Select()
    {
        // Another board may have opened this one while it lost the selection. The next late-frame hook then takes it.
        m_childSelected = true;
        EventSystem? system = EventSystem.Current;
        if (system != null && !system.AlreadySelecting)
            system.SetSelected(Owner);
    }

    protected override void EachLateFrame()
    {
        if (!m_childSelected)
            return;
        m_childSelected = false;
        Select();
    }

    public override void OnDeselect(BaseEventData eventData)
    {
        if (eventData is not PointerEventData pointer || IsInside(pointer))
        {
            m_childSelected = true;
            return;
        }
        base.OnDeselect(eventData);
        OnDeselected?.Invoke();
    }

    private bool IsInside(PointerEventData pointer)
    {
        EventSystem? system = EventSystem.Current;
        if (system == null)
            return false;
        system.RaycastAll(pointer, hits);
        return hits.Exists(hit => Belongs(hit.Object!));
    }

    private bool Belongs(SceneObject hit) =>
        hit.Node.IsChildOf(Node)
        || hit.GetComponent<VQ_HoleMask>() != null
        || childrenBoard.Exists(board => board.Owner == hit);

    protected override void WhenDestroyed()
    {
        OnDeselected?.RemoveAllListeners();
        base.WhenDestroyed();
    }
}
