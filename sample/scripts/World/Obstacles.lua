-- What the hero cannot walk through: a circle around each thing that the scene has below "Solid", and the town's edge.
local RADII = { Well = 1.3, Lamp = 0.2, Tree = 0.35, Bush = 1, Bench = 0.8, Barrels = 0.85, Stall = 1.45, House = 3.8, Inn = 4.6, Mill = 3 }
local SHOULDERS, REACH = 0.35, 21

local Obstacles = {}

local circles = {}

function Obstacles.Read(solid)
    circles = {}
    for i = 0, solid.ChildCount - 1 do
        local thing = solid:GetChild(i)
        table.insert(circles, { at = thing.Position, radius = RADII[thing.Name] * thing.LocalScale.x + SHOULDERS })
    end
end

-- Where a step ends. One that would end in a thing goes along its side instead.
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
    return place:Length() > REACH and place:Normalized() * REACH or place
end

-- The nearest place to stand on.
function Obstacles.Beside(place)
    if place:Length() > REACH then place = place:Normalized() * REACH end
    for _, circle in ipairs(circles) do
        local out = place - circle.at
        if out:Length() < circle.radius then place = circle.at + out:Normalized() * circle.radius end
    end
    return place
end

return Obstacles
