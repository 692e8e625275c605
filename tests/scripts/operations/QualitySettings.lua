local Quality = Stage.QualitySettings
local camera = Stage.SceneObject.New("Camera"):AddComponent(Stage.Camera)
camera.Node.Position, camera.Node.EulerAngles = Vector3.New(0, 4, -6), Vector3.New(30, 0, 0)
local sun = Stage.SceneObject.New("Sun"):AddComponent(Stage.Light)
sun.Type, sun.Node.EulerAngles = Stage.LightType.Directional, Vector3.New(50, 90, 0)
Stage.SceneObject.CreateShape(Stage.SceneShape.Plane)
local box = Stage.SceneObject.CreateShape(Stage.SceneShape.Cube)
box.Node.Position = Vector3.New(0, 0.5, 0)

-- the number of pixels that are darker than without the shadow
local shot = Stage.Texture2D.New(640, 360)
local function take()
    Frames(1)
    shot:ReadPixels(Stage.Rect.New(0, 0, 640, 360), 0, 0)
    return shot:GetPixels32()
end
local plain = take()
sun.Shadows = 1
local function shadow()
    local dark, now = 0, take()
    for i = 0, #now - 1 do
        if now[i].G < plain[i].G - 10 then dark = dark + 1 end
    end
    return dark
end

Quality.ShadowResolution, Quality.ShadowCascades = Stage.ShadowResolution.High, 4
local size = shadow()
assert(size > 500, size)
assert(Quality.ShadowProjection == Stage.ShadowProjection.StableFit)
Quality.ShadowProjection = Stage.ShadowProjection.CloseFit
local close = shadow()
assert(math.abs(close / size - 1) < 0.05, close .. " / " .. size)

for _, ends in ipairs { Vector3.New(0.05, 0.1, 0.2), Vector3.New(0.9, 0.5, 0.1) } do
    Quality.ShadowCascade4Split = ends
    local split = shadow()
    assert(math.abs(split / size - 1) < 0.1, split .. " / " .. size)
end
Quality.ShadowCascades, Quality.ShadowCascade2Split = 2, 0.15
local two = shadow()
assert(math.abs(two / size - 1) < 0.1, two .. " / " .. size)
sun.ShadowResolution = 64 -- this light's own, far too coarse for a box
local coarse = shadow()
assert(math.abs(coarse / size - 1) > 0.12, coarse .. " / " .. size)

-- a puff close before a wall
local wall, puff = Stage.SceneObject.CreateShape(Stage.SceneShape.Cube), Stage.SceneObject.CreateShape(Stage.SceneShape.Quad)
wall.Node.Position, wall.Node.LocalScale = Vector3.New(100, 0, 15), Vector3.New(50, 50, 10)
puff.Node.Position, puff.Node.LocalScale = Vector3.New(100, 0, 9.9), Vector3.New(20, 20, 20)
local black = Stage.SceneMaterial.New(Stage.Shader.Find("Stage/Unlit"))
black.Color = Color.Black
wall:GetComponent("MeshRenderer").SharedMaterial = black
puff:GetComponent("MeshRenderer").SharedMaterial = Stage.SceneMaterial.New(Stage.Shader.Find("Particles/Blended"))
camera.Node.Position, camera.Node.EulerAngles = Vector3.New(100, 0, 0), Vector3.Zero
local function middle() return take()[180 * 640 + 320].G end
assert(middle() > 250)
Quality.SoftParticles = true
local soft = middle()
assert(soft > 100 and soft < 140, soft)

Quality.LodFadeTime = -1
assert(Quality.LodFadeTime == 0)
