local function add(name, parent, class)
    local o = Stage.SceneObject.New(name, Stage.RectNode)
    if parent then o.Node:SetParent(parent, false) end
    return o:AddComponent(class), o.Node
end
local list, area = add("List", nil, Stage.UI.ScrollView)
local bar, track = add("Bar", area, Stage.UI.Scrollbar)
local _, view = add("View", area, Stage.UI.LayoutElement)
local _, content = add("Content", view, Stage.UI.LayoutElement)
area.SizeDelta, track.SizeDelta = Vector2.New(200, 100), Vector2.New(12, 100)
list.Viewport, list.Content, list.Horizontal = view, content, false
list.VerticalScrollbar, list.VerticalScrollbarVisibility = bar, Stage.UI.BarVisibility.AutoHideAndExpand
list.VerticalScrollbarSpacing = 3

-- The view leaves room for the bar and the space, but only while the bar is needed.
for _, case in ipairs { { 300, 185 }, { 80, 200 }, { 300, 185 } } do
    content.SizeDelta = Vector2.New(50, case[1])
    Frames(2)
    assert(view.Rect.Width == case[2], view.Rect.Width)
    assert(track.Owner.ActiveSelf == (case[2] < 200))
end

-- A change of the setting counts at once.
content.SizeDelta = Vector2.New(50, 80)
Frames(2)
list.VerticalScrollbarVisibility = Stage.UI.BarVisibility.Permanent
assert(track.Owner.ActiveSelf)
assert(view.Rect.Width == 185, "the bar that stays needs its room")
list.HorizontalScrollbar = add("Other Bar", area, Stage.UI.Scrollbar)
list.HorizontalScrollbarVisibility = Stage.UI.BarVisibility.AutoHideAndExpand
Frames(2)
assert(view.Rect.Width == 185 and view.Rect.Height == 100, "the other bar leaves it its room")
list.VerticalScrollbarVisibility = Stage.UI.BarVisibility.AutoHide
assert(not track.Owner.ActiveSelf)

-- The horizontal bar takes the room that makes the vertical one necessary.
list.Horizontal, list.VerticalScrollbarVisibility = true, Stage.UI.BarVisibility.AutoHideAndExpand
list.HorizontalScrollbar.Node.SizeDelta = Vector2.New(200, 10)
content.SizeDelta = Vector2.New(210, 95)
Frames(2)
assert(view.Rect.Width == 185 and view.Rect.Height == 90, tostring(view.Rect))
