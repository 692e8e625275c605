using Stage.UI;
using Stage.UIEvents;

namespace VQ.UI;

/// <summary>Another area that belongs to a board.</summary>
public class VQ_UICancelBoardAdditional : Selectable
{
    private VQ_UICancelBoard? m_MainBoard;

    public VQ_UICancelBoard? MainBoard
    {
        get => m_MainBoard;
        set
        {
            m_MainBoard = value;
            if (value != null)
                value.AddChildBoard(this);
        }
    }

    public bool PointerInBoard { get; private set; }

    protected override void WhenEnabled()
    {
        base.WhenEnabled();
        if (m_MainBoard != null)
            m_MainBoard.Select();
    }

    public override void OnPointerEnter(PointerEventData eventData)
    {
        base.OnPointerEnter(eventData);
        PointerInBoard = true;
    }

    public override void OnPointerExit(PointerEventData eventData)
    {
        base.OnPointerExit(eventData);
        PointerInBoard = false;
    }

    protected override void WhenDestroyed()
    {
        if (m_MainBoard != null)
            m_MainBoard.DelChildBoard(this);
        base.WhenDestroyed();
    }
}
