/*
 * Connects a view's controls to its virtual event hooks. A view passes a control to the matching
 * Register or Resister method, which rejects null and then either attaches listeners to the
 * control's events or fills its callback members. When the control fires, the hook is called
 * virtually, so an override in the derived view runs. Where there is an Unregister method, it
 * clears the same events or members, so a change to one of the pair needs the same change in the
 * other. Buttons with a press effect share one helper, which scales them before the hook runs.
 */
using System.Diagnostics.CodeAnalysis;
using Stage.Events;
using Stage.UI;
using VQ.Chat;

namespace VQ.UI;

// A view registers each control whose events it wants. Registering or unregistering a control removes all other
// listeners of those events.
public abstract partial class VQ_ViewBase
{
    /// <summary>
    /// Logs the view's name and returns true for null, so callers skip an unassigned control rather
    /// than throw. NotNullWhen(false) tells the compiler that the control is not null once this has
    /// returned false, which is why callers then use it without another check.
    /// </summary>
    private bool IsMissing([NotNullWhen(false)] StageObject? control)
    {
        if (control != null)
            return false;
        DebugLog.Error("[UI异常] " + Name);
        return true;
    }

    /// <summary>
    /// Clears before adding, so registering the same control twice still calls the hook once per
    /// event. A null event is skipped without a log entry.
    /// </summary>
    private static void Listen<A>(StageEvent<A>? to, StageAction<A> listener)
    {
        to?.RemoveAllListeners();
        to?.AddListener(listener);
    }

    private static void Listen(StageEvent? to, StageAction listener)
    {
        to?.RemoveAllListeners();
        to?.AddListener(listener);
    }

    /// <summary>A pressed button shrinks, and grows back when it is let go.</summary>
    private void ListenToPress(VQ_UIButton btn, StageAction down, StageAction up)
    {
        // The scaling and the hook share one listener, because a second Listen call on the same
        // event would remove the first.
        Listen(
            btn.OnButtonPointerDown,
            () =>
            {
                ExecuteButtonScale(btn);
                down();
            }
        );
        Listen(
            btn.OnButtonPointerUp,
            () =>
            {
                VQ_ButtonScale.Release(btn);
                up();
            }
        );
    }

    /// <summary>
    /// Ends the scaling along with the hooks, since both sit in the same listeners.
    /// </summary>
    private static void UnregisterPress(VQ_UIButton btn)
    {
        btn.OnButtonPointerDown?.RemoveAllListeners();
        btn.OnButtonPointerUp?.RemoveAllListeners();
    }

    /// <summary>
    /// Checks for null itself because it is public and can be called with a button that has not
    /// passed through a Register method.
    /// </summary>
    public void ExecuteButtonScale(VQ_UIButton? btn)
    {
        if (!IsMissing(btn))
            VQ_ButtonScale.Press(btn);
    }

    /// <summary>Plays the named sound, or the default button sound if the name is empty.</summary>
    public void PlayButtonEvent(string? eventName) => ClickSound.PlayForButton(eventName);

    public void RegisterButtonClickEvent(VQ_UIButton? btn)
    {
        if (IsMissing(btn))
            return;
        // btn.Owner is read when the event fires, not at registration. As btn is declared as
        // VQ_UIButton, the compiler binds these calls to the Button overloads even if the object
        // is a VQ_RepeatButton; that type needs ResisterRepeatButton to reach its own hooks.
        ListenToPress(btn, () => OnButtonClickDown(btn.Owner, btn), () => OnButtonClickUp(btn.Owner, btn));
        Listen(btn.OnClick, () => OnButtonClick(btn.Owner, btn));
    }

    public void UnregisterButtonCLickEvent(VQ_UIButton? btn)
    {
        if (IsMissing(btn))
            return;
        UnregisterPress(btn);
        btn.OnClick.RemoveAllListeners();
    }

    public void RegisterEmptyButtonClickEvent(VQ_UIEmptyButton? btn)
    {
        if (IsMissing(btn))
            return;
        Listen(
            btn.onClick,
            () =>
            {
                // Only the click is listened to here, so no pointer-up listener would undo the
                // shrinking; andRelease asks for both halves at once.
                VQ_ButtonScale.Press(btn, andRelease: true);
                OnButtonClick(btn.Owner, btn);
            }
        );
    }

