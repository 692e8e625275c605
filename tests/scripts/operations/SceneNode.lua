local guard, thief = Stage.SceneObject.New("Guard").Node, Stage.SceneObject.New("Thief").Node
thief.Position = Vector3.New(0, 0, 5)
guard:TweenLookAt(thief, 0.2)
for i = 1, 10 do
    thief.Position = Vector3.New(i, 0, 5 - i / 2)
    Frames(1)
end
Frames(2)
assert(Vector3.Angle(guard.Forward, Vector3.New(10, 0, 0)) < 0.1, tostring(guard.Forward))

local function near(a, b) assert(Vector3.Distance(a, b) < 0.001, tostring(a)) end
local moon = Stage.SceneObject.New("Moon").Node
moon.Position = Vector3.New(2, 0, 0)
moon:RotateAround(Vector3.New(1, 0, 0), Vector3.Up, 90)
near(moon.Position, Vector3.New(1, 0, -1))
near(moon.Forward, Vector3.New(1, 0, 0))
