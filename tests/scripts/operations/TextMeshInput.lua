local function add(name, parent, class, width, height)
    local o = Stage.SceneObject.New(name, Stage.RectNode)
    if parent then o.Node:SetParent(parent.Node, false) end
    o.Node.SizeDelta = Vector2.New(width, height)
    return o:AddComponent(class)
end
Stage.SceneObject.New("Events"):AddComponent(Stage.UIEvents.EventSystem)
local field = add("Field", nil, TextMesh.TextMeshInput, 200, 60)
local label = add("Label", field, TextMesh.TextMeshLabel, 200, 60)
local bar = add("Bar", field, Stage.UI.Scrollbar, 10, 60)
label.Font, field.TextComponent, field.FontSize = DefaultFont, label, 20
assert(label.FontSize == 20)

local heard = {}
field.OnSelectionBegan:AddListener(function(text) heard[#heard + 1] = "began " .. text end)
field.OnSelectionEnded:AddListener(function(text) heard[#heard + 1] = "ended " .. text end)
field.TextValue, field.SelectAllOnFocus, field.RichText = "<b>gold</b>", true, true
assert(label.SupportRichText)
field:ActivateInputField()
Frames(2)
assert(not label.SupportRichText, "whoever edits sees the tags")
field.CaretPosition = 0
assert(table.concat(heard, ", ") == "began <b>gold</b>, ended <b>gold</b>", table.concat(heard, ", "))

field.LineType, field.VerticalScrollbar = Stage.UI.LineKind.MultiLineNewline, bar
field.TextValue = "1\n2\n3\n4"
Frames(1)
assert(bar.Size == 0.5, bar.Size)
field:DeactivateInputField()
bar.Value = 0
assert(label.TextValue == "3\n4", label.TextValue)
bar.Value = 1
assert(label.TextValue == "1\n2", label.TextValue)
field.TextValue = "1 < 2\n3\n<b>4\n5</b> > 4"
for _, value in ipairs { 0, 0.5, 1 } do bar.Value = value end
assert(label.TextValue == "1 < 2\n3", label.TextValue)
field.TextValue = "<b>1\n2\n3</b>\n4"
bar.Value = 0
assert(label.TextValue == "<b>3</b>\n4", label.TextValue)

local hint = add("Hint", field, TextMesh.TextMeshLabel, 200, 60)
field.Placeholder = hint
assert(hint.FontSize == 20)
