-- The camera: it looks over the town from the gate until there is a hero, and then follows from behind, or from above where a house
-- is in the way.
local Obstacles = require "World/Obstacles"

local OVERVIEW = { at = Vector3(0, 5.5, -23), pitch = 0 }
local BEHIND = { at = Vector3(0, 6.2, -12.5), pitch = 19 } -- from the hero
local ABOVE = { at = Vector3(0, 19, -4), pitch = 76 }
local HEIGHT_IN_DEGREES, NARROWEST = 44, 1.5
local CLOSE_UP_DISTANCE, CLOSE_UP_ASIDE = 4, 0.22 -- metres; a share of the picture's width

local Eye = {}

local camera, pitch, closeUp
local degrees = HEIGHT_IN_DEGREES

function Eye.Take(sceneCamera)
    camera, pitch = sceneCamera, OVERVIEW.pitch
    camera.Node.Position = OVERVIEW.at
end

-- Shows the hero beside a window at the right: "shown" metres around the given "height". Nil ends that.
function Eye.CloseUp(view) closeUp = view end

local function outlook(hero)
    if not hero then return OVERVIEW.at, OVERVIEW.pitch end
    if closeUp then
        local aside = CLOSE_UP_ASIDE * closeUp.shown * math.max(camera.Aspect, NARROWEST)
        return hero.at + Vector3(aside, closeUp.height, -CLOSE_UP_DISTANCE), 0, 2 * math.deg(math.atan(closeUp.shown / 2 / CLOSE_UP_DISTANCE))
    end
    local view = Obstacles.Hide(hero.at, -BEHIND.at.z) and ABOVE or BEHIND
    return hero.at + view.at, view.pitch
end

function Eye.Follow(hero, seconds)
    local place, wantedPitch, wantedDegrees = outlook(hero)
    local ease = 1 - math.exp(-4 * seconds)
    pitch = pitch + (wantedPitch - pitch) * ease
    degrees = degrees + ((wantedDegrees or HEIGHT_IN_DEGREES) - degrees) * ease
    camera.Node.Position = Vector3.Lerp(camera.Node.Position, place, ease)
    camera.Node.Rotation = Quaternion.Euler(pitch, 0, 0)
    -- A narrow window shows more above and below, not less at the sides.
    local widening = math.max(1, NARROWEST / camera.Aspect)
    camera.FieldOfView = 2 * math.deg(math.atan(math.tan(math.rad(degrees / 2)) * widening))
end

-- The place on the ground under a point of the screen; nil in the sky.
function Eye.Ground(point)
    local from = camera.Node.Position
    local ray = camera:ScreenToWorldPoint(Vector3(point.x, point.y, 1)) - from
    if ray.y >= 0 then return nil end
    local place = from - ray * (from.y / ray.y)
    return Vector3(place.x, 0, place.z)
end

return Eye
