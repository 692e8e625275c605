local RenderSettings = Stage.RenderSettings
RenderSettings.Fog, RenderSettings.FogColor, RenderSettings.FogDensity = true, Color.Black, 0.1
local camera = Stage.SceneObject.New("Camera"):AddComponent(Stage.Camera)
local lamp = Stage.SceneObject.CreateShape(Stage.SceneShape.Quad)
lamp.Node.LocalScale = Vector3.New(20, 20, 20)
local material = Stage.SceneMaterial.New(Stage.Shader.Find("Stage/Lit"))
material:EnableKeyword("_EMISSION_NEW")
material:SetColor("_EmissionColor", Color.White)
material.Color = Color.Black
lamp:GetComponent("MeshRenderer").SharedMaterial = material
RenderSettings.AmbientIntensity, RenderSettings.ReflectionIntensity = 0, 0

local shot = Stage.Texture2D.New(1, 1)
local function linear(distance)
    lamp.Node.Position = Vector3.New(0, 0, distance)
    Frames(1)
    shot:ReadPixels(Stage.Rect.New(320, 180, 1, 1), 0, 0)
    return shot:GetPixel(0, 0).r ^ 2.2
end
for _, distance in ipairs { 2, 5, 10, 15 } do
    local expected = math.exp(-(0.1 * distance) ^ 2)
    assert(math.abs(linear(distance) - expected) < 0.03, distance .. ": " .. linear(distance))
end
RenderSettings.FogDensity = 0
assert(linear(15) > 0.9)

-- a mirror shows what lies behind the camera, or beside, above or below it when turned by 45 degrees
RenderSettings.Fog, RenderSettings.ReflectionIntensity = false, 1
local mirror = Stage.SceneMaterial.New(Stage.Shader.Find("Stage/Lit"))
mirror:SetFloat("_Metallic", 1)
mirror:SetFloat("_Glossiness", 1)
lamp:GetComponent("MeshRenderer").SharedMaterial = mirror
local panorama = Stage.Texture2D.New(64, 32)
local behind, left, front, right = Color.Red, Color.Blue, Color.Black, Color.Green
for x = 0, 63 do
    local side = ({ behind, left, front, right, behind })[math.floor((x + 8) / 16) + 1]
    for y = 0, 31 do panorama:SetPixel(x, y, y < 4 and Color.Black or y > 27 and Color.White or side) end
end
panorama:Apply()
RenderSettings.ReflectionPicture = panorama
for _, case in ipairs { { 0, 0, behind }, { 0, 45, left }, { 0, -45, right }, { 45, 0, Color.White }, { -45, 0, Color.Black } } do
    lamp.Node.EulerAngles = Vector3.New(case[1], case[2], 0)
    camera:Render() -- in the same frame
    shot:ReadPixels(Stage.Rect.New(320, 180, 1, 1), 0, 0)
    local seen, expected = shot:GetPixel(0, 0), case[3]
    local difference = math.abs(seen.r - expected.r) + math.abs(seen.g - expected.g) + math.abs(seen.b - expected.b)
    assert(difference < 0.15, case[1] .. ", " .. case[2] .. ": " .. tostring(seen))
end
lamp.Node.EulerAngles = Vector3.Zero
local cube = Stage.RenderTexture.New(16, 16)
cube.IsCube = true
camera.CullingMask, camera.ClearFlags, camera.BackgroundColor = 0, Stage.CameraClear.SolidColor, Color.Blue
camera:RenderCube(cube)
camera.CullingMask = -1
RenderSettings.ReflectionPicture = cube
linear(5)
assert(shot:GetPixel(0, 0).b > 0.9 and shot:GetPixel(0, 0).r < 0.1, tostring(shot:GetPixel(0, 0)))
-- a panorama that a camera draws, in the same frames
local painter = Stage.SceneObject.New("Painter"):AddComponent(Stage.Camera)
painter.TargetTexture, painter.CullingMask = Stage.RenderTexture.New(64, 32), 0
painter.ClearFlags = Stage.CameraClear.SolidColor
RenderSettings.ReflectionPicture = painter.TargetTexture
for _, color in ipairs { Color.Red, Color.Green } do
    painter.BackgroundColor = color
    Frames(1)
    linear(5)
    assert(shot:GetPixel(0, 0) == color, tostring(shot:GetPixel(0, 0)))
end
RenderSettings.ReflectionPicture = nil
assert(linear(5) < 0.1)

local oasis = Stage.SceneObject.Instantiate(Stage.PackagedResources.Load("Oasis"))
linear(5)
assert(shot:GetPixel(0, 0).g > 0.9 and shot:GetPixel(0, 0).r < 0.1, tostring(shot:GetPixel(0, 0)))
assert(oasis:GetComponent("Light").Picture == RenderSettings.ReflectionPicture)
assert(RenderSettings.ShadowColor == Color.Blue)
Stage.StageObject.DestroyNow(oasis)

-- the shadow of the lamp's quad, as wide as the view, on a white floor below the camera
RenderSettings.ReflectionIntensity = 0
camera.Node.EulerAngles = Vector3.New(90, 0, 0)
local floor = Stage.SceneObject.CreateShape(Stage.SceneShape.Plane)
floor.Node.Position = Vector3.New(0, -5, 0)
lamp.Node.Position, lamp.Node.EulerAngles = Vector3.New(0, 5, 0), Vector3.New(90, 0, 0)
local sun = Stage.SceneObject.New("Sun"):AddComponent(Stage.Light)
sun.Type, sun.Node.EulerAngles, sun.Shadows = Stage.LightType.Directional, Vector3.New(90, 0, 0), 1
assert(Pixel() == Color.Black, tostring(Pixel()))
RenderSettings.ShadowColor = Color.New(0, 0, 0.5)
local blue = Pixel()
assert(blue.b > 0.3 and blue.r < 0.05, tostring(blue))

-- water mirrors the picture too, most of all at a flat angle
sun.Enabled = false
floor:GetComponent("MeshRenderer").SharedMaterial = Stage.SceneMaterial.New(Stage.Shader.Find("Stage/Water"))
camera.Node.Position, camera.Node.EulerAngles = Vector3.New(0, -4.6, -4), Vector3.New(6, 0, 0)
camera.ClearFlags, camera.BackgroundColor = Stage.CameraClear.SolidColor, Color.Black
assert(Pixel().r < 0.1)
local dusk = Stage.Texture2D.New(1, 1)
dusk:SetPixels { Color.Red }
dusk:Apply()
RenderSettings.ReflectionPicture = dusk
assert(Pixel().r > 0.4, tostring(Pixel()))
