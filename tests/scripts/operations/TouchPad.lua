local pad = Control("Pad", TouchPad)
pad.Inertia = Vector2.New(0.5, 0.5)
Land(pad, 0, 0)
Frames(1)
Lift(pad, 50, 0)
Frames(1)
local first = pad.Value.x
Frames(10)
assert(first > 0 and pad.Value.x > 0 and pad.Value.x < first, first .. " " .. pad.Value.x)
