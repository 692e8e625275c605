local target = Stage.RenderTexture.New(64, 64, 0, 0, 1, false, true)
assert(target.AutoMipmaps and target.LayerCount == 1)
target.AutoMipmaps = false

-- drawn far smaller than it is, it shows its smallest mipmap
local camera = Stage.SceneObject.New("Camera"):AddComponent(Stage.Camera)
camera.Orthographic, camera.OrthographicSize = true, 180
local painter = Stage.SceneObject.New("Painter"):AddComponent(Stage.Camera)
painter.TargetTexture, painter.CullingMask, painter.ClearFlags = target, 0, Stage.CameraClear.SolidColor
local sign = Stage.SceneObject.CreateShape(Stage.SceneShape.Quad)
sign.Node.Position, sign.Node.LocalScale = Vector3.New(0.5, 0.5, 10), Vector3.New(3, 3, 3)
local material = Stage.SceneMaterial.New(Stage.Shader.Find("Stage/Unlit"))
sign:GetComponent("MeshRenderer").SharedMaterial = material
material.MainTexture = target

painter.BackgroundColor = Color.Red
assert(Pixel().r == 1)
painter.BackgroundColor = Color.Green
assert(Pixel().r == 1)
target:GenerateMipmaps()
painter.Enabled = false
assert(Pixel().g == 1)

target:SetGlobalProperty("_Photo")
assert(Stage.Shader.GetGlobalTexture("_Photo") == target)

-- a cube holds what surrounds a camera; the right side is the one that pixels are read from
local cube = Stage.RenderTexture.New(16, 16)
cube.IsCube = true
assert(cube.LayerCount == 6)
painter.TargetTexture, painter.BackgroundColor = nil, Color.Blue
painter:RenderCube(cube, 2)
Stage.RenderTexture.Active = cube
local shot = Stage.Texture2D.New(1, 1)
local function right()
    shot:ReadPixels(Stage.Rect.New(8, 8, 1, 1), 0, 0)
    return shot:GetPixel(0, 0).b
end
assert(right() == 0)
painter:RenderCube(cube)
assert(right() == 1)
Stage.RenderTexture.Active = nil
