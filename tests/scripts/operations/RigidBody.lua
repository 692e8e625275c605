local function near(a, b) assert(Vector3.Distance(a, b) < 0.01, tostring(a)) end
local function box(x, size)
    local made = Stage.SceneObject.New("Box at " .. x):AddComponent(Stage.BoxCollider)
    made.Node.Position, made.Size = Vector3.New(x, 0, 0), size
    return made
end
local cart = box(0, Vector3.New(2, 1, 1))
local body = cart.Owner:AddComponent(Stage.RigidBody)
body.UseGravity = false

-- density and inertia
body.Density = 300
assert(math.abs(body.Mass - 600) < 0.1)
near(body.Inertia / 600, Vector3.New(2, 5, 5) / 12)
body.Inertia = Vector3.New(10, 20, 30)
body:AddTorque(Vector3.New(0, 40, 0), Stage.ForceKind.Impulse)
near(body.AngularVelocity, Vector3.New(0, 2, 0))
body.AngularVelocity = Vector3.Zero
body.CenterOfMass = Vector3.New(0, -0.4, 0)
local copy = Stage.StageObject.Instantiate(cart.Owner)
near(copy:GetComponent(typeof(Stage.RigidBody)).Inertia, Vector3.New(10, 20, 30))
near(copy:GetComponent(typeof(Stage.RigidBody)).CenterOfMass, Vector3.New(0, -0.4, 0))
Stage.StageObject.DestroyNow(copy)
body:ResetInertia()
body:ResetCenterOfMass()
near(body.Inertia / 600, Vector3.New(2, 5, 5) / 12)

-- its own axes
cart.Node.EulerAngles = Vector3.New(0, 90, 0)
body:AddRelativeForce(Vector3.New(0, 0, body.Mass), Stage.ForceKind.Impulse)
near(body.Velocity, Vector3.New(1, 0, 0))
body:AddRelativeTorque(Vector3.New(0, 0, body.Inertia.z), Stage.ForceKind.Impulse)
near(body.AngularVelocity, Vector3.New(1, 0, 0))
near(body:GetRelativePointVelocity(Vector3.New(1, 0, 0)), Vector3.New(1, 1, 0))
body.Velocity, body.AngularVelocity, cart.Node.EulerAngles = Vector3.Zero, Vector3.Zero, Vector3.Zero

cart.Node.LocalScale = Vector3.New(1, 2, 1)
body.Density = 300
assert(math.abs(body.Mass - 1200) < 0.1, "a new scale counts at once")
cart.Node.LocalScale = Vector3.One

near(body:ClosestPoint(Vector3.New(5, 0.2, 0)), Vector3.New(1, 0.2, 0))

-- what the body would hit
local far, wall = box(9, Vector3.One), box(5, Vector3.One)
box(3, Vector3.One).IsTrigger = true
local right = Vector3.New(1, 0, 0)
local found, hit = body:Sweep(right, nil)
assert(found and hit.Collider == wall and math.abs(hit.Distance - 3.5) < 0.01)
assert(not body:Sweep(right, nil, 3))
local hits = body:SweepAll(right)
assert(#hits == 2 and hits[1].Collider == far)
Stage.Physics.IgnoreCollision(cart, wall)
assert(#body:SweepAll(right) == 1)
Stage.Physics.IgnoreCollision(cart, wall, false)

-- leaving an overlap
for _, speed in ipairs { 100, 0.5 } do
    body.MaxDepenetrationVelocity = speed
    body.Position, body.Velocity = Vector3.New(3.8, 0, 0), Vector3.Zero
    Frames(1)
    local moved = (3.8 - body.Position.x) / Stage.Time.FixedDelta
    assert(speed == 100 and moved > 1 or speed == 0.5 and moved > 0.3 and moved < 0.7, moved)
end
