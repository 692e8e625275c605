-- The player's own hero: buttons become moves, which aim themselves; and wounds, healing and defeat.
local Moves, Errands, Gear = require "Data/Moves", require "Logic/Errands", require "Logic/Gear"
local World, Ground, Eye = require "World/World", require "World/Ground", require "World/Eye"
local Fighter, Hero, Feedback = require "Fight/Fighter", require "Fight/Hero", require "Fight/Feedback"
local Screen, VIGNETTE = PostProcessingX.PostProcessingXController.Instance, PostProcessingX.EImageEffectType.VignetteX
local Time = Stage.Time

local BUFFER_SECONDS = 0.45 -- a press waits this long for the running move to let it through
local COMBO_SECONDS = 0.9 -- from the start of a move, in which the same button gives its "next"
local METRES_A_DEGREE, STICKINESS = 0.03, 1 -- how the aim weighs a foe's being aside, and its being the last target
local HEALTH_A_SECOND, HEALTH_FOR_A_KILL = 12, 6
local WAKING_PLACE = { x = 0, z = -7.5 }
local DEFEAT_SLOWNESS, DEFEAT_VIGNETTE = 0.3, 0.55

local Player = setmetatable({}, Hero)
Player.__index = Player

function Player.New(person)
    local self = setmetatable(Hero.New(person), Player)
    self.isMine, self.actions.IsMainPlayer, self.actions.IsShake = true, true, true
    return self
end

function Player:Destroy()
    Screen:Disable(Stage.Camera.Main, VIGNETTE)
    Eye.Fight(nil)
    Hero.Destroy(self)
end

function Player:Perform(name, facing, target)
    Hero.Perform(self, name, facing, target)
    Network.Send("Act", { move = name, at = World.HeroSpot(), facing = self.body.facing, target = target and target.id or Fighter.NO_TARGET })
end

Player.Attack, Player.Defence, Player.Push = Gear.Attack, Gear.Defence, Fighter.Push

-- Returns the points that were missing and are back.
function Player:Heal(points)
    local gain = self:IsAlive() and math.min(points, math.floor(self.kind.health - self.health)) or 0
    self.health = self.health + gain
    if gain > 0 then Feedback.Say("+" .. gain, self:Chest() + Vector3.Up * 1.9, "Healing") end
    return gain
end

function Player:Press(name) self.pressed, self.pressedAt = name, Time.Now end

-- The nearest foe, with a preference for those in the given direction.
function Player:Aim(reach, direction)
    local best, bestScore = nil, math.huge
    for _, other in pairs(Fighter.all) do
        if self:IsFoe(other) and self:Gap(other) <= reach then
            local aside = Vector3.Angle(direction, (Fighter.Way(self.body.at, other.body.at)))
            local score = self:Gap(other) + aside * METRES_A_DEGREE - (other == self.target and STICKINESS or 0)
            if score < bestScore then best, bestScore = other, score end
        end
    end
    return best
end

-- A dash breaks off any attack; everything else waits for the action's CanUseSkill command.
function Player:Obey()
    local name = self.pressed
    if not name or Time.Now > self.pressedAt + BUFFER_SECONDS or self:Wait(name) > 0 then return end
    if self.move and not self.isRecovering and not (name == "Dash" and self.move.aim) then return end
    self.pressed = nil
    if name == "Slash1" and self.body.held == "bow" then name = "Shot" end
    if name == "Slash1" and self.follower and Time.Now < self.began + COMBO_SECONDS then name = self.follower end
    local move, steering = Moves[name], World.Steering()
    local direction = steering ~= Vector3.Zero and steering or self:Forward()
    local target = move.aim and self:Aim(move.aim, direction)
    World.WalkTo(nil)
    self.follower = move.next
    self:Perform(name, Fighter.Bearing(target and Fighter.Way(self.body.at, target.body.at) or direction), target)
end

local function wakeInTown(self)
    if Fighter.all[self.id] ~= self then return end
    Screen:Disable(Stage.Camera.Main, VIGNETTE)
    self.guardUntil = 0
    self:Place(Ground.At(WAKING_PLACE.x, WAKING_PLACE.z), 180)
    Wait(1.5) -- until the picture is back
    if Fighter.all[self.id] == self then self:Perform("GetUp") end
end

local function fall(self)
    self:Perform("Fall")
    Feedback.Slow(DEFEAT_SLOWNESS, 1)
    Feedback.Say("Defeat", nil, "Banner")
    local camera = Stage.Camera.Main
    Screen:Enable(camera, VIGNETTE, DEFEAT_VIGNETTE)
    Wait(1.2)
    if Fighter.all[self.id] ~= self then return end
    local burn = typeof(StageStandardAssets.ImageEffects.BurnEffect)
    ;(camera:GetComponent(burn) or camera.Owner:AddComponent(burn)):ShowHide(function() StartRoutine(wakeInTown, self) end)
end

function Player:onHurt(damage, blow, way)
    self:Guard()
    self.health = math.max(self.health - damage, 0)
    Feedback.Sound(self.kind.cry, self.body.node.Owner)
    self:Overlay(blow.isHeavy and "HeavyWound" or "Wound")
    if self.health == 0 then return StartRoutine(fall, self) end
    if blow.isHeavy then
        self.follower = nil
        self:Perform("Stagger", Fighter.Bearing(-way))
    end
end

function Player:onKill(monster)
    Errands.Beat(monster.name)
    self:Heal(HEALTH_FOR_A_KILL)
    if not monster.kind.isBoss then return end
    Feedback.Slow(0.25, 1.2)
    Feedback.Say("Victory", nil, "Banner")
    Feedback.Sound("Victory")
end

-- Whether the hero helps a friend whom this monster hunts. Nobody near a boss that is awake looks elsewhere.
function Player:Helps(monster) return monster.foe and (monster.kind.isBoss or monster.attackers[self.id]) and monster:MayFollow(self) end

-- The camera faces the nearest foes, or the boss alone, whose blows one must see coming. It does not turn while the stick is held, or
-- the hero would run in a curve.
function Player:Watch()
    local threat, isFighting, giant = Vector3.Zero, false, nil
    for _, other in pairs(Fighter.all) do
        if other:IsAlive() and (other.foe == self or self:Helps(other)) then
            local way, length = Fighter.Way(self.body.at, other.body.at)
            threat, isFighting, giant = threat + way / (1 + length * length), true, other.kind.isBoss and way or giant
            if other.foe == self then self:Guard() end
        end
    end
    self.body.isInDanger = isFighting or self:IsOnGuard() and self.body.isInDanger or not self:IsAlive()
    local mayTurn = self.move or World.Steering() == Vector3.Zero
    Eye.Fight(self.body.isInDanger and (mayTurn and (giant or threat) or Vector3.Zero) or nil, giant ~= nil)
end

function Player:Update(seconds)
    self:Watch()
    if self:IsAlive() then
        self:Obey()
        if not self:IsOnGuard() then self.health = math.min(self.health + HEALTH_A_SECOND * seconds, self.kind.health) end
    end
    Hero.Update(self, seconds)
end

return Player
