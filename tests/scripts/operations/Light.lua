local camera = Stage.SceneObject.New("Camera"):AddComponent(Stage.Camera)
camera.Node.Position, camera.Node.EulerAngles = Vector3.New(0, 5, 0), Vector3.New(90, 0, 0)
Stage.RenderSettings.AmbientIntensity = 0
local floor = Stage.SceneObject.CreateShape(Stage.SceneShape.Plane):GetComponent("MeshRenderer")
local function lamp(color)
    local light = Stage.SceneObject.New("Lamp"):AddComponent(Stage.Light)
    light.Node.Position, light.Color = Vector3.New(0, 2, 0), color
    return light
end

local white = lamp(Color.White)
white.ColorTemperature = 1900
local candle = Pixel()
assert(candle.r > candle.g * 1.3 and candle.g > candle.b * 1.5, tostring(candle))
white.ColorTemperature = 6500
local noon = Pixel()
assert(math.abs(noon.r - noon.b) < 0.03, tostring(noon))
white.Enabled = false

-- the quality allows one lamp
Stage.QualitySettings.PixelLightCount = 1
local red, green = lamp(Color.Red), lamp(Color.Green)
green.Priority = 1
assert(Pixel().r == 0 and Pixel().g > 0.2)
red.Priority = 2
assert(Pixel().g == 0 and Pixel().r > 0.2)

green:TweenBlendableColor(Color.Black, 0.1)
green:TweenBlendableColor(Color.New(1, 1, 0), 0.1)
Frames(7)
assert(green.Color.r > 0.99 and green.Color.g < 0.01, tostring(green.Color))

green.ShadowResolution = 9999
assert(green.ShadowResolution == 8192)

-- the floor, seen from above, shows the right half of the picture on the lamp's right
red.Enabled, green.Enabled = false, false
local halves = Stage.Texture2D.New(2, 2)
halves.FilterMode = 0
for y = 0, 1 do
    halves:SetPixel(0, y, Color.Red)
    halves:SetPixel(1, y, Color.Blue)
end
halves:Apply()
local spot = lamp(Color.White)
spot.Type, spot.SpotAngle, spot.Node.EulerAngles = Stage.LightType.Spot, 90, Vector3.New(90, 0, 0)
spot.Picture = halves
local left, right = Pixel(290, 180), Pixel(350, 180)
assert(left.r > 0.2 and left.b < 0.05, tostring(left))
assert(right.b > 0.2 and right.r < 0.05, tostring(right))
-- a film, of which only the upper half is drawn
local painter = Stage.SceneObject.New("Painter"):AddComponent(Stage.Camera)
painter.TargetTexture, painter.Viewport = Stage.RenderTexture.New(64, 64), Stage.Rect.New(0, 0.5, 1, 0.5)
painter.CullingMask, painter.ClearFlags = 0, Stage.CameraClear.SolidColor
spot.Picture = painter.TargetTexture
for _, color in ipairs { Color.Red, Color.Blue } do
    painter.BackgroundColor = color
    Frames(1)
    local upper, lower = Pixel(320, 220), Pixel(320, 140)
    assert((upper.r > 0.2) == (color == Color.Red) and (upper.b > 0.2) == (color == Color.Blue), tostring(upper))
    assert(lower.r + lower.b < 0.1, tostring(lower))
end
spot.Picture = nil
assert(Pixel(290, 180).b > 0.2)
spot.Enabled = false

-- a sun repeats it: two units are 125 pixels here
local sun = lamp(Color.White)
sun.Type, sun.Node.EulerAngles, sun.Picture, sun.PictureSize = Stage.LightType.Directional, Vector3.New(90, 0, 0), halves, 2
for x, isRed in pairs { [290] = true, [350] = false, [415] = true, [225] = false } do
    local color = Pixel(x, 180)
    assert((color.r > 0.2) == isRed and (color.b > 0.2) ~= isRed, x .. ": " .. tostring(color))
end
-- where it is finer than the pixels, its colours mix
sun.PictureSize = 0.02
for x = 300, 304 do
    local color = Pixel(x, 180)
    assert(color.r > 0.2 and color.b > 0.2, tostring(color))
end

-- nothing lit shines through a black one, also in the frame in which it is set
local black, white = Stage.Texture2D.New(1, 1), Stage.Texture2D.New(1, 1)
black:SetPixel(0, 0, Color.Black)
black:Apply()
white:SetPixel(0, 0, Color.White)
white:Apply()
local shot = Stage.Texture2D.New(1, 1)
camera.ClearFlags, camera.BackgroundColor = Stage.CameraClear.SolidColor, Color.Black
for _, name in ipairs { "Lit", "Terrain", "Water", "SeeThrough" } do
    floor.SharedMaterial = Stage.SceneMaterial.New(Stage.Shader.Find("Stage/" .. name))
    for _, picture in ipairs { white, black } do
        sun.Picture = picture
        camera:Render()
        shot:ReadPixels(Stage.Rect.New(320, 180, 1, 1), 0, 0)
        assert((shot:GetPixel(0, 0).g > 0.1) == (picture == white), name .. tostring(shot:GetPixel(0, 0)))
    end
end
