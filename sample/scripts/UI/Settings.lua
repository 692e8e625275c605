-- The language, the picture's quality, the volumes, and the ways out.
local Texts, Quality, World = require "Logic/Texts", require "Logic/Quality", require "World/World"

local Settings = require("UI/View").New("SettingsView", { isWindow = true })

function Settings.Version() return VQ.Manager.VQ_DownloadManager.GetInstance():GetFullVersion() end

function Settings:Build()
    self:Show("Title", "Settings")
    self:Show("LanguageLabel", "Language")
    self:Show("Version", "Version", Settings.Version())
    self:Show("LogOut/Label", "LogOut")
    self:Show("Quit/Label", "Quit")
    for _, code in ipairs { "EN", "SC", "PT" } do
        self:OnChoice(code, code == Texts.Language(), function() Texts.SetLanguage(code) end)
    end
    self:Show("QualityLabel", "Quality")
    for tier, name in pairs { [0] = "Best", "High", "Medium", "Low" } do
        self:Show(name .. "/Label", "Quality" .. name)
        self:OnChoice(name, tier == Quality.Tier(), function() Quality.Choose(tier) end)
    end
    -- The sound manager stores the volumes itself.
    local sounds = VQ.Manager.VQ_SoundManager.GetInstance()
    for name, volume in pairs { Music = "BGMVolume", Sounds = "SFXVolume" } do
        self:Show(name .. "Label", name)
        local slider = self:Get(name, "Slider")
        slider.Value = sounds[volume]
        slider.OnValueChanged:AddListener(function(value) sounds[volume] = value end)
    end
    self:OnClick("LogOut", GameMain.LogOut)
    self:OnClick("Quit", Stage.Application.Quit)
    self:Get("LogOut", "VQ_UIButton"):SetValid(World.hero ~= nil)
end

return Settings
