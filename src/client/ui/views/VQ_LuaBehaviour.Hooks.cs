using Stage.UI;
using VQ.Chat;
using VQ.UI;

namespace VQ.Lua;

// Control events reach the script with their own arguments only, except the two that put the table first.
public partial class VQ_LuaBehaviour
{
    public override void OnButtonClick(SceneObject go, Button button) => Tell("OnButtonClick", go, button);

    public override void OnButtonClick(SceneObject go, VQ_UIEmptyButton button) => Tell("OnButtonClick", go, button);

    public override void OnButtonClick(SceneObject go, VQ_RepeatButton button) => Tell("OnButtonClick", go, button);

    public override void OnButtonClick(SceneObject go, VQ_Joystick button) => Tell("OnButtonClick", go, button);

    public override void OnButtonClickDown(SceneObject go, Button button) => Tell("OnButtonClickDown", go, button);

    public override void OnButtonClickDown(SceneObject go, VQ_RepeatButton button) =>
        Tell("OnButtonClickDown", go, button);

    public override void OnButtonClickDown(SceneObject go, VQ_LongPressButton button) =>
        Tell("OnButtonClickDown", go, button);

    public override void OnButtonClickDown(SceneObject go, VQ_Joystick button) => Tell("OnButtonClickDown", go, button);

    public override void OnButtonClickUp(SceneObject go, Button button) => Tell("OnButtonClickUp", go, button);

    public override void OnButtonClickUp(SceneObject go, VQ_RepeatButton button) => Tell("OnButtonClickUp", go, button);

    public override void OnButtonClickUp(SceneObject go, VQ_LongPressButton button) =>
        Tell("OnButtonClickUp", go, button);

    public override void OnButtonClickUp(SceneObject go, VQ_Joystick button) => Tell("OnButtonClickUp", go, button);

    public override void OnButtonClickExit(SceneObject go, Button button) => Tell("OnButtonClickExit", go, button);

    public override void OnButtonClickExit(SceneObject go, VQ_RepeatButton button) =>
        Tell("OnButtonClickExit", go, button);

    public override void OnButtonClickExit(SceneObject go, VQ_LongPressButton button) =>
        Tell("OnButtonClickExit", go, button);

    public override void OnButtonClickLongDown(SceneObject go, VQ_LongPressButton button) =>
        Tell("OnButtonClickLongDown", go, button);

    public override void OnSwitchButtonClick(SceneObject go, VQ_SwitchBase sb, bool isOn) =>
        Tell("OnSwitchButtonClick", go, sb, isOn);

    public override void OnSwitchObjClick(SceneObject go, VQ_SwitchBase sb, bool isOn) =>
        Tell("OnSwitchObjClick", go, sb, isOn);

    public override void OnValueChange(
        SceneObject go,
        float floatValue,
        int intValue,
        bool boolValue,
        string stringValue
    ) => Tell("OnValueChange", go, floatValue, intValue, boolValue, stringValue);

    public override void OnSliderPointerUp(VQ_UISlider slider, float value) => Tell("OnSliderPointerUp", slider, value);

    public override void OnSliderPointerDown(VQ_UISlider slider, float value) =>
        Tell("OnSliderPointerDown", slider, value);

    public override void OnListViewInit(
        VQ_ListViewBase listView,
        VQ_UIListViewCell? cell,
        object? data,
        int cellIndex
    ) => Tell("OnListViewInit", listView, cell, data, cellIndex);

    public override void OnListViewCellClick(
        VQ_UIListView listView,
        VQ_UIListViewCell? cell,
        SceneObject? target,
        int dataIndex,
        object? data
    ) => Tell("OnListViewCellClick", listView, cell, target, dataIndex, data);

    public override void OnListViewDoubleClick(
        VQ_UIListView listView,
        VQ_UIListViewCell? cell,
        SceneObject? target,
        int dataIndex,
        object? data
    ) => Tell("OnListViewDoubleClick", listView, cell, target, dataIndex, data);

    public override void OnListViewClickCellEnd(
        VQ_UIListView listView,
        VQ_UIListViewCell? cell,
        SceneObject? target,
        int dataIndex,
        object? data
    ) => Tell("OnListViewClickCellEnd", listView, cell, target, dataIndex, data);

    public override void OnListViewLongPress(
        VQ_UIListView listView,
        VQ_UIListViewCell? cell,
        SceneObject? target,
        int dataIndex,
        object? data
    ) => Tell("OnListViewLongPress", listView, cell, target, dataIndex, data);

    public override void OnListViewValueChange(
        VQ_UIListView listView,
        VQ_UIListViewCell? cell,
        SceneObject? target,
        bool selected
    ) => Tell("OnListViewValueChange", listView, cell, target, selected);

    public override void OnListViewSelected(VQ_UIListView listView, int dataIndex, object? data) =>
        Tell("OnListViewSelected", listView, dataIndex, data);

    public override void OnListViewDeselected(VQ_UIListView listView, int dataIndex, object? data) =>
        Tell("OnListViewDeselected", listView, dataIndex, data);

    public override void OnCellCreated(VQ_ListViewBase listView) => Tell("OnCellCreated", _LuaTable, listView);

    public override void OnListViewDragEnd(VQ_ListViewBase listView) => Tell("OnListViewDragEnd", _LuaTable, listView);

    public override void OnRefreshCreated(VQ_UIListView listView) =>
        throw new NotImplementedException("Scripts do not hear that a list was refreshed.");

    public override void OnVQInfiniteScrollHelper_OnFill(
        VQ_InfiniteScrollHelper? helper,
        int index,
        SceneObject item
    ) => Tell("OnVQInfiniteScrollHelper_OnFill", helper, index, item);

    public override int OnVQInfiniteScrollHelper_OnHeight(VQ_InfiniteScrollHelper? helper, int index)
    {
        using LuaRuntime.LuaFunction? function = Find("OnVQInfiniteScrollHelper_OnHeight");
        return function?.Invoke<VQ_InfiniteScrollHelper?, int, object?>(helper, index) is double height
            ? (int)height
            : 0;
    }

    public override void OnVQInfiniteScrollHelper_OnPullItem(
        VQ_InfiniteScrollHelper? helper,
        VQ_InfiniteScroll.Direction direction
    ) => Tell("OnVQInfiniteScrollHelper_OnPullItem", helper, direction);
}
