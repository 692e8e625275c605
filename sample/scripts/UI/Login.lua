-- The title over the town, and the question for the hero's name.
local Account, Texts, Settings = require "Logic/Account", require "Logic/Texts", require "UI/Settings"
local Loading = require "UI/Loading"

local Login = require("UI/View").New("LoginView")

function Login:Build()
    self:Show("Title", "Game")
    self:Show("NameLabel", "AskName")
    self:Show("Name/Area/Hint", "DefaultName")
    self:Show("Enter/Label", "Enter")
    self:Show("Settings/Tag/Label", "Settings")
    self:Show("Version", "Version", Settings.Version())
    self.name = self:Get("Name", "VQ_InputField")
    self.name.TextValue = Account.Name()
    if Account.Name() == "" then self.name:ActivateInputField() end
    self:OnClick("Enter", function() self:Enter() end)
    self:OnClick("Settings", function() Settings:Open() end)
end

function Login:Update()
    if self.host and not Settings.host and not Loading.host and Stage.Input.GetKeyDown(Stage.KeyCode.Return) then self:Enter() end
end

function Login:Enter()
    if not self:Get("Enter", "VQ_UIButton").Interactable then return end
    GameMain.LogIn(self.name.TextValue:match "^%s*(.*%S)" or Texts.Get("DefaultName"))
end

-- The screen stays open only if the login is refused.
function Login:ShowStatus(text)
    self:Show("Status", text)
    self:Get("Enter", "VQ_UIButton"):SetValid(text == "LoginRefused")
end

return Login