    public void UnregisterEmptyButtonClickEvent(VQ_UIEmptyButton? btn)
    {
        if (!IsMissing(btn))
            btn.onClick?.RemoveAllListeners();
    }

    public void RegisterSliderEvent(Slider? slider)
    {
        // A slider moved to 0.5 arrives as OnValueChange(owner, 0.5, 0, false, "").
        if (!IsMissing(slider))
            Listen(slider.OnValueChanged, value => OnValueChange(slider.Owner, value, 0, false, ""));
    }

    public void UnregisterSliderEvent(Slider? slider)
    {
        if (!IsMissing(slider))
            slider.OnValueChanged.RemoveAllListeners();
    }

    public void RegisterToggleEvent(Toggle? toggle)
    {
        if (!IsMissing(toggle))
            Listen(toggle.OnValueChanged, isOn => OnValueChange(toggle.Owner, 0f, 0, isOn, ""));
    }

    public void UnregisterToggleEvent(Toggle? toggle)
    {
        if (!IsMissing(toggle))
            toggle.OnValueChanged.RemoveAllListeners();
    }

    public void RegisterDropDownEvent(Dropdown? dropdown)
    {
        // Choosing the entry with index 2 arrives as intValue 2. Index 0 looks the same as the
        // filler that other controls pass, so an override must tell controls apart by go.
        if (!IsMissing(dropdown))
            Listen(dropdown.OnValueChanged, index => OnValueChange(dropdown.Owner, 0f, index, false, ""));
    }

    public void UnregisterDropDownEvent(Dropdown? dropdown)
    {
        if (!IsMissing(dropdown))
            dropdown.OnValueChanged.RemoveAllListeners();
    }

    public void RegisterInputFieldEvent(InputField? input)
    {
        if (!IsMissing(input))
            Listen(input.OnValueChanged, text => OnValueChange(input.Owner, 0f, 0, false, text));
    }

    public void UnregisterInputFieldEvent(InputField? input)
    {
        if (!IsMissing(input))
            input.OnValueChanged.RemoveAllListeners();
    }

    public void RegisterJoystick(VQ_Joystick? joystick)
    {
        if (!IsMissing(joystick))
        {
            // Assignment replaces an earlier handler instead of adding to it, and the type of each
            // callback selects the VQ_Joystick overload of the hook.
            joystick.OnClick = OnButtonClick;
            joystick.OnDown = OnButtonClickDown;
            joystick.OnUp = OnButtonClickUp;
        }
    }

    public void UnregisterJoystick(VQ_Joystick? joystick)
    {
        if (!IsMissing(joystick))
        {
            joystick.OnClick = null;
            joystick.OnDown = null;
            joystick.OnUp = null;
        }
    }

    public void RegisterListView(VQ_UIListView? listView)
    {
        if (IsMissing(listView))
            return;
        // Plain assignment drops any handler set before, so a list view reports to the view that
        // registered it last.
        listView.onInit = OnListViewInit;
        listView.onCellCreated = OnCellCreated;
        listView.onDragEnd = OnListViewDragEnd;
        listView.onClick = OnListViewCellClick;
        listView.onDoubleClick = OnListViewDoubleClick;
        listView.onClickEnd = OnListViewClickCellEnd;
        listView.onSelected = OnListViewSelected;
        listView.onDeselected = OnListViewDeselected;
        listView.onValueChange = OnListViewValueChange;
        listView.onLongPressEvent = OnListViewLongPress;
    }

    public void UnregisterListView(VQ_UIListView? listView)
    {
        if (IsMissing(listView))
            return;
        listView.onInit = null;
        listView.onCellCreated = null;
        listView.onDragEnd = null;
        listView.onClick = null;
        listView.onDoubleClick = null;
        listView.onClickEnd = null;
        listView.onSelected = null;
        listView.onDeselected = null;
        listView.onValueChange = null;
        listView.onLongPressEvent = null;
    }

    /// <summary>
    /// Hands over the click hook, but ListenToSwitch uses it only if runValChange is false.
    /// </summary>
    public void ResisterSwitchButton(VQ_SwitchBase? sb)
    {
        if (!IsMissing(sb))
            ListenToSwitch(sb, OnSwitchButtonClick);
    }

    public void UnregisterSwitchButton(VQ_SwitchBase? sb)
    {
        if (!IsMissing(sb))
            UnregisterSwitch(sb);
    }

