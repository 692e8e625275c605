-- A player's hero as a fighter. Another player's only makes the moves that the server reports; Fight/Player steers one's own.
local Moves, Fighters, Wardrobe = require "Data/Moves", require "Data/Fighters", require "Data/Wardrobe"
local Fighter, Blows, Looks = require "Fight/Fighter", require "Fight/Blows", require "World/Looks"
local Objects, Time = VQ.AB.VQ_SceneObject_AB, Stage.Time

local GUARD_SECONDS = 4
local WEAPON_HOOK = 14 -- H_WP_OSW
local WALKING = 1 -- metres a second

local Hero = setmetatable({}, Fighter)
Hero.__index = Hero
Hero.onMoveRuns = Blows.Run

function Hero.New(person)
    local self = setmetatable(Fighter.New(person.id, person, Fighters.Hero), Hero)
    self.guardUntil = 0
    return self
end

function Hero:Destroy()
    if self.sword then Objects.DestroyLua(self.sword) end
    Fighter.Destroy(self)
end

function Hero:Guard() self.guardUntil = Time.Now + GUARD_SECONDS end
function Hero:IsOnGuard() return Time.Now < self.guardUntil end

function Hero:Perform(name, facing, target)
    if Moves[name].aim then self:Guard() end
    if name == "Fall" then self.health = 0 end
    if name == "GetUp" then self.health = self.kind.health end
    Fighter.Perform(self, name, facing, target, Blows.Hops(self, Moves[name], target))
    self:Arm()
end

-- Each client keeps the health of its own hero only, and says where blows have pushed it.
function Hero:onHurt() self:Guard() end
function Hero:Push() end
function Hero:onKill() end

-- A hero without a weapon draws a plain sword for the fight.
function Hero:Arm()
    Looks.Draw(self.body, self:IsOnGuard())
    local needsSword = self:IsOnGuard() and not self.body.weapon
    if needsSword and not self.sword then
        self.sword = Objects.CreateInstantiateLua(Wardrobe.Held.sword, self.hooks:GetHook(WEAPON_HOOK), false)
    elseif self.sword and not needsSword then
        Objects.DestroyLua(self.sword)
        self.sword = nil
    end
    self.body.animator:SetBool("Fighting", self:IsOnGuard())
end

function Hero:Update(seconds)
    Fighter.Update(self, seconds)
    self:Arm()
    -- Walking off cuts the end of a move short, or the feet would slide.
    if self.move and not self.body.isHeld and self.body.pace > WALKING then self.body.animator:StopClip() end
end

return Hero
