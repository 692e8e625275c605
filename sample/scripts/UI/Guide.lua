-- Where the next errand leads: a line below the hero's card, and a mark over the place or, when that is out of sight, at the edge.
local World, Ground, Errands = require "World/World", require "World/Ground", require "Logic/Errands"
local Manager = VQ.Manager.VQ_ViewManager

local OVER_THE_GROUND, NEAR = 3.4, 9 -- metres; nearer than that the mark would cover the foes
local LEFT, RIGHT, BOTTOM, TOP = 0.16, 0.8, 0.34, 0.76 -- shares of the screen, between the card and the buttons

local Guide = {}
Guide.__index = Guide

-- "view" has the line "Errand" and the mark "Way".
function Guide.New(view)
    return setmetatable({
        view = view, line = view.parts.Errand, mark = view.parts.Way, arrow = view.parts.Way:Find("Arrow"), metres = view:Label("Way/Metres"),
    }, Guide)
end

local function clamp(value, least, most) return math.min(math.max(value, least), most) end

function Guide:Point(place)
    local point, screen = Manager.ConvertWorldPosition2ScreenPosition(place), self.view.host.Node.Rect
    local x, y = point.x, point.y
    if point.z < 0 then x, y = screen.Width - x, -screen.Height end -- behind the camera, where the picture is upside down
    local shown = Vector2(clamp(x, LEFT * screen.Width, RIGHT * screen.Width), clamp(y, BOTTOM * screen.Height, TOP * screen.Height))
    self.mark.AnchoredPosition = shown
    local isAside = shown.x ~= x or shown.y ~= y
    self.arrow.LocalRotation = Quaternion.Euler(0, 0, isAside and math.deg(math.atan2(y - shown.y, x - shown.x)) + 90 or 0)
end

-- Runs when the camera has moved.
function Guide:Follow()
    local errand, hero = Errands.Current(), World.hero
    local isShown = errand ~= nil and not hero.isInDanger
    self.line.Owner:SetActive(errand ~= nil)
    if errand and (errand ~= self.errand or Errands.done ~= self.done) then
        self.errand, self.done = errand, Errands.done
        self.view:Show("Errand/Words", errand.name, Errands.done, errand.count)
    end
    local place = isShown and Ground.At(errand.x, errand.z)
    local distance = place and Vector3.Distance(place, hero.at) or 0
    self.mark.Owner:SetActive(distance > NEAR)
    if distance <= NEAR then return end
    self.metres.text = math.floor(distance + 0.5) .. " m"
    self:Point(place + Vector3.Up * OVER_THE_GROUND)
end

return Guide
