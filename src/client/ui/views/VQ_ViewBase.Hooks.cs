/*
 * Supplies the do-nothing virtual methods that the registration methods of this class attach to
 * controls, so a view overrides just those it needs. Button hooks are overloaded by control type,
 * and the compiler picks the overload from the type declared at registration: overriding the
 * Button version does not catch a repeat button registered as such. Several hooks are assigned
 * directly to a control's callbacks, so their parameter lists must stay compatible with those
 * delegate types.
 */
using Stage.UI;
using VQ.Chat;

namespace VQ.UI;

// The event hooks for registered controls. The parameter "go" is the control's object.
public abstract partial class VQ_ViewBase
{
    public virtual void OnButtonClick(SceneObject go, Button button) { }

    /// <summary>
    /// The press and release effect has already been requested when this runs.
    /// </summary>
    public virtual void OnButtonClick(SceneObject go, VQ_UIEmptyButton button) { }

    /// <summary>Called repeatedly while the button is held.</summary>
    public virtual void OnButtonClick(SceneObject go, VQ_RepeatButton button) { }

    /// <summary>
    /// Assigned straight to the joystick's OnClick, so no button scaling precedes it.
    /// </summary>
    public virtual void OnButtonClick(SceneObject go, VQ_Joystick button) { }

    /// <summary>
    /// Runs after the shrinking of the pressed button has been triggered.
    /// </summary>
    public virtual void OnButtonClickDown(SceneObject go, Button button) { }

    public virtual void OnButtonClickDown(SceneObject go, VQ_RepeatButton button) { }

    public virtual void OnButtonClickDown(SceneObject go, VQ_LongPressButton button) { }

    public virtual void OnButtonClickDown(SceneObject go, VQ_Joystick button) { }

    /// <summary>
    /// Runs after VQ_ButtonScale.Release has been called for the button.
    /// </summary>
    public virtual void OnButtonClickUp(SceneObject go, Button button) { }

    public virtual void OnButtonClickUp(SceneObject go, VQ_RepeatButton button) { }

    public virtual void OnButtonClickUp(SceneObject go, VQ_LongPressButton button) { }

    public virtual void OnButtonClickUp(SceneObject go, VQ_Joystick button) { }

    // No control raises these by itself.
    public virtual void OnButtonClickExit(SceneObject go, Button button) { }

    public virtual void OnButtonClickExit(SceneObject go, VQ_RepeatButton button) { }

    public virtual void OnButtonClickExit(SceneObject go, VQ_LongPressButton button) { }

    /// <summary>The button was held long enough.</summary>
    public virtual void OnButtonClickLongDown(SceneObject go, VQ_LongPressButton button) { }

    /// <summary>
    /// Reached only if the switch's runValChange is false; otherwise the new state arrives as
    /// boolValue in OnValueChange.
    /// </summary>
    public virtual void OnSwitchButtonClick(SceneObject go, VQ_SwitchBase sb, bool isOn) { }

    /// <summary>
    /// Takes a VQ_SwitchBase because both switch hooks are passed as the same delegate type, so an
    /// override that needs members of VQ_SwitchObj has to cast.
    /// </summary>
    public virtual void OnSwitchObjClick(SceneObject go, VQ_SwitchBase sb, bool isOn) { }

    /// <summary>
    /// The value is in the parameter that matches the control's type. The others are 0, false or empty.
    /// </summary>
    public virtual void OnValueChange(
        SceneObject go,
        float floatValue,
        int intValue,
        bool boolValue,
        string stringValue
    ) { }

    /// <summary>
    /// Comes in addition to OnValueChange, which reports the movement of the same slider.
    /// </summary>
    public virtual void OnSliderPointerUp(VQ_UISlider slider, float value) { }

    public virtual void OnSliderPointerDown(VQ_UISlider slider, float value) { }

    /// <summary>The cell now shows this item.</summary>
    public virtual void OnListViewInit(
        VQ_ListViewBase listView,
        VQ_UIListViewCell? cell,
        object? data,
        int cellIndex
    ) { }

    /// <summary>
    /// Cell, target and data are declared nullable, so an override must check them before use.
    /// </summary>
    public virtual void OnListViewCellClick(
        VQ_UIListView listView,
        VQ_UIListViewCell? cell,
        SceneObject? target,
        int dataIndex,
        object? data
    ) { }

    public virtual void OnListViewDoubleClick(
        VQ_UIListView listView,
        VQ_UIListViewCell? cell,
        SceneObject? target,
        int dataIndex,
        object? data
    ) { }

    public virtual void OnListViewClickCellEnd(
        VQ_UIListView listView,
        VQ_UIListViewCell? cell,
        SceneObject? target,
        int dataIndex,
        object? data
    ) { }

    public virtual void OnListViewLongPress(
        VQ_UIListView listView,
        VQ_UIListViewCell? cell,
        SceneObject? target,
        int dataIndex,
        object? data
    ) { }

    /// <summary>
    /// Unlike the click hooks, this passes neither index nor data, so an override has to work out
    /// the item from the cell, which may be null.
    /// </summary>
    public virtual void OnListViewValueChange(
        VQ_UIListView listView,
        VQ_UIListViewCell? cell,
        SceneObject? target,
        bool selected
    ) { }

    /// <summary>
    /// No cell is passed, so the item is identified by dataIndex or data.
    /// </summary>
    public virtual void OnListViewSelected(VQ_UIListView listView, int dataIndex, object? data) { }

    public virtual void OnListViewDeselected(VQ_UIListView listView, int dataIndex, object? data) { }

    /// <summary>Called when all cells have been created.</summary>
    public virtual void OnCellCreated(VQ_ListViewBase listView) { }

    public virtual void OnListViewDragEnd(VQ_ListViewBase listView) { }

    public virtual void OnRefreshCreated(VQ_UIListView listView) { }

    /// <summary>
    /// An override has to put the content for this index into item; the default leaves item as it
    /// is.
    /// </summary>
    public virtual void OnVQInfiniteScrollHelper_OnFill(
        VQ_InfiniteScrollHelper? helper,
        int index,
        SceneObject item
    ) { }

    /// <summary>
    /// The result is the height given to the scroll for this index. A view that registers a
    /// VQ_InfiniteScrollHelper must override it to report anything but 0.
    /// </summary>
    public virtual int OnVQInfiniteScrollHelper_OnHeight(VQ_InfiniteScrollHelper? helper, int index) => 0;

    /// <summary>The chat list was pulled past an end.</summary>
    public virtual void OnVQInfiniteScrollHelper_OnPullItem(
        VQ_InfiniteScrollHelper? helper,
        VQ_InfiniteScroll.Direction direction
    ) { }
}
