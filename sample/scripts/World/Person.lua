-- One figure in the town: it is put somewhere each frame, turns to where it goes, and tells its animator how fast that was.
local Looks, Ground = require "World/Looks", require "World/Ground"
local Objects = VQ.AB.VQ_SceneObject_AB

local TOWNSFOLK = { "Mira", "Tolan", "Wenna", "Oskar", "Yuni" } -- templates, by the server's "look"; players have 0
local NOTICE_WITHIN, FORGET_BEYOND = 6, 7.5 -- metres
local FULL_RUN = 2.5 -- metres a second at which the legs no longer take part in an attack
local TOP_OF_THE_HEAD = 4 -- the hook H_Head

local Person = {}
Person.__index = Person

-- "state" is what the server says of a hero.
function Person.New(state)
    local template = TOWNSFOLK[state.look]
    local node = Objects.CreateInstantiateLua(template or "Hero").Node
    node.Name = "Person " .. state.id
    local hooks = node:GetComponent("EffectHookManager")
    local person = setmetatable({
        id = state.id, name = state.name, node = node, isPlayer = not template,
        animator = node:GetComponent(template and "Animator" or "PlayableLayerAnimator"),
        effects = node:GetComponent("CharacterEffectController"),
        head = hooks.Bip01_Head, height = hooks:GetHook(TOP_OF_THE_HEAD).Position.y - node.Position.y,
        at = Ground.At(state.at.x, state.at.z), facing = 180, pace = 0,
    }, Person)
    if person.isPlayer then person:Dress(Looks.FromText(state.attire)) end
    person:MoveTo(person.at, 1)
    return person
end

Person.Dress = Looks.Apply

function Person:MoveTo(place, seconds)
    local step = Vector3(place.x - self.at.x, 0, place.z - self.at.z) -- settling onto the ground must not turn anybody
    local length, ease = step:Length(), math.min(1, seconds * 12)
    if length > 0.001 then
        local turn = (math.deg(math.atan2(step.x, step.z)) - self.facing + 180) % 360 - 180
        self.facing = self.facing + turn * ease
    end
    self.at, self.pace = place, self.pace + (length / seconds - self.pace) * math.min(1, seconds * 20)
    self.node.Position = place
    self.node.Rotation = Quaternion.Euler(0, self.facing, 0)
    self.animator:SetFloat("Speed", self.pace)
    self.animator:SetFloat("RunSpeed", self.pace / FULL_RUN)
end

-- Call this each frame: the head follows the other person while that one is near.
function Person:Notice(other)
    local isNear = other and Vector3.Distance(self.at, other.at) < (self.watched and FORGET_BEYOND or NOTICE_WITHIN)
    local watched = isNear and other or nil
    if watched == self.watched then return end
    self.watched = watched
    if watched then self.effects:SetLookAtTarget(watched.head) end
    self.effects:EnableHeadLookAtPosition(watched ~= nil)
end

-- "Talk" or "Wave", with the upper body only.
function Person:Gesture(name) self.animator:SetTrigger(name) end

function Person:Destroy()
    if self.isPlayer then Looks.Release(self) end
    Objects.DestroyLua(self.node.Owner)
end

return Person
