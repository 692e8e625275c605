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
