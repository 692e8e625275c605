-- Whom the blows of a move reach, and what they do. Data/Moves explains their fields.
local Fighter, Feedback = require "Fight/Fighter", require "Fight/Feedback"

local SPREAD, CRITICAL_CHANCE, CRITICAL_FACTOR = 0.15, 0.12, 1.8
local STOP_SCALE, LIGHT_STOP, HEAVY_STOP = 0.08, 0.05, 0.11 -- the hit-stop, in real seconds
local SECONDS_A_HOP, ARC_SECONDS = 0.07, 0.4 -- the first as in the action Lightning
local ARC_SCROLL, ARC_TILING, ARC_WIDTH = Vector4(0, -2.4, 0, 1.7), Vector4(1, 0.1, 1, 0.1), 0.55
local MATERIAL, HIT_HOOK = 3, 5
local HURT_COLOR = Color(1, 0.25, 0.2)

local Blows = {}

local arcMaterial

local function hit(attacker, victim, blow, from)
    if victim.body.isWatching or victim.actions:IsNil() or not victim.actions:IsSkillCanBeAttack() then return end
    local isCritical = attacker.body.isPlayer and math.random() < CRITICAL_CHANCE
    local strength = (1 + attacker:Attack() / 200) / (1 + victim:Defence() / 200)
    local damage = math.floor(blow.damage * strength * (1 + SPREAD * (2 * math.random() - 1)) * (isCritical and CRITICAL_FACTOR or 1) + 0.5)
    local way, length = Fighter.Way(from, victim.body.at)
    way = length > 0.3 and way / length or attacker:Forward()

    victim:Flash(victim.body.isPlayer and HURT_COLOR or Color.White)
    local spot = victim:Chest()
    spot.y = math.min(spot.y, victim.body.at.y + 1.5) -- a sword does not reach a giant's chest
    if not blow.effect then
        Feedback.Sound(blow.sound, victim.body.node.Owner)
        Feedback.Show(blow.hops and "Thunderbolt" or blow.isHeavy and "HeavySparks" or "Sparks", spot - way * victim.kind.radius * 0.6, Fighter.Bearing(way))
    end
    if attacker.isMine or victim.isMine then
        Feedback.Say(damage, spot + Vector3.Up * 1.25, victim.isMine and "Hurt" or (isCritical or blow.isHeavy) and "Heavy" or "Light")
        Feedback.Shake(blow.isHeavy and 1.5 or 0.5)
        if not blow.effect and not blow.hops then Feedback.Slow(STOP_SCALE, blow.isHeavy and HEAVY_STOP or LIGHT_STOP) end
    end
    victim:onHurt(damage, blow, way, attacker)
    victim:Push(way * blow.push)
end

-- "struck" holds those whom this blow has reached already.
local function strike(attacker, blow, centre, struck)
    if blow.effect then Feedback.Sound(blow.sound, Feedback.Show(blow.effect, centre)) end
    for _, other in pairs(Fighter.all) do
        local way, length = Fighter.Way(centre, other.body.at)
        -- The hero is safe as soon as the feet are off a warning; a monster is hit wherever the blade touches it.
        local isNear = length <= blow.radius + (other.body.isPlayer and 0 or other.kind.radius)
        local isInFront = not blow.arc or length < other.kind.radius or Vector3.Angle(way, attacker:Forward()) <= blow.arc / 2
        if isNear and isInFront and not struck[other] and attacker:IsFoe(other) then
            struck[other] = true
            hit(attacker, other, blow, blow.marked and centre or attacker.body.at)
        end
    end
end

-- The missiles are in the air, and land whatever becomes of the move.
local function throw(attacker, blow, target, aim)
    Wait(blow.flight)
    if not attacker:IsAlive() then return end
    strike(attacker, blow, target and Fighter.all[target.id] == target and target:Chest() or aim, {})
end

local function arc(from, to)
    arcMaterial = arcMaterial or VQ.Manager.VQ_ResourceManager.LoadAsset("LightningArc", MATERIAL)
    local effects = to.body.effects
    local key = effects:StartLinkEffectX(from.hooks:GetHook(HIT_HOOK), to.hooks:GetHook(HIT_HOOK), Stage.Camera.Main,
        Stage.SceneMaterial.New(arcMaterial), ARC_SCROLL, ARC_TILING, ARC_WIDTH, 0)
    Wait(ARC_SECONDS)
    if not effects:IsNil() and effects.linkEffectDataDic:ContainsKey(key) then effects:StopLinkEffectX(key) end
end

local function chain(attacker, blow, ids)
    if not ids then return Feedback.Show("Thunderbolt", attacker.aim.Position) end
    local last
    for _, id in ipairs(ids) do
        local victim = Fighter.all[id]
        if victim and attacker:IsAlive() and attacker:IsFoe(victim) then
            if last and Fighter.all[last.id] == last then StartRoutine(arc, last, victim) end
            hit(attacker, victim, blow, attacker.body.at)
            last = victim
            Wait(SECONDS_A_HOP)
        end
    end
end

-- The ids of the foes over which the move's chain would jump, or nil.
function Blows.Hops(attacker, move, target)
    local blow, ids, taken = move[1], {}, {}
    if not (target and blow and blow.hops) then return nil end
    while target and #ids < blow.hops do
        table.insert(ids, target.id)
        taken[target] = true
        local from, nearest = target, blow.radius
        target = nil
        for _, other in pairs(Fighter.all) do
            if not taken[other] and attacker:IsFoe(other) and from:Gap(other) < nearest then target, nearest = other, from:Gap(other) end
        end
    end
    return ids
end

-- Call this in each frame of a move, with the seconds since it began.
function Blows.Run(attacker, time)
    for i, blow in ipairs(attacker.move) do
        local state = attacker.blows[i] or { struck = {} }
        attacker.blows[i] = state
        if blow.marked and not state.mark and time >= blow.marked then state.mark = attacker.target.body.at end
        if time >= blow.at and not state.isOver then
            state.isOver = time >= blow.at + (blow.lasts or 0)
            if blow.flight then
                StartRoutine(throw, attacker, blow, attacker.target, attacker.aim.Position)
            elseif blow.hops then
                StartRoutine(chain, attacker, blow, attacker.hops)
            else
                strike(attacker, blow, state.mark or attacker.body.at + attacker:Forward() * (blow.ahead or 0), state.struck)
            end
        end
    end
end

return Blows
