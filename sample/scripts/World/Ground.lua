-- The land underfoot: how high it is, what it is made of, and where one can walk. All places that it returns are on the ground.
local GROUND_LAYER = 256
local WATER_LEVEL = -0.55 -- as in land/Lake.lake.json
local DEEPEST = -1 -- the client finds no ground below this
local FLOORS = { Paving = "Stone", Courtyard = "Stone", Pier = "Wood" } -- by the object's name
local OFF_THE_WALL = 0.02 -- a cast that starts right on a wall may stick to it
local SEARCH_RADII, SEARCH_ANGLES = { 1, 2, 3.5, 5 }, { 0, 45, -45, 90, -90, 135, -135, 180 }
local DOWN = Vector3(0, -1, 0)

local Ground = {}

-- Call this once the scene is loaded. The chunks around the node "centre" stay in memory.
function Ground.Load(scene, centre)
    TransformUtil.LoadSceneRecastInfo(scene)
    VQScene.Divider.SceneDivider.EnableSceneDivider(centre)
end

function Ground.Height(x, z) return math.max(TransformUtil.GetTerrainY(x, z), DEEPEST) end

function Ground.At(x, z) return Vector3(x, Ground.Height(x, z), z) end

-- "Stone", "Wood", "Water" or "Grass".
function Ground.Surface(place)
    if place.y < WATER_LEVEL then return "Water" end
    local found, hit = Stage.Physics.Raycast(place - DOWN, DOWN, nil, 2, GROUND_LAYER)
    return found and FLOORS[hit.Collider.Name] or "Grass"
end

-- The first ground on a ray, or nil. A ray into the lake ends at its surface.
function Ground.Hit(ray, length)
    local found, hit = Stage.Physics.Raycast(ray, nil, length, GROUND_LAYER)
    if not found then return nil end
    if hit.Point.y >= WATER_LEVEL then return hit.Point end
    return ray:GetPoint((WATER_LEVEL - ray.Origin.y) / ray.Direction.y)
end

local function level(vector) return Vector3(vector.x, 0, vector.z) end

-- Returns where a straight move ends and, if a wall stopped it, what is left of the move along that wall.
local function cast(from, step)
    local isCast, _, _, stop, wall = TransformUtil.HorizontalRaycast(from, from + step, nil, nil, false)
    if not isCast then return from end
    if wall == Vector3.Zero then return stop end
    local outwards = Vector3(-wall.z, 0, wall.x)
    if Vector3.Dot(outwards, step) > 0 then outwards = -outwards end
    return stop + outwards * OFF_THE_WALL, wall * Vector3.Dot(level(from + step - stop), wall)
end

-- Where a step ends. One that meets a wall slides along it.
function Ground.Step(from, step)
    step = level(step)
    if step == Vector3.Zero then return Ground.At(from.x, from.z) end
    local place, slide = cast(from, step)
    if slide then place = cast(place, slide) end
    -- Walking straight at a wall must not make one tremble.
    if slide and level(place - from):Length() <= OFF_THE_WALL then place = from end
    return Ground.At(place.x, place.z)
end

local function corners(from, to)
    local found, path = TransformUtil.FindPath(from, to), {}
    for i = 1, found.Length - 1 do path[i] = found[i] end
    return path[1] and path
end

-- The corners of the shortest way, without "from". If "to" is in a house or the lake, the way ends as near as one can get.
function Ground.Path(from, to)
    local path = corners(from, to)
    if path then return path end
    local back = level(from - to):Normalized()
    for _, radius in ipairs(SEARCH_RADII) do
        for _, angle in ipairs(SEARCH_ANGLES) do
            path = corners(from, to + Quaternion.Euler(0, angle, 0) * back * radius)
            if path then return path end
        end
    end
    return { (cast(from, level(to - from))) }
end

-- Where one is after so many metres of a path that begins at "from". The corners that are passed leave the path.
function Ground.Along(path, from, metres)
    while path[1] do
        local way = level(path[1] - from)
        if way:Length() > metres then
            local place = from + way:Normalized() * metres
            return Ground.At(place.x, place.z)
        end
        from, metres = table.remove(path, 1), metres - way:Length()
    end
    return from
end

return Ground
