local Physics, Never = Stage.Physics, Quaternion.Euler(0, 0, 0)
local function near(a, b, what) assert(Vector3.Distance(a, b) < 0.01, (what or "") .. tostring(a)) end

-- every shape finds what it touches, and what is in its way
local crates = {}
for i = 1, 2 do
    crates[i] = Stage.SceneObject.New("Crate " .. i):AddComponent(Stage.BoxCollider)
    crates[i].Node.Position = Vector3.New(3 * i, 0, 0)
end
local function shapes(x)
    local at = Vector3.New(x, 0, 0)
    return { Sphere = { at, 0.4 }, Capsule = { at, at + Vector3.Up, 0.4 }, Box = { at, Vector3.One * 0.4, Never } }
end
for name, shape in pairs(shapes(3)) do
    local found = Physics["Overlap" .. name](unpack(shape))
    assert(Physics["Check" .. name](unpack(shape)) and #found == 1 and found[0] == crates[1], name)
end
for name, shape in pairs(shapes(0)) do
    assert(not Physics["Check" .. name](unpack(shape)), name)
    shape[#shape + 1] = Vector3.New(1, 0, 0)
    assert(#Physics[name .. "CastAll"](unpack(shape)) == 2, name)
    shape[#shape + 1] = 3
    assert(#Physics[name .. "CastAll"](unpack(shape)) == 1, name)
end
for _, crate in ipairs(crates) do crate.Owner:DestroyNow() end

-- how far two colliders would overlap, and the way out
local box = Stage.SceneObject.New("Box"):AddComponent(Stage.BoxCollider)
local ball = Stage.SceneObject.New("Ball"):AddComponent(Stage.SphereCollider)
box.Size, ball.Node.Position = Vector3.New(4, 2, 2), Vector3.New(50, 0, 0)
local turned, here, there = Quaternion.Euler(0, 0, 90), Vector3.New(10, 0, 0), Vector3.New(10, 2.25, 0)
local overlaps, way, distance = Physics.ComputePenetration(ball, there, Never, box, here, turned, nil, nil)
assert(overlaps and math.abs(distance - 0.25) < 0.01)
near(way, Vector3.New(0, 1, 0))
overlaps, way = Physics.ComputePenetration(box, here, turned, ball, there, Never, nil, nil)
near(way, Vector3.New(0, -1, 0))
assert(not Physics.ComputePenetration(ball, there, Never, box, here, Never, nil, nil))

-- the shortest way out of a mesh, although the box also pierces its top and one of its sides
local crate = Stage.SceneObject.CreateShape(Stage.SceneShape.Cube)
Stage.StageObject.DestroyNow(crate:GetComponent(typeof(Stage.BoxCollider)))
local mesh, beside = crate:AddComponent(Stage.MeshCollider), Vector3.New(2.4, 0.3, 0.2)
overlaps, way, distance = Physics.ComputePenetration(box, beside, Never, mesh, Vector3.Zero, Never, nil, nil)
assert(overlaps and math.abs(distance - 0.1) < 0.01, distance)
near(way, Vector3.New(1, 0, 0))
local sunk = Vector3.New(0.02, 0.4, 0)
overlaps, way, distance = Physics.ComputePenetration(ball, sunk, Never, mesh, Vector3.Zero, Never, nil, nil)
near(way, Vector3.New(0, 1, 0), "a ball leaves through the surface that its centre is behind")
assert(overlaps and math.abs(distance - 0.6) < 0.01, distance)
Stage.StageObject.DestroyNow(crate)

-- the nearest point on a collider that would stand elsewhere
near(Physics.ClosestPoint(Vector3.New(10, 9, 0.5), box, here, turned), Vector3.New(10, 2, 0.5))
near(Physics.ClosestPoint(Vector3.New(10, 9, 0.5), box, here, Never), Vector3.New(10, 1, 0.5))

-- slow bodies do not bounce
local rubber = Stage.PhysicsMaterial.New()
rubber.Bounciness = 1
box.Material, ball.Material = rubber, rubber
local body = ball.Owner:AddComponent(Stage.RigidBody)
body.UseGravity = false
for _, case in ipairs { { 1, -3 }, { 4, 0 } } do
    Physics.BounceThreshold = case[1]
    body.Position, body.Velocity = Vector3.New(-3, 0, 0), Vector3.New(3, 0, 0)
    Frames(30)
    assert(math.abs(body.Velocity.x - case[2]) < 0.01, tostring(body.Velocity))
end
