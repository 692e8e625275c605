-- Health bars, and the numbers that jump out of whoever is hit.
local Fighter = require "Fight/Fighter"
local Manager, Objects, Time = VQ.Manager.VQ_ViewManager, VQ.AB.VQ_SceneObject_AB, Stage.Time

local STYLES = {
    Light = { color = Color(1, 1, 1), scale = 0.72 },
    Heavy = { color = Color(1, 0.8, 0.2), scale = 1 },
    Hurt = { color = Color(1, 0.3, 0.25), scale = 0.95 },
    Healing = { color = Color(0.5, 1, 0.5), scale = 0.7 },
    Alarm = { color = Color(1, 0.55, 0.15), scale = 1.1, isStill = true },
}
local NUMBER_SECONDS, POP_SECONDS, START, RISE, DRIFT = 0.7, 0.1, 50, 110, 90 -- it starts above the health bars
local SIDES = { -0.6, 0.8, -1, 0.3, 1, -0.2 } -- numbers that follow each other fly apart
local CROWDED_SECONDS, CROWDED_WITHIN, LINE = 0.35, 1.3, 60 -- numbers so close in time and metres are put above each other
local FARTHEST = 45 -- metres from the camera; other players' fights may be further
local OVER_THE_HEAD, LOSS_A_SECOND, LOSS_DELAY = 0.3, 0.7, 0.35

local Gauges = {}
Gauges.__index = Gauges

-- For an object made from ui/parts/LifeBar, returns a function that shows a share of health. What was lost stays pale for a moment.
function Gauges.Bar(node)
    local fill, loss = node:Find("Fill"):GetComponent("BloodImage"), node:Find("Loss"):GetComponent("BloodImage")
    local shown, pale, drainsAt = 1, 1, 0
    return function(share)
        if share < shown then drainsAt = Time.Now + LOSS_DELAY end
        shown, pale = share, math.max(share, Time.Now < drainsAt and pale or pale - LOSS_A_SECOND * Time.Delta)
        fill:SetBloodValue(shown)
        loss:SetBloodValue(pale)
    end
end

function Gauges.New(parent) return setmetatable({ parent = parent, bars = {}, numbers = {}, spare = {}, count = 0 }, Gauges) end

function Gauges:Say(words, at, style)
    local number = table.remove(self.spare)
    if not number then
        local node = Objects.CreateInstantiateLua("DamageNumber", self.parent).Node
        number = { node = node, label = node:GetComponent("VQ_UIText"), group = node:GetComponent("CanvasGroup") }
    end
    self.count = self.count + 1
    number.at, number.style, number.born, number.line = at, STYLES[style], Time.Unscaled, 0
    for _, other in ipairs(self.numbers) do
        local isCrowded = Time.Unscaled - other.born < CROWDED_SECONDS and Vector3.Distance(at, other.at) < CROWDED_WITHIN
        if isCrowded then number.line = math.max(number.line, other.line + 1) end
    end
    number.side = number.style.isStill and 0 or SIDES[self.count % #SIDES + 1]
    number.label.text, number.label.Color = tostring(words), number.style.color
    number.node:SetAsLastSibling()
    table.insert(self.numbers, number)
end

local function place(node, at, x, y)
    local point = Manager.ConvertWorldPosition2ScreenPosition(at)
    node.Owner:SetActive(point.z > 0 and point.z < FARTHEST) -- a negative depth is behind the camera
    node.AnchoredPosition = Vector2(point.x + x, point.y + y)
end

function Gauges:FollowNumbers()
    for i = #self.numbers, 1, -1 do
        local number = self.numbers[i]
        local age = Time.Unscaled - number.born
        local flown = 1 - (1 - math.min(age / NUMBER_SECONDS, 1)) ^ 3
        place(number.node, number.at, number.side * DRIFT * flown, START + RISE * flown * (number.style.isStill and 0.3 or 1) + number.line * LINE)
        number.node.LocalScale = Vector3.One * (number.style.scale * (1 + 0.5 * math.max(1 - age / POP_SECONDS, 0)))
        number.group.Alpha = math.min(4 * (1 - age / NUMBER_SECONDS), 1)
        if age >= NUMBER_SECONDS then
            number.node.Owner:SetActive(false)
            table.insert(self.spare, table.remove(self.numbers, i))
        end
    end
end

-- The hero's own bar is at the top of the screen; another one here would hide those of the foes.
local function needsBar(fighter) return fighter.foe and fighter:IsAlive() and not fighter.kind.isBoss end

-- Runs when fighters and camera have moved.
function Gauges:Follow()
    for _, fighter in pairs(Fighter.all) do
        if needsBar(fighter) and not self.bars[fighter] then
            local node = Objects.CreateInstantiateLua("LifeBar", self.parent).Node
            node:SetAsFirstSibling()
            self.bars[fighter] = { node = node, show = Gauges.Bar(node) }
        end
    end
    for fighter, bar in pairs(self.bars) do
        if needsBar(fighter) then
            bar.show(fighter.health / fighter.kind.health)
            place(bar.node, fighter.body.at + Vector3.Up * (fighter.body.height + OVER_THE_HEAD), 0, 0)
        else
            Objects.DestroyLua(bar.node.Owner)
            self.bars[fighter] = nil
        end
    end
    self:FollowNumbers()
end

return Gauges
