-- What lies over the town while one plays: the hero's card, the stick and the buttons.
local World, View, Plates, Chat = require "World/World", require "UI/View", require "UI/Plates", require "UI/Chat"
local Guide = require "UI/Guide"
local Input, KeyCode = Stage.Input, Stage.KeyCode

local windows = { Bag = require "UI/Bag", News = require "UI/News", Settings = require "UI/Settings", Mirror = require "UI/Mirror" }

local Hud = View.New("HudView")

function Hud:Build()
    self:Label("Card/Name").text = World.hero.name
    self.crowd = nil
    self:ShowCrowd()
    self.stick = self:Get("Stick", "TouchStick")
    self.plates, self.guide = Plates.New(self.parts.Plates), Guide.New(self)
    World.listeners[self] = function(line) self.plates:Say(line) end
    for name, window in pairs(windows) do
        self:Show(name .. "/Tag/Label", name)
        self:OnClick(name, function() window:Open() end)
    end
    self:Show("Sky/Tag/Label", "Sky")
    self:OnClick("Sky", function() require("UI/Sky"):Toggle() end)
end

function Hud:Forget() World.listeners[self] = nil end

function Hud:Update()
    if not self.host then return end
    local covering = View.Covering()
    World.Steer(covering and Vector2.Zero or self.stick.Value)
    local mayToggle = not Chat:IsTyping() and (not covering or covering == windows.Bag)
    if mayToggle and Input.GetKeyDown(KeyCode.B) then windows.Bag:Toggle() end
end

function Hud:LateUpdate()
    if not self.host then return end
    self.plates:Follow()
    self.guide:Follow()
    self:ShowCrowd()
    self.parts.Mirror.Owner:SetActive(World.IsAtMirror())
end

function Hud:ShowCrowd()
    local crowd = World.Crowd()
    if crowd == self.crowd then return end
    self.crowd = crowd
    self:Show("Crowd", "Crowd", crowd)
end

return Hud
