local Tweens, Core = Tweening.Tweens, Tweening.Tweens.Core
local value = 0
local get, set = Core.TweenGetter_float(function() return value end), Core.TweenSetter_float(function(v) value = v end)
local function near(expected, what) assert(math.abs(value - expected) < 0.001, (what or "") .. " " .. value) end

-- defaults
Tweens.DefaultUpdateType, Tweens.DefaultEase = Tweening.UpdateType.Manual, Tweening.Ease.OutBack
Tweens.DefaultOvershoot = 0
local tween = Tweens.To(get, set, 1, 1)
Frames(5)
near(0, "nobody has stepped it")
Tweens.Step(0.5)
near(0.875, "without an overshoot the ease is cubic")
tween:Kill()
Tweens.DefaultEase, Tweens.DefaultPeriod = Tweening.Ease.OutElastic, 0.5
value = 0
Tweens.To(get, set, 1, 1)
Tweens.Step(0.5)
near(0.96875, "the period is half of the way")
Tweens.KillAll()

-- several values
value = 0
tween = Tweens.Through(get, set, { 4, 2, 2, 8 }, { 0.4, 0.2, 0.2, 0.2 })
for _, step in ipairs { { 0.2, 2 }, { 0.2, 4 }, { 0.1, 3 }, { 0.1, 2 }, { 0.2, 2 }, { 0.1, 5 }, { 0.2, 8 } } do
    Tweens.Step(step[1])
    near(step[2])
end
assert(not tween.IsActive)

value = 10
Tweens.Through(get, set, { 4, 2 }, { 0.5, 0.5 }):SetRelative()
Tweens.Step(0.75)
near(13, "relative to the start")
Tweens.KillAll()
assert(not pcall(Tweens.Through, get, set, { 4, 2 }, { 1, -1 }))

for _, relative in ipairs { false, true } do
    value = 0
    Tweens.Through(get, set, { 4, 2 }, { 0.8, 0.2 }):SetRelative(relative):From()
    for _, step in ipairs { { 0, 2 }, { 0.2, 4 }, { 0.4, 2 }, { 0.4, 0 } } do
        Tweens.Step(step[1])
        near(step[2], "it comes back on the same way")
    end
end

-- smooth rewind
value = 0
tween = Tweens.To(get, set, 1, 1):SetEase(Tweening.Ease.Linear):SetLoops(5, Tweening.LoopType.Restart)
Tweens.Step(3.4)
near(0.4)
assert(Tweens.SmoothRewind() == 1)
Tweens.Step(0.1)
near(0.3, "it goes back without the earlier loops")
Tweens.Step(0.3)
near(0)
assert(not tween.IsPlaying)
Tweens.DefaultUpdateType, Tweens.DefaultEase = Tweening.UpdateType.Normal, Tweening.Ease.OutQuad

-- shortcuts that are named like what they change
local node, rect = Stage.SceneObject.New("Node").Node, Stage.SceneObject.New("Rect", Stage.RectNode).Node
local camera, light = node.Owner:AddComponent(Stage.Camera), node.Owner:AddComponent(Stage.Light)
local image = rect.Owner:AddComponent(Stage.UI.Image)
for _, case in ipairs {
    { camera, "OrthographicSize", 3 }, { camera, "NearClip", 0.5 }, { camera, "FarClip", 70 },
    { light, "Intensity", 3 }, { light, "ShadowStrength", 0.25 }, { image, "FillAmount", 0.25 },
    { rect, "AnchorMin", Vector2.New(0.25, 0) }, { rect, "AnchorMax", Vector2.New(0.5, 1) }, { rect, "Pivot", Vector2.New(0, 0.5) },
    { rect, "AnchoredPosition3D", Vector3.New(1, 2, 3) },
} do
    local object, property, goal = unpack(case)
    object["Tween" .. property](object, goal, 0.1)
    Frames(3)
    assert(object[property] ~= goal, property .. " jumps")
    Frames(4)
    assert(object[property] == goal, property)
end

-- single axes of a node
for i, axis in ipairs { "X", "Y", "Z" } do
    node["TweenLocalPosition" .. axis](node, i, 0.1)
    node["TweenScale" .. axis](node, i * 2, 0.1)
end
Frames(7)
assert(node.LocalPosition == Vector3.New(1, 2, 3) and node.LocalScale == Vector3.New(2, 4, 6))

-- moves that add up, and offsets that are gone at the end
node:TweenBlendablePosition(Vector3.New(4, 0, 0), 0.1)
node:TweenBlendablePosition(Vector3.New(0, 4, 0), 0.2)
node:PunchPosition(Vector3.New(0, 0, 9), 0.2)
node:TweenBlendableScale(Vector3.New(1, 1, 1), 0.1)
node:ShakeScale(0.2, Vector3.One)
Frames(12)
assert(Vector3.Distance(node.Position, Vector3.New(5, 6, 3)) < 0.001, tostring(node.Position))
assert(Vector3.Distance(node.LocalScale, Vector3.New(3, 5, 7)) < 0.001, tostring(node.LocalScale))

-- what is put before the rest of a sequence
local heard = ""
local sequence = Tweens.Sequence():AppendCallback(function() heard = heard .. "c" end)
sequence:PrependInterval(0.1):PrependCallback(function() heard = heard .. "a" end)
Frames(3)
assert(heard == "a", heard)
Frames(5)
assert(heard == "ac", heard)
