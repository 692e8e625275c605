-- A monster's mind: it strolls near its home, notices a hero, chases and attacks, and goes back when it has been led too far.
local Moves, Fighters = require "Data/Moves", require "Data/Fighters"
local Ground = require "World/Ground"
local Fighter, Blows, Feedback = require "Fight/Fighter", require "Fight/Blows", require "Fight/Feedback"
local Objects, Time = VQ.AB.VQ_SceneObject_AB, Stage.Time

local LEASH, CALL_REACH, STROLL_REACH = 19, 7, 2 -- metres
local STROLL_SHARE = 0.4 -- of its speed
local DEGREES_A_SECOND, BOSS_DEGREES_A_SECOND, AIM_DEGREES = 480, 130, 12
local SECONDS_BETWEEN_ATTACKS = 0.7 -- on the same hero, so that one can see who attacks
local STARTLE_SECONDS, FLINCH_SECONDS, DISSOLVE_SECONDS = 0.45, 0.5, 0.9
local SECONDS_BETWEEN_PATHS = 0.5
local LIGHT_FORCE, HEAVY_FORCE, LIFT = 3500, 5200, 0.55 -- newtons on a ragdoll
local STONE = Color(0.42, 0.43, 0.45)
local WHOLE_BODY, TOP_OF_THE_HEAD = 2, 4

local Monster = setmetatable({}, Fighter)
Monster.__index = Monster
Monster.onMoveRuns = Blows.Run

function Monster.New(id, name, home)
    local node = Objects.CreateInstantiateLua(name).Node
    node.Name = name .. " " .. -id
    local body = {
        node = node, animator = node:GetComponent("PlayableLayerAnimator"), effects = node:GetComponent("CharacterEffectController"),
        height = node:GetComponent("EffectHookManager"):GetHook(TOP_OF_THE_HEAD).Position.y - node.Position.y,
    }
    local self = setmetatable(Fighter.New(id, body, Fighters[name]), Monster)
    self.name, self.home, self.restUntil, self.nextPath, self.turn = name, home, 0, 0, 0
    self.attackers = {} -- by id, the heroes who have struck it since it was whole; its defeat counts for each of them
    self:Place(home, self.kind.isBoss and 180 or math.random(360))
    body.effects:StartDissolveEffect(DISSOLVE_SECONDS, nil, true)
    if self.kind.isBoss then self:Sleep() end
    return self
end

function Monster:Destroy()
    Fighter.Destroy(self)
    Objects.DestroyLua(self.body.node.Owner)
end

-- Asleep, the boss is a statue that nothing can harm.
function Monster:Sleep()
    self.isAsleep, self.flash = true, 0
    self:Place(self.home, 180)
    self.body.animator:SetFloat("Speed", 0)
    self.body.animator:Play("Idle", WHOLE_BODY)
    self.body.animator:SetSpeed(0)
    self.body.effects:SetSpecialColorEffect(STONE, 0.85)
end

function Monster:Wake(foe)
    if not self.isAsleep then return end
    self.isAsleep, self.foe = false, foe
    self:Flash(STONE)
    self:Perform("WardenWake")
end

function Monster:Notice(foe)
    if self.foe or self.isAsleep or not self:IsAlive() then return end
    self.foe, self.goal, self.restUntil = foe, nil, Time.Now + STARTLE_SECONDS * (1 + math.random())
    if self.kind.isBoss then return end
    Feedback.Say("!", self.body.at + Vector3.Up * (self.body.height + 0.5), "Alarm")
    Feedback.Sound(self.kind.call, self.body.node.Owner)
    for _, other in pairs(Fighter.all) do
        if other.name == self.name and self:Gap(other) < CALL_REACH then other:Notice(foe) end
    end
end

local function die(self, blow, way)
    local body = self.body
    self:BreakOff()
    Feedback.Sound(self.kind.deathCry, body.node.Owner)
    body.node:Find("Shadow").Owner:SetActive(false)
    if self.kind.isRagdoll then
        body.node:GetComponent("CustomRagdoll"):AddForce(way + Vector3.Up * LIFT, blow.isHeavy and HEAVY_FORCE or LIGHT_FORCE)
    else
        body.animator:Play("Death", WHOLE_BODY)
    end
    Wait(self.kind.fall)
    if body.node:IsNil() then return end
    Feedback.Sound("Dissolve", Feedback.Show(self.kind.isBoss and "GreatEmbers" or "Embers", self:Chest()))
    body.effects:StartDissolveEffect(DISSOLVE_SECONDS * (self.kind.isBoss and 2 or 1), function()
        body.effects:SetRenderVisiable(false)
        self.isGone = true
    end)
end

function Monster:Fall(blow, way)
    self.health = 0
    StartRoutine(die, self, blow, way)
    for id in pairs(self.attackers) do
        if Fighter.all[id] then Fighter.all[id]:onKill(self) end
    end
end

