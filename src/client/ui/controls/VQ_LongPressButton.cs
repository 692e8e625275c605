using Stage.Events;
using Stage.UIEvents;

namespace VQ.UI;

/// <summary>A button that fires once after it has been held long enough.</summary>
public class VQ_LongPressButton : VQ_UIButton
{
    [Authored]
    private float longPressDuration = 2f;
    private bool m_isPointDown;
    private float m_lastRespondTime;

    public StageAction<SceneObject, VQ_LongPressButton>? OnLongPress { get; set; }

    /// <summary>Whether the button also raises ordinary clicks.</summary>
    public bool IsUseButtonOnClick { get; set; }

    public void SetLongPressDuration(float val) => longPressDuration = val;

    // This only ends the hold. The appearance is not reset until the button is enabled again.
    protected override void WhenDisabled() => (m_isPointDown, m_lastRespondTime) = (false, 0f);

    public override void OnPointerDown(PointerEventData eventData)
    {
        m_isPointDown = true;
        m_lastRespondTime = Time.Now;
        base.OnPointerDown(eventData);
    }

    protected override void EachLateFrame()
    {
        m_isPointDown &= Interactable; // greying out the button ends the hold
        if (!m_isPointDown || Time.Now - m_lastRespondTime < longPressDuration)
            return;
        m_isPointDown = false;
        OnLongPress?.Invoke(Owner, this);
    }

    public override void OnPointerUp(PointerEventData eventData)
    {
        m_isPointDown = false;
        base.OnPointerUp(eventData);
    }

    public override void OnPointerExit(PointerEventData eventData)
    {
        m_isPointDown = false;
        base.OnPointerExit(eventData);
    }

    public override void OnPointerClick(PointerEventData eventData)
    {
        if (IsUseButtonOnClick)
            base.OnPointerClick(eventData);
    }
}
