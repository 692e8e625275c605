local camera = Stage.SceneObject.New("Camera"):AddComponent(Stage.Camera)
local function near(a, b) assert(Vector3.Distance(a, b) < 0.01, tostring(a)) end

Frames(1)
near(camera.Velocity, Vector3.Zero)
camera.Node.Position = Vector3.New(0, 0, 0.5)
Frames(1)
near(camera.Velocity, Vector3.New(0, 0, 25))
Frames(1)
near(camera.Velocity, Vector3.Zero)
camera.Node.Position = Vector3.Zero

camera.FieldOfView, camera.Aspect = 90, 2
local corners = camera:GetViewCorners(10)
near(corners[0], Vector3.New(-20, -10, 10))
near(corners[2], Vector3.New(20, 10, 10))

-- a slanted mirror hides what stands before it, and nothing behind it
local function box(x, z) return Stage.Bounds.New(Vector3.New(x, 0, z), Vector3.One) end
assert(camera:IsInView(box(0, 5)))
camera.Projection = camera:ObliqueProjection(Vector3.New(0, 0, 10), Vector3.New(1, 0, 1))
assert(not camera:IsInView(box(0, 5)) and camera:IsInView(box(8, 5)))
assert(camera:IsInView(box(0, 12)) and not camera:IsInView(box(-8, 12)))
near(camera:GetViewCorners(10)[2], Vector3.New(20, 10, 10))
-- a mirror's camera sets it anew in every frame
for turn = -80, 80, 5 do
    local x = math.tan(math.rad(turn))
    camera.Projection = camera:ObliqueProjection(Vector3.New(0, 0, 10), Vector3.New(x, 0, 1))
end
camera.Projection = camera:ObliqueProjection(Vector3.New(0, 0, 10), Vector3.New(0, 0, 1))
assert(camera:IsInView(box(0, 990)) and not camera:IsInView(box(0, 1010)))
camera:ResetProjection()

camera:TweenAspect(1, 0.1)
camera:TweenPixelRect(Stage.Rect.New(0, 0, 320, 180), 0.1)
Frames(7)
assert(camera.Aspect == 1 and camera.PixelWidth == 320)

-- of two panes at equal distance, the lower one covers the higher one
camera:ResetAspect()
camera.Viewport, camera.ClearFlags = Stage.Rect.New(0, 0, 1, 1), Stage.CameraClear.SolidColor
local function pane(y, color)
    local pane = Stage.SceneObject.CreateShape(Stage.SceneShape.Quad)
    pane.Node.Position, pane.Node.LocalScale = Vector3.New(0, y, 10), Vector3.New(5, 5, 5)
    local material = Stage.SceneMaterial.New(Stage.Shader.Find("Sprites/Default"))
    material.Color = color
    pane:GetComponent("MeshRenderer").SharedMaterial = material
end
pane(-1, Color.Red)
pane(1, Color.Green)
assert(Pixel().g == 1)
camera.TransparentSortAxis = Vector3.Up
assert(Pixel().r == 1)
