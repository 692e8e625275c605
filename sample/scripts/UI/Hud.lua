-- What lies over the town while one plays: the hero's card, the stick and the buttons.
local World, View, Plates, Chat = require "World/World", require "UI/View", require "UI/Plates", require "UI/Chat"
local Guide = require "UI/Guide"
local Input, KeyCode = Stage.Input, Stage.KeyCode

local windows = { Bag = require "UI/Bag", News = require "UI/News", Settings = require "UI/Settings", Mirror = require "UI/Mirror" }

-- The other windows have only their buttons.
local KEYS = { Bag = { KeyCode.B, KeyCode.PadBack }, Settings = { KeyCode.PadStart } }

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
    self:LateUpdate() -- or its first picture would show an empty errand, and the mirror's button
end

function Hud:Translate() self.plates:Translate() end

function Hud:Forget()
    World.listeners[self] = nil
    Input.PadAsMouse = true
end

function Hud:Update()
    if not self.host then return end
    local covering = View.Covering()
    -- A game pad points at what a window shows, and with its left shoulder held also at the buttons over the town.
    Input.PadAsMouse = covering ~= nil or Input.GetKey(KeyCode.PadLeftShoulder)
    World.Steer(Input.PadAsMouse and Vector2.Zero or self.stick.Value)
    if Chat:IsTyping() then return end
    for name, keys in pairs(KEYS) do
        for _, key in ipairs(keys) do
            if Input.GetKeyDown(key) and (not covering or covering == windows[name]) then windows[name]:Toggle() end
        end
    end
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
