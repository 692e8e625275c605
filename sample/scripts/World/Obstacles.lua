-- What the hero cannot walk through: a circle around each thing that the scene has below "Solid", and the town's edge.
local RADII = { Well = 1.3, Lamp = 0.2, Tree = 0.35, Bush = 1, Bench = 0.8, Mirror = 0.6, Barrels = 0.85, Stall = 1.45, House = 3.8, Inn = 4.6, Mill = 3 }
local BUILDINGS = { House = true, Inn = true, Mill = true }
local SHOULDERS, REACH, ROUNDING = 0.35, 21, 0.001

local Obstacles = {}

local circles = {}

function Obstacles.Read(solid)
    circles = {}
    for i = 0, solid.ChildCount - 1 do
        local thing = solid:GetChild(i)
        local radius = RADII[thing.Name] * thing.LocalScale.x + SHOULDERS
        table.insert(circles, { at = thing.Position, radius = radius, isBuilding = BUILDINGS[thing.Name] })
    end
end

local function withinReach(place) return place:Length() > REACH and place:Normalized() * REACH or place end

local function isFree(place)
    for _, circle in ipairs(circles) do
        if Vector3.Distance(place, circle.at) < circle.radius - ROUNDING then return false end
    end
    return true
end

-- Where a step ends. One that would end in a thing goes along its side instead, and in a corner nowhere.
function Obstacles.Step(from, step)
    local place = from + step
    for _, circle in ipairs(circles) do
        local out = place - circle.at
        if out:Length() < circle.radius then
            local along = Vector3(out.z, 0, -out.x):Normalized()
            if Vector3.Dot(along, step) < 0 then along = -along end
            place = circle.at + (from + along * step:Length() - circle.at):Normalized() * circle.radius
        end
    end
    place = withinReach(place)
    return isFree(place) and place or from
end

-- The nearest place to stand on.
function Obstacles.Beside(place)
    place = withinReach(place)
    for _, circle in ipairs(circles) do
        local out = place - circle.at
        if out:Length() < circle.radius then place = circle.at + out:Normalized() * circle.radius end
    end
    return place
end

-- Whether a building hides the place from somebody who looks at it from so many metres to the south.
function Obstacles.Hide(place, distance)
    for _, circle in ipairs(circles) do
        local out = place - circle.at
        if circle.isBuilding and math.abs(out.x) < circle.radius and out.z > 0 and out.z < distance + circle.radius then return true end
    end
    return false
end

return Obstacles
