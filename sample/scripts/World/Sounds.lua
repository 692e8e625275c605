-- The town's music, the hero's steps, and the place from which the player hears. Birds, wind and waves are emitters in the scene.
local Ground = require "World/Ground"

local SURFACES = { "Stone", "Wood", "Water", "Grass" }
local STEP_LENGTH = 1.18 -- metres, as in the clip Person_Run
local LONGEST_STRIDE = 3 -- metres in one frame; more than this is a jump to another place

local Sounds = {}

local manager, listener
local hero, lastPlace, walked

local function setHero(new)
    for _, surface in ipairs(hero and SURFACES or {}) do manager:StopFootStepSound("Step" .. surface, hero.id) end
    hero, lastPlace, walked = new, new and new.at, STEP_LENGTH / 2
    -- Directions are heard from the camera, but distances from the hero.
    listener.AttenuationObject = hero and hero.node.Owner
    if hero then VQ.Manager.VQ_StaticSoundManager.GetInstance():SetHero(hero.node.Owner) end
end

local function playSteps()
    local distance = Vector3.Distance(hero.at, lastPlace)
    lastPlace = hero.at
    if distance < LONGEST_STRIDE then walked = walked + distance end
    if walked < STEP_LENGTH then return end
    walked = walked % STEP_LENGTH
    manager:PlayFootStepSound("Step" .. Ground.Surface(hero.at), hero.id, hero.node)
end

-- Call this once the town's scene is loaded.
function Sounds.Start(world, camera)
    manager = VQ.Manager.VQ_SoundManager.GetInstance()
    listener = manager:GetComponent(StageAudio.AudioListener)
    manager:PlayBGM("Wellmere")
    local ears, eyes = listener.Node, camera.Node
    LateUpdateBeat:Add(function()
        ears.Position, ears.Rotation = eyes.Position, eyes.Rotation
        if world.hero ~= hero then setHero(world.hero) end
        if hero then playSteps() end
    end)
end

return Sounds
