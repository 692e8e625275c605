/*
 * Turns a left click or a submit into OnClick. Both handlers end in Press, which invokes the event
 * only while the control is active and interactable, and otherwise ignores the input.
 */
using Stage.Events;
using Stage.UIEvents;

namespace Stage.UI;

/// <summary>A control that raises an event when it is clicked.</summary>
public class Button : Selectable, IPointerClickHandler, ISubmitHandler
{
    public class ClickEvent : StageEvent;

    public ClickEvent OnClick { get; set; } = new();

    public virtual void OnPointerClick(PointerEventData eventData)
    {
        if (eventData.Button == PointerEventData.InputButton.Left)
            Press();
    }

    public virtual void OnSubmit(BaseEventData eventData) => Press();

    private void Press()
    {
        if (IsActive() && IsInteractable())
            OnClick.Invoke();
    }
}
