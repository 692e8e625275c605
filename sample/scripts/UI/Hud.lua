-- What lies over the town while one plays: the hero's card, the stick, the buttons, and the ground to click on.
local World, View, Plates, Chat = require "World/World", require "UI/View", require "UI/Plates", require "UI/Chat"
local Input, KeyCode, EventKind = Stage.Input, Stage.KeyCode, Stage.UIEvents.EventKind

local windows = { Bag = require "UI/Bag", News = require "UI/News", Settings = require "UI/Settings", Mirror = require "UI/Mirror" }

local Hud = View.New("HudView")

function Hud:Build()
    self:Label("Card/Name").text = World.hero.name
    self.crowd = nil
    self:ShowCrowd()
    self.stick = self:Get("Stick", "TouchStick")
    self.plates = Plates.New(self.parts.Plates)
    World.listeners[self] = function(line) self.plates:Say(line) end
    for name, window in pairs(windows) do
        self:Show(name .. "/Tag/Label", name)
        self:OnClick(name, function() window:Open() end)
    end
    self:Show("Sky/Tag/Label", "Sky")
    self:OnClick("Sky", function() require("UI/Sky"):Toggle() end)
    self:Get("Ground", "VQ_EventTrigger"):Attach {
        triggersMap = { [EventKind.PointerDown] = true, [EventKind.Drag] = true },
        OnEvent = function(_, _, pointer) World.WalkToScreenPoint(pointer.Position) end,
    }
end

function Hud:Forget() World.listeners[self] = nil end

function Hud:Update()
    if not self.host then return end
    local covering = View.Covering()
    World.Steer(covering and Vector2.Zero or self.stick.Value)
    if Chat:IsTyping() or covering and covering.isModal then return end
    if Input.GetKeyDown(KeyCode.Escape) and covering then covering:Close() end
    if Input.GetKeyDown(KeyCode.B) and (not covering or covering == windows.Bag) then windows.Bag:Toggle() end
end

function Hud:LateUpdate()
    if not self.host then return end
    self.plates:Follow()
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
