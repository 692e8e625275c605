-- Where the next errand leads: a line below the hero's card, and a mark over the place. When that is out of sight, the mark stands at
-- the side to which one has to turn.
local World, Ground, Eye, Errands = require "World/World", require "World/Ground", require "World/Eye", require "Logic/Errands"
local Manager = VQ.Manager.VQ_ViewManager

local OVER_THE_GROUND, NEAR = 3.4, 9 -- metres; nearer than that the mark would cover the foes
local MARGIN, OVER_THE_BUTTONS, UNDER_THE_CARD = 90, 540, 320 -- from the edges of the screen, in its units
local BEHIND = 150 -- degrees; a place so far behind leaves the mark on its side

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
    local isInView = point.z > 0 and point.x > MARGIN and point.x < screen.Width - MARGIN
    if isInView then
        self.side = nil
    else
        local degrees, ahead = Eye.Bearing(place)
        if not self.side or math.abs(degrees) < BEHIND then self.side = degrees < 0 and -1 or 1 end
        -- At a side, the mark is as high as it will be once the place is straight ahead.
        point = Vector3(self.side < 0 and MARGIN or screen.Width - MARGIN, Manager.ConvertWorldPosition2ScreenPosition(ahead).y, 0)
    end
    local height = clamp(point.y, OVER_THE_BUTTONS, screen.Height - UNDER_THE_CARD)
    self.mark.AnchoredPosition = Vector2(point.x, height)
    self.arrow.LocalRotation = Quaternion.Euler(0, 0, isInView and (point.y > height and 180 or 0) or 90 * self.side)
end

-- Runs when the camera has moved.
function Guide:Follow()
    local errand, hero = Errands.Current(), World.hero
    local isShown = errand ~= nil and not hero.isInDanger
    self.line.Owner:SetActive(errand ~= nil)
    if errand and (errand ~= self.errand or Errands.Done(errand) ~= self.done) then
        self.errand, self.done = errand, Errands.Done(errand)
        self.view:Show("Errand/Words", errand.name, self.done, errand.count)
    end
    local place = isShown and Ground.At(errand.x, errand.z)
    local distance = place and Vector3.Distance(place, hero.at) or 0
    self.mark.Owner:SetActive(distance > NEAR)
    if distance <= NEAR then return end
    self.metres.text = math.floor(distance + 0.5) .. " m"
    self:Point(place + Vector3.Up * OVER_THE_GROUND)
end

return Guide