-- Other players' heroes leave it its last point: their own clients know when they have beaten it.
function Monster:onHurt(damage, blow, way, attacker)
    self:Notice(attacker)
    self.health = math.max(self.health - damage, attacker.isMine and 0 or 1)
    self.attackers[attacker.id] = true
    if self.health == 0 then
        Network.Send("Beat", { monster = self.id })
        return self:Fall(blow, way)
    end
    Feedback.Sound(self.kind.cry, self.body.node.Owner)
    if self.kind.flinches == "Light" or self.kind.flinches == "Heavy" and blow.isHeavy then
        self:Flinch()
        self.restUntil, self.dazedUntil = math.max(self.restUntil, Time.Now + FLINCH_SECONDS), Time.Now + FLINCH_SECONDS
    end
end

-- A ragdoll flies by itself.
function Monster:Push(way)
    if self.health > 0 or not self.kind.isRagdoll then Fighter.Push(self, way) end
end

-- Returns the degrees that are left to turn.
function Monster:TurnTo(place, seconds)
    local turn = (Fighter.Bearing(Fighter.Way(self.body.at, place)) - self.body.facing + 180) % 360 - 180
    local most = (self.kind.isBoss and BOSS_DEGREES_A_SECOND or DEGREES_A_SECOND) * seconds
    self:Place(self.body.at, self.body.facing + math.min(math.max(turn, -most), most))
    return math.max(math.abs(turn) - most, 0)
end

-- Returns the speed at which it has walked. It cuts corners and follows its foe between two looks for a path. Where that ends at a wall,
-- it keeps to the next path exactly.
function Monster:Walk(goal, speed, seconds)
    local at, metres = self.body.at, speed * seconds
    if Time.Now >= self.nextPath then
        self.path, self.nextPath = Ground.Path(at, goal), Time.Now + SECONDS_BETWEEN_PATHS
        self.keepsToPath, self.isBlocked = self.isBlocked, false
    end
    if not self.keepsToPath and self.path[2] and select(2, Fighter.Way(at, self.path[1])) < 0.3 then table.remove(self.path, 1) end
    local corner = self.path[2] and self.path[1] or goal
    self:TurnTo(corner, seconds)
    local step = Fighter.Way(at, corner):Normalized() * metres
    local place = self.keepsToPath and Ground.Along(self.path, at, metres) or Ground.Step(at, step)
    self.isBlocked = self.isBlocked or select(2, Fighter.Way(at, place)) < metres / 4
    self:Place(place)
    return speed
end

-- The moves take turns, as far as they are ready and in range.
function Monster:ChooseMove(distance)
    local names = self.kind.moves
    for i = 1, #names do
        local turn = (self.turn + i - 1) % #names + 1
        local name = names[turn]
        if distance <= Moves[name].within and self:Wait(name) == 0 then return name, turn end
    end
end

function Monster:Chase(seconds)
    local goal = self.foe.body.at
    local _, distance = Fighter.Way(self.body.at, goal)
    local name, turn = self:ChooseMove(distance)
    if not name then return self:Walk(goal, self.kind.speed, seconds) end
    local isAimed = self:TurnTo(goal, seconds) < AIM_DEGREES
    if isAimed and Time.Now >= math.max(self.restUntil, self.foe.attackedUntil or 0) then
        self.turn, self.foe.attackedUntil = turn, Time.Now + SECONDS_BETWEEN_ATTACKS
        self:Perform(name, self.body.facing, self.foe)
    end
    return 0
end

function Monster:Stroll(seconds)
    for _, other in pairs(Fighter.all) do
        if self:IsFoe(other) and self:Gap(other) < self.kind.sight and self:MayFollow(other) then self:Notice(other) end
    end
    local _, strayed = Fighter.Way(self.body.at, self.home)
    if strayed > STROLL_REACH * 2 then return self:Walk(self.home, self.kind.speed, seconds) end
    if self.foe then return 0 end
    self.health, self.attackers = self.kind.health, {}
    if self.kind.isBoss then
        if strayed > 0.3 then return self:Walk(self.home, self.kind.speed, seconds) end
        if self:TurnTo(self.home - Vector3.Forward * 100, seconds) == 0 then self:Sleep() end
    elseif Time.Now >= self.restUntil then
        self.goal = self.home + Quaternion.Euler(0, math.random(360), 0) * Vector3.Forward * STROLL_REACH
        self.restUntil = Time.Now + 4 + 4 * math.random()
    elseif self.goal and select(2, Fighter.Way(self.body.at, self.goal)) > 0.3 then
        return self:Walk(self.goal, self.kind.speed * STROLL_SHARE, seconds)
    end
    return 0
end

function Monster:MayFollow(foe) return foe:IsAlive() and select(2, Fighter.Way(self.home, foe.body.at)) < LEASH end

function Monster:Update(seconds)
    Fighter.Update(self, seconds)
    if self.health == 0 or self.isAsleep then return end
    if self.foe and not self:MayFollow(self.foe) then self.foe = nil end
    local speed = 0
    if self.move then
        self.restUntil = Time.Now + self.kind.rest * (0.7 + 0.6 * math.random())
    elseif Time.Now >= (self.dazedUntil or 0) then
        speed = self.foe and self:Chase(seconds) or self:Stroll(seconds)
        if not self.move and not self.isAsleep then self.body.animator:SetSpeed(speed > 0 and speed / self.kind.speed or 1) end
    end
    self.body.animator:SetFloat("Speed", speed)
end

return Monster