    /// <summary>
    /// Differs from ResisterSwitchButton only in the click hook. With runValChange set, both kinds
    /// of switch end in OnValueChange.
    /// </summary>
    public void ResisterSwitchObj(VQ_SwitchObj? sb)
    {
        if (!IsMissing(sb))
            ListenToSwitch(sb, OnSwitchObjClick);
    }

    public void UnregisterSwitchObj(VQ_SwitchObj? sb)
    {
        if (!IsMissing(sb))
            UnregisterSwitch(sb);
    }

    /// <summary>
    /// With runValChange, this also removes the switch's own listener, so its appearance stops following its value.
    /// </summary>
    private void ListenToSwitch(VQ_SwitchBase sb, StageAction<SceneObject, VQ_SwitchBase, bool> click)
    {
        if (sb.runValChange)
            RegisterToggleEvent(sb);
        else
            sb.OnClick = click;
    }

    /// <summary>
    /// Reads runValChange again rather than remembering what was registered. The flag must
    /// therefore have the same value as at registration, or the other path is cleared and the hook
    /// stays attached.
    /// </summary>
    private void UnregisterSwitch(VQ_SwitchBase sb)
    {
        if (sb.runValChange)
            UnregisterToggleEvent(sb);
        else
            sb.OnClick = null;
    }

    public void ResisterRepeatButton(VQ_RepeatButton? btn)
    {
        if (IsMissing(btn))
            return;
        ListenToPress(btn, () => OnButtonClickDown(btn.Owner, btn), () => OnButtonClickUp(btn.Owner, btn));
        // The click hook is driven by OnRespond, not by OnClick as for a plain button.
        Listen(btn.OnRespond, () => OnButtonClick(btn.Owner, btn));
    }

    public void UnregisterRepeatButton(VQ_RepeatButton? btn)
    {
        if (IsMissing(btn))
            return;
        UnregisterPress(btn);
        btn.OnRespond?.RemoveAllListeners();
    }

    public void ResisterLongPressButton(VQ_LongPressButton? btn)
    {
        if (IsMissing(btn))
            return;
        ListenToPress(btn, () => OnButtonClickDown(btn.Owner, btn), () => OnButtonClickUp(btn.Owner, btn));
        // No click hook is attached here, so a short tap reaches the view through this
        // registration only as down and up.
        btn.OnLongPress = OnButtonClickLongDown;
    }

    public void UnregisterLongPressButton(VQ_LongPressButton? btn)
    {
        if (IsMissing(btn))
            return;
        UnregisterPress(btn);
        btn.OnLongPress = null;
    }

    public void ResisterVQSlider(VQ_UISlider? slider)
    {
        if (IsMissing(slider))
            return;
        // Value changes take the plain slider path to OnValueChange, while the two pointer hooks
        // receive the slider itself instead of its Owner.
        RegisterSliderEvent(slider);
        Listen(slider.onPointerUp, value => OnSliderPointerUp(slider, value));
        Listen(slider.onPointerDown, value => OnSliderPointerDown(slider, value));
    }

    public void UnregisterVQSlider(VQ_UISlider? slider)
    {
        if (IsMissing(slider))
            return;
        // Stops the OnValueChange calls too, not just the pointer hooks.
        UnregisterSliderEvent(slider);
        slider.onPointerUp?.RemoveAllListeners();
        slider.onPointerDown?.RemoveAllListeners();
    }

    /// <summary>Adds to the list's existing callbacks, so registering twice calls each hook twice.</summary>
    public void ResisterOnVQInfiniteScrollHelper(VQ_InfiniteScrollHelper? helper)
    {
        // The order matters: helper.Scroll may be read only once helper is known not to be null. A
        // helper without a Scroll is logged and skipped in the same way.
        if (IsMissing(helper) || IsMissing(helper.Scroll))
            return;
        helper.Scroll.OnFill += OnVQInfiniteScrollHelper_OnFill;
        // OnHeight returns a value, and a C# delegate with several handlers returns the result of
        // the last one, so a handler added later decides the height.
        helper.Scroll.OnHeight += OnVQInfiniteScrollHelper_OnHeight;
        helper.Scroll.OnPull += OnVQInfiniteScrollHelper_OnPullItem;
    }
}
