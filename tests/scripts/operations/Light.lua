local camera = Stage.SceneObject.New("Camera"):AddComponent(Stage.Camera)
camera.Node.Position, camera.Node.EulerAngles = Vector3.New(0, 5, 0), Vector3.New(90, 0, 0)
Stage.RenderSettings.AmbientIntensity = 0
Stage.SceneObject.CreateShape(Stage.SceneShape.Plane)
local shot = Stage.Texture2D.New(1, 1)
local function middle()
    Frames(1)
    shot:ReadPixels(Stage.Rect.New(320, 180, 1, 1), 0, 0)
    return shot:GetPixel(0, 0)
end
local function lamp(color)
    local light = Stage.SceneObject.New("Lamp"):AddComponent(Stage.Light)
    light.Node.Position, light.Color = Vector3.New(0, 2, 0), color
    return light
end

local white = lamp(Color.White)
white.ColorTemperature = 1900
local candle = middle()
assert(candle.r > candle.g * 1.3 and candle.g > candle.b * 1.5, tostring(candle))
white.ColorTemperature = 6500
local noon = middle()
assert(math.abs(noon.r - noon.b) < 0.03, tostring(noon))
white.Enabled = false

-- the quality allows one lamp
Stage.QualitySettings.PixelLightCount = 1
local red, green = lamp(Color.Red), lamp(Color.Green)
green.Priority = 1
assert(middle().r == 0 and middle().g > 0.2)
red.Priority = 2
assert(middle().g == 0 and middle().r > 0.2)

green:TweenBlendableColor(Color.Black, 0.1)
green:TweenBlendableColor(Color.New(1, 1, 0), 0.1)
Frames(7)
assert(green.Color.r > 0.99 and green.Color.g < 0.01, tostring(green.Color))

green.ShadowResolution = 9999
assert(green.ShadowResolution == 8192)
