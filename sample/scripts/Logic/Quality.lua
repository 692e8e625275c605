-- The picture's quality tier, from 0 for the best to 3: the player's choice, or else the one that suits the device.
local Settings = Stage.StoredSettings
local Tiers = QualityX.QualitySettingX.Instance

local Quality = {}
local hasDropped = false

function Quality.Tier() return Tiers.QualityNumber end

-- As long as the player has not chosen, a frame rate that stays low costs one tier at a time.
local function watch()
    FPSListener.EnableFPSListener(true, function()
        FPSListener.DropQualityLevel()
        hasDropped = true
        if Quality.Tier() < 3 then watch() end
    end)
end

-- Call it after each scene load: a tier also sets the scene's camera and objects.
function Quality.Apply()
    local chosen = Settings.GetInt("Quality", -1)
    if chosen >= 0 then return Tiers:SetGlobalQuality(chosen) end
    if hasDropped then Tiers:ResetGlobalQuality() else QualityNewSetting.Instance:SetQuality() end
    watch()
end

function Quality.Choose(tier)
    Settings.SetInt("Quality", tier)
    FPSListener.EnableFPSListener(false)
    Tiers:SetGlobalQuality(tier)
end

return Quality
