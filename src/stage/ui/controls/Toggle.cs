/*
 * Keeps an on/off value, its check mark and its group membership in step. Clicks, submits and
 * writes to IsOn end in Set, which stores the value, lets the group turn the others off or refuse
 * a switch-off, fades the mark and raises the event. Registration follows enabling: WhenEnabled
 * and Join enter the group and settle which toggle stays on, while WhenDisabled and Join leave it.
 */
using Stage.Events;
using Stage.UIEvents;

namespace Stage.UI;

/// <summary>An on/off control that flips when clicked. Turning one on turns off the others in its group.</summary>
public class Toggle : Selectable, IPointerClickHandler, ISubmitHandler
{
    public enum ToggleTransition
    {
        None,
        Fade,
    }

    public class ValueEvent : StageEvent<bool>;

    private const float FadeSeconds = 0.1f;
    private bool isOn;
    private ToggleGroup? group;
    private Graphic? graphic;

    /// <summary>The current value. The event is raised only if it changes.</summary>
    public bool IsOn
    {
        get => isOn;
        set => Set(value);
    }
    public ToggleGroup? Group
    {
        get => group;
        set => Join(value);
    }

    /// <summary>The check mark, visible while the toggle is on.</summary>
    public Graphic? Graphic
    {
        get => graphic;
        set
        {
            graphic = value;
            ShowMark(true);
        }
    }
    public ToggleTransition MarkTransition { get; set; } = ToggleTransition.Fade;
    public ValueEvent OnValueChanged { get; set; } = new();

    public void SetIsOnWithoutNotify(bool value) => Set(value, false);

    protected override void WhenEnabled()
    {
        base.WhenEnabled();
        EnterGroup();
        ShowMark(true);
    }

    protected override void WhenDisabled()
    {
        if (group != null)
            group.UnregisterToggle(this);
        base.WhenDisabled();
    }

    private void Join(ToggleGroup? next)
    {
        // The old group is left before the field changes. An inactive toggle just stores the new
        // group, since WhenEnabled registers it later.
        if (IsActiveAndEnabled && group != null)
            group.UnregisterToggle(this);
        group = next;
        if (IsActiveAndEnabled)
            EnterGroup();
    }

    private void EnterGroup()
    {
        if (group == null)
            return;
        group.RegisterToggle(this);
        if (!isOn || !group.IsActive())
            return;
        // Another may have been turned on while this one or the whole group was hidden.
        if (group.LastChosen is var chosen && chosen != null && chosen != this && chosen.CanReplace(this))
        {
            // The chosen toggle may not be in the list yet. AnyTogglesOn must find it, or a group
            // that forbids switch-off would turn this one straight back on.
            group.RegisterToggle(chosen);
            IsOn = false;
        }
        else
            group.NotifyToggleOn(this);
    }

    private bool CanReplace(Toggle other) => isOn && group == other.group && Enabled && Owner.ActiveInHierarchy;

    private void Set(bool value, bool notify = true)
    {
        // Comes before the equality test, so turning on a toggle that is already on still makes it
        // the last chosen.
        if (value && group != null && IsInScene)
            group.LastChosen = this;
        if (isOn == value)
            return;
        isOn = value;
        if (group != null && group.IsActive() && IsActiveAndEnabled)
        {
            // isOn is already stored, so the others find one on when they are turned off and stay
            // off. Switching off the sole lit toggle with AllowSwitchOff false finds none: isOn
            // goes back to true, differs from value, and no event is raised.
            if (isOn || !group.AnyTogglesOn() && !group.AllowSwitchOff)
            {
                isOn = true;
                group.NotifyToggleOn(this, notify);
            }
        }
        ShowMark(MarkTransition == ToggleTransition.None);
        if (notify && isOn == value)
            OnValueChanged.Invoke(isOn);
    }

    private void ShowMark(bool instant)
    {
        if (graphic != null)
            graphic.CrossFadeAlpha(isOn ? 1f : 0f, instant ? 0f : FadeSeconds, true);
    }

    public virtual void OnPointerClick(PointerEventData eventData)
    {
        if (eventData.Button == PointerEventData.InputButton.Left)
            Flip();
    }

    public virtual void OnSubmit(BaseEventData eventData) => Flip();

    private void Flip()
    {
        if (IsActive() && IsInteractable())
            IsOn = !isOn;
    }
}
