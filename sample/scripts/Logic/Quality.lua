-- The picture's quality tier, from 0 for the best to 3: the player's choice, or else the one that suits the device.
local Settings = Stage.StoredSettings
local Tiers = QualityX.QualitySettingX.Instance

local MIDDLE = 2

local Quality = {}
local hasDropped = false

function Quality.Tier() return Tiers.QualityNumber end

-- On tiers with cheap shaders the client does not bend grass. At the middle one shaders/moving-grass.glsl does it all the same.
local function keepGrassBending()
    if Quality.Tier() == MIDDLE then GrassInteraction.s_EnableGrassObstacleAnim = true end
end

-- As long as the player has not chosen, a frame rate that stays low costs one tier at a time.
local function watch()
    FPSListener.EnableFPSListener(true, function()
        FPSListener.DropQualityLevel()
        keepGrassBending()
        hasDropped = true
        if Quality.Tier() < 3 then watch() end
    end)
end

-- Call it after each scene load: a tier also sets the scene's camera and objects.
function Quality.Apply()
    local chosen = Settings.GetInt("Quality", -1)
    if chosen >= 0 then return Quality.Choose(chosen) end
    if hasDropped then Tiers:ResetGlobalQuality() else QualityNewSetting.Instance:SetQuality() end
    keepGrassBending()
    watch()
end

function Quality.Choose(tier)
    Settings.SetInt("Quality", tier)
    FPSListener.EnableFPSListener(false)
    Tiers:SetGlobalQuality(tier)
    keepGrassBending()
end

return Quality
