local stick = Control("Stick", TouchStick)
stick.KeepsPlace, stick.TouchTint = true, Color.Red
assert(stick.KeepsPlace and stick.TouchTint == Color.Red)
Land(stick, 100, 0)
Frames(1)
Lift(stick, 100, 0)
Frames(5)
assert(stick.Value.x == 1, tostring(stick.Value))
stick:Release()
Frames(1)
assert(stick.Value.x == 0)

-- What any control can do.
local walker, dial = Stage.SceneObject.New("Walker").Node, Stage.SceneObject.New("Dial").Node
stick.MovedObject, stick.TurnedObject, stick.Speed, stick.EnableY = walker, dial, Vector2.New(5, 5), false
Land(stick, 100, 100)
Frames(10)
assert(stick.Value.y == 0 and stick.Value.x > 0.7)
assert(math.abs(walker.Position.x - stick.Value.x) < 0.1 and walker.Position.z == 0, tostring(walker.Position))
assert(math.abs(dial.EulerAngles.y - stick.Value.x) < 0.1, tostring(dial.EulerAngles))
