-- The language, the picture's quality, and the ways out.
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
    self:OnClick("LogOut", GameMain.LogOut)
    self:OnClick("Quit", Stage.Application.Quit)
    self:Get("LogOut", "VQ_UIButton"):SetValid(World.hero ~= nil)
end

return Settings
