-- Puts a finger on a control of 200 by 200 units, and lifts it elsewhere.
local finger = Stage.UIEvents.PointerEventData.New(nil)
local function Land(control, x, y)
    finger.Position = Vector2.New(x, y)
    control:OnPointerDown(finger)
end
local function Lift(control, x, y)
    finger.Position = Vector2.New(x, y)
    control:OnPointerUp(finger)
end
local function Control(name, class)
    local object = Stage.SceneObject.New(name, typeof(Stage.RectNode))
    object.Node.SizeDelta = Vector2.New(200, 200)
    return object:AddComponent(typeof(class))
end

local pad = Control("Pad", TouchPad)
pad.Inertia = Vector2.New(0.5, 0.5)
Land(pad, 0, 0)
Frames(1)
Lift(pad, 50, 0)
Frames(1)
local first = pad.Value.x
Frames(10)
assert(first > 0 and pad.Value.x > 0 and pad.Value.x < first, first .. " " .. pad.Value.x)
