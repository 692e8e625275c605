-- Somebody who can fight, hero or monster. The client's ActionProcess runs the clock of each move and shows its effects; it calls
-- the slots here for what belongs to the game: animating, moving and striking.
local Moves = require "Data/Moves"
local Ground = require "World/Ground"

local MOVE, OVERLAY = 1, 2 -- skill IDs: one move at a time, and actions that only show something on top of it
local WHOLE_BODY = 2
local PUSH_SECONDS = 0.16
local ARMS_LENGTH = 0.55 -- a lunge stops this far from its target's skin
local EMPTY_LUNGE = 0.25 -- the share of a lunge that is made without a target
local FLASH_SECONDS = 0.1

local Fighter = { all = {}, NO_TARGET = -1 } -- all: by id
Fighter.__index = Fighter

-- The way from one place to another as on a map, and its length.
function Fighter.Way(from, to)
    local way = Vector3(to.x - from.x, 0, to.z - from.z)
    return way, way:Length()
end

function Fighter.Bearing(way) return math.deg(math.atan2(way.x, way.z)) end

local slots = {}

function slots.OnAnimationLua(self, name, _, seconds, layer) self.body.animator:PlayByTime(self.kind.clips[name], layer, seconds) end
function slots.OnAnimationSpeedChangeLua(self, speed) self.body.animator:SetSpeed(speed) end
function slots.OnHoldSkillLua(self, _, isHeld) self.body.isHeld = isHeld end
function slots.OnGetHookLua(self, hook) return self.hooks:GetHook(hook) end

function slots.OnGetFixedTargetHookLua(self, _, id)
    local target = Fighter.all[id]
    return target and target.body.node or self.aim
end

function slots.OnTranslateStartLua(self, speed, destination)
    local way, length = Fighter.Way(self.body.at, destination)
    if not self.move.passes then length = self.target and math.min(length, self:Gap(self.target) - ARMS_LENGTH) or length * EMPTY_LUNGE end
    if length > 0 then self:Slide(way:Normalized() * length, length / speed) end
end

function slots.OnCanUseSkillLua(self)
    self.isRecovering = true
    return true
end

function slots.OnRunningSkillLua(self, skill)
    if skill == MOVE and self.move then self:onMoveRuns(Stage.Time.Now - self.began) end
end

function slots.OnEndSkillLua(self, skill)
    if skill == MOVE then self.move = nil end
end

-- "body" has a node, an animator, effects, a height, "at" and "facing", as a Person does. "kind" is from Data/Fighters.
function Fighter.New(id, body, kind)
    local self = setmetatable({
        id = id, body = body, kind = kind, health = kind.health, readyAt = {}, flash = 0,
        hooks = body.node:GetComponent("EffectHookManager"), actions = body.node:GetComponent("ActionProcess"),
        aim = Stage.SceneObject.New("Aim").Node, -- where a spell goes that has no target
    }, Fighter)
    body.animator:Init()
    self.actions:Attach(self)
    for name, slot in pairs(slots) do self.actions[name] = slot end
    Fighter.all[id] = self
    return self
end

function Fighter:Destroy()
    if not self.actions:IsNil() then self.actions:ClearAll() end
    Stage.StageObject.Destroy(self.aim.Owner)
    Fighter.all[self.id] = nil
end

function Fighter:IsAlive() return self.health > 0 and Fighter.all[self.id] == self end
function Fighter:IsFoe(other) return other.body.isPlayer ~= self.body.isPlayer and other:IsAlive() and not other.isAsleep end
function Fighter:Forward() return Quaternion.Euler(0, self.body.facing, 0) * Vector3.Forward end
function Fighter:Chest() return self.hooks:GetHook(5).Position end -- H_Hit

-- What weapon and armour add, in half percents.
function Fighter:Attack() return 0 end
function Fighter:Defence() return 0 end

-- The metres from skin to skin.
function Fighter:Gap(other) return select(2, Fighter.Way(self.body.at, other.body.at)) - self.kind.radius - other.kind.radius end

function Fighter:Place(at, facing)
    local body = self.body
    body.at, body.facing = at, facing or body.facing
    body.node.Position, body.node.Rotation = at, Quaternion.Euler(0, body.facing, 0)
end

function Fighter:Slide(way, seconds) self.slide = { velocity = way / seconds, left = seconds } end
function Fighter:Push(way) self:Slide(way / self.kind.weight, PUSH_SECONDS) end

-- The seconds until the move can be made again.
function Fighter:Wait(name) return math.max((self.readyAt[name] or 0) - Stage.Time.Now, 0) end

function Fighter:BreakOff()
    self.actions:RemoveProcessDataBySkillId(MOVE)
    self.slide = nil
end

-- Ends the running move and begins another. "hops" lists the ids over which a chain jumps.
function Fighter:Perform(name, facing, target, hops)
    self:BreakOff()
    self:Place(self.body.at, facing)
    local move = Moves[name]
    self.move, self.target, self.began, self.isRecovering = move, target, Stage.Time.Now, false
    self.hops, self.blows = hops, {}
    self.readyAt[name] = self.began + (move.cooldown or 0)
    local ahead = self.body.at + self:Forward() * (move.range or 0)
    self.aim.Position = Ground.At(ahead.x, ahead.z) + Vector3.Up * 0.3
    self.actions:AddAction(name, MOVE, Vector3.Zero, target and target.id or Fighter.NO_TARGET, hops, true, 1, 0, not self.body.isPlayer)
end

function Fighter:Overlay(name)
    self.actions:RemoveProcessDataBySkillId(OVERLAY)
    self.actions:AddAction(name, OVERLAY, Vector3.Zero, Fighter.NO_TARGET)
end

-- The state "Hit" plays only from "Idle", so the flinch is a loose clip.
function Fighter:Flinch()
    self:BreakOff()
    self.body.animator:Play("Idle", WHOLE_BODY)
    self.body.animator:Play("Flinch", WHOLE_BODY)
end

function Fighter:Flash(color)
    self.flash, self.flashColor = 1, color
    self.body.effects:SetRimEffect(color, 3, 0.4, FLASH_SECONDS * 1.5, 0.01, 0.03)
end

function Fighter:Update(seconds)
    if self.flash > 0 then
        self.flash = math.max(self.flash - seconds / FLASH_SECONDS, 0)
        self.body.effects:SetSpecialColorEffect(self.flashColor, self.flash * (self.kind.isBoss and 0.15 or 0.25))
    end
    local slide = self.slide
    if not slide then return end
    self:Place(Ground.Step(self.body.at, slide.velocity * math.min(seconds, slide.left)))
    self.body.goal = nil -- another player's last report is older than this
    slide.left = slide.left - seconds
    if slide.left <= 0 then self.slide = nil end
end

return Fighter
