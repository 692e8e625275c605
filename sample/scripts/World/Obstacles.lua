-- Houses, the keep's gate, stalls, lamps and fires vanish while they hide the hero, and leave only their shadow and their light.
local LAYER = 128 -- CameraCollisionObj
local CLEARANCE = 0.3 -- metres around the line from the hero to the camera
local SECONDS_TO_VANISH, SECONDS_TO_RETURN = 0.25, 0.6
local GONE, LONG_GONE = 1, 2 -- An obstacle stays away for a moment more, or it would flicker while the hero walks along its edge.
local FADING = { ["Stage/Lit"] = "Sample/Vanishing" } -- Flames need no other shader.

local Obstacles = {}

local absence = {} -- by their nodes, from 0 for what is solid
local solid = {} -- the shaders of their materials

local function show(obstacle, opacity)
    for _, renderer in ipairs(obstacle:GetComponentsInChildren(Stage.Renderer):ToTable()) do
        renderer.ShadowsOnly = opacity == 0
        for _, material in ipairs(renderer.Materials:ToTable()) do
            local color = material.Color
            solid[material] = solid[material] or material.Shader
            local fading = opacity < 1 and FADING[solid[material].Name]
            material.Shader = fading and Stage.Shader.Find(fading) or solid[material]
            material.Color = Color(color.r, color.g, color.b, opacity)
        end
    end
end

local function between(hero, eye)
    local found, way = {}, (eye - hero):Normalized()
    for _, collider in ipairs(Stage.Physics.OverlapCapsule(hero + way * CLEARANCE, eye, CLEARANCE, LAYER):ToTable()) do
        found[collider.Node] = true
    end
    return found
end

-- Clears the view from the camera to the hero's middle. Without a hero everything returns.
function Obstacles.Clear(hero, eye, seconds)
    local isHiding = hero and between(hero, eye) or {}
    for obstacle in pairs(isHiding) do absence[obstacle] = absence[obstacle] or 0 end
    for obstacle, before in pairs(absence) do
        local change = isHiding[obstacle] and seconds / SECONDS_TO_VANISH or -seconds / SECONDS_TO_RETURN
        local now = math.min(math.max(before + change, 0), LONG_GONE)
        absence[obstacle] = now > 0 and now or nil
        if math.min(now, GONE) ~= math.min(before, GONE) then show(obstacle, 1 - math.min(now, GONE)) end
    end
end

return Obstacles
