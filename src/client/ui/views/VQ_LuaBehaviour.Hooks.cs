using Stage.UI;
using VQ.Chat;
using VQ.UI;

namespace VQ.Lua;

// Control events pass only their own arguments to Lua. OnCellCreated and OnListViewDragEnd also pass the table first.
public partial class VQ_LuaBehaviour
{
    public override void OnButtonClick(SceneObject go, Button button) => Click(go, button);

    public override void OnButtonClick(SceneObject go, VQ_UIEmptyButton button) => Click(go, button);

    public override void OnButtonClick(SceneObject go, VQ_RepeatButton button) =>
        CallScript("OnButtonClick", go, button);

    public override void OnButtonClick(SceneObject go, VQ_Joystick button) => CallScript("OnButtonClick", go, button);

    public override void OnButtonClickDown(SceneObject go, Button button) =>
        CallScript("OnButtonClickDown", go, button);

    public override void OnButtonClickDown(SceneObject go, VQ_RepeatButton button) =>
        CallScript("OnButtonClickDown", go, button);

    public override void OnButtonClickDown(SceneObject go, VQ_LongPressButton button) =>
        CallScript("OnButtonClickDown", go, button);

    public override void OnButtonClickDown(SceneObject go, VQ_Joystick button) =>
        CallScript("OnButtonClickDown", go, button);

    public override void OnButtonClickUp(SceneObject go, Button button) => CallScript("OnButtonClickUp", go, button);

    public override void OnButtonClickUp(SceneObject go, VQ_RepeatButton button) =>
        CallScript("OnButtonClickUp", go, button);

    public override void OnButtonClickUp(SceneObject go, VQ_LongPressButton button) =>
        CallScript("OnButtonClickUp", go, button);

    public override void OnButtonClickUp(SceneObject go, VQ_Joystick button) =>
        CallScript("OnButtonClickUp", go, button);

    public override void OnButtonClickExit(SceneObject go, Button button) =>
        CallScript("OnButtonClickExit", go, button);

    public override void OnButtonClickExit(SceneObject go, VQ_RepeatButton button) =>
        CallScript("OnButtonClickExit", go, button);

    public override void OnButtonClickExit(SceneObject go, VQ_LongPressButton button) =>
        CallScript("OnButtonClickExit", go, button);

    public override void OnButtonClickLongDown(SceneObject go, VQ_LongPressButton button) =>
        CallScript("OnButtonClickLongDown", go, button);

    public override void OnSwitchButtonClick(SceneObject go, VQ_SwitchBase sb, bool isOn) =>
        CallScript("OnSwitchButtonClick", go, sb, isOn);

    public override void OnSwitchObjClick(SceneObject go, VQ_SwitchBase sb, bool isOn) =>
        CallScript("OnSwitchObjClick", go, sb, isOn);

    public override void OnValueChange(
        SceneObject go,
        float floatValue,
        int intValue,
        bool boolValue,
        string stringValue
    ) => CallScript("OnValueChange", go, floatValue, intValue, boolValue, stringValue);

    public override void OnSliderPointerUp(VQ_UISlider slider, float value) =>
        CallScript("OnSliderPointerUp", slider, value);

    public override void OnSliderPointerDown(VQ_UISlider slider, float value) =>
        CallScript("OnSliderPointerDown", slider, value);

    public override void OnListViewInit(
        VQ_ListViewBase listView,
        VQ_UIListViewCell? cell,
        object? data,
        int cellIndex
    ) => CallScript("OnListViewInit", listView, cell, data, cellIndex);

    public override void OnListViewCellClick(
        VQ_UIListView listView,
        VQ_UIListViewCell? cell,
        SceneObject? target,
        int dataIndex,
        object? data
    ) => CallScript("OnListViewCellClick", listView, cell, target, dataIndex, data);

    public override void OnListViewDoubleClick(
        VQ_UIListView listView,
        VQ_UIListViewCell? cell,
        SceneObject? target,
        int dataIndex,
        object? data
    ) => CallScript("OnListViewDoubleClick", listView, cell, target, dataIndex, data);

    public override void OnListViewClickCellEnd(
        VQ_UIListView listView,
        VQ_UIListViewCell? cell,
        SceneObject? target,
        int dataIndex,
        object? data
    ) => CallScript("OnListViewClickCellEnd", listView, cell, target, dataIndex, data);

    public override void OnListViewLongPress(
        VQ_UIListView listView,
        VQ_UIListViewCell? cell,
        SceneObject? target,
        int dataIndex,
        object? data
    ) => CallScript("OnListViewLongPress", listView, cell, target, dataIndex, data);

    public override void OnListViewValueChange(
        VQ_UIListView listView,
        VQ_UIListViewCell? cell,
        SceneObject? target,
        bool selected
    ) => CallScript("OnListViewValueChange", listView, cell, target, selected);

    public override void OnListViewSelected(VQ_UIListView listView, int dataIndex, object? data) =>
        CallScript("OnListViewSelected", listView, dataIndex, data);

    public override void OnListViewDeselected(VQ_UIListView listView, int dataIndex, object? data) =>
        CallScript("OnListViewDeselected", listView, dataIndex, data);

    public override void OnCellCreated(VQ_ListViewBase listView) => CallScript("OnCellCreated", _LuaTable, listView);

    public override void OnListViewDragEnd(VQ_ListViewBase listView) =>
        CallScript("OnListViewDragEnd", _LuaTable, listView);

    public override void OnRefreshCreated(VQ_UIListView listView) =>
        throw new NotImplementedException("Scripts do not hear that a list was refreshed.");

    public override void OnVQInfiniteScrollHelper_OnFill(
        VQ_InfiniteScrollHelper? helper,
        int index,
        SceneObject item
    ) => CallScript("OnVQInfiniteScrollHelper_OnFill", helper, index, item);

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
    ) => CallScript("OnVQInfiniteScrollHelper_OnPullItem", helper, direction);
}
