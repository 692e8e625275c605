-- When the cut-scenes play.
local CutScene, Fight = require "UI/CutScene", require "Fight/Fight"
local Settings = Stage.StoredSettings

local Story = {}

local hasMetTheWarden = false

-- The flight over the town is only for the first arrival on this device.
function Story.Arrive(onEnd)
    if Settings.HasKey("HasArrived") then return onEnd() end
    Settings.SetInt("HasArrived", 1)
    CutScene.Play { template = "ArrivalCut", at = Vector3.Zero, heading = "Game", onEnd = onEnd }
end

function Fight.OnBossApproached()
    if CutScene.host then return end
    if hasMetTheWarden then return Fight.WakeBoss() end
    hasMetTheWarden = true
    CutScene.Play { template = "WardenCut", at = Fight.boss.body.at, heading = "Warden", onCue = Fight.WakeBoss, onEnd = Fight.WakeBoss }
end

return Story
