-- What several of the scripts in operations/ use.

-- Lets a number of frames pass.
Frames = coroutine.yield

local shot = Stage.Texture2D.New(1, 1)
-- Returns the colour of a pixel in the next frame, by default of the one in the middle.
function Pixel(x, y)
    Frames(1)
    shot:ReadPixels(Stage.Rect.New(x or 320, y or 180, 1, 1), 0, 0)
    return shot:GetPixel(0, 0)
end

-- Makes a touch control of 200 by 200 units.
function Control(name, class)
    local object = Stage.SceneObject.New(name, typeof(Stage.RectNode))
    object.Node.SizeDelta = Vector2.New(200, 200)
    return object:AddComponent(typeof(class))
end

local finger = Stage.UIEvents.PointerEventData.New(nil)
-- Puts a finger on a control, or lifts it somewhere.
function Land(control, x, y)
    finger.Position = Vector2.New(x, y)
    control:OnPointerDown(finger)
end
function Lift(control, x, y)
    finger.Position = Vector2.New(x, y)
    control:OnPointerUp(finger)
end
