-- Fighting as a whole: it makes fighters of the heroes, keeps the monsters near the player alive, and plays other players' moves.
-- Each client has monsters of its own. They have the same ids everywhere, and every hero's blows hurt them. Whoever beats one tells the
-- others, for whom it falls too.
local Moves, Fighters = require "Data/Moves", require "Data/Fighters"
local World, Ground = require "World/World", require "World/Ground"
local Fighter, Feedback = require "Fight/Fighter", require "Fight/Feedback"
local Hero, Player, Monster = require "Fight/Hero", require "Fight/Player", require "Fight/Monster"

local APPEAR_WITHIN, VANISH_BEYOND, BOSS_WAKES_WITHIN = 34, 42, 11 -- metres from a monster's home
local RETURN_SECONDS, BOSS_RETURN_SECONDS = 25, 90
local ELBOW_ROOM, SPREAD_RATE = 0.8, 3 -- metres between monsters that hunt together
local FIRST_ID = -100 -- heroes have the server's ids, which are positive

local Fight = { player = nil, boss = nil }

local returnsAt = {} -- when a beaten monster comes back, by its id; it does so only while the hero is away

-- The boss roars and attacks. Does nothing if it is awake or away.
function Fight.WakeBoss()
    if Fight.boss then Fight.boss:Wake(Fight.player) end
end

-- Called in each frame in which the hero stands before the sleeping boss. A cut-scene replaces it, and calls WakeBoss itself.
function Fight.OnBossApproached() Fight.WakeBoss() end

local function enlistHeroes()
    for id, fighter in pairs(Fighter.all) do
        if fighter.body.isPlayer and World.people[id] ~= fighter.body then fighter:Destroy() end
    end
    for id, person in pairs(World.people) do
        if person.isPlayer and not Fighter.all[id] then (person == World.hero and Player or Hero).New(person) end
    end
    Fight.player = World.hero and Fighter.all[World.hero.id]
end

local function metresTo(person, x, z) return math.sqrt((person.at.x - x) ^ 2 + (person.at.z - z) ^ 2) end

local function isVisited(x, z)
    for _, person in pairs(World.people) do
        if person.isPlayer and metresTo(person, x, z) <= VANISH_BEYOND then return true end
    end
    return false
end

-- A monster stays while any player is near: who falls and returns finds the common fight as it stands.
local function keepMonster(id, name, x, z)
    local monster, isBoss = Fighter.all[id], Fighters[name].isBoss
    local distance = World.hero and metresTo(World.hero, x, z) or math.huge
    if monster and (monster.isGone or not isVisited(x, z)) then
        if monster.health == 0 then returnsAt[id] = Stage.Time.Now + (isBoss and BOSS_RETURN_SECONDS or RETURN_SECONDS) end
        monster:Destroy()
    elseif monster then
        monster.actions.IsShake = distance <= VANISH_BEYOND
    elseif distance > APPEAR_WITHIN then
        if Stage.Time.Now >= (returnsAt[id] or 0) then returnsAt[id] = nil end
    elseif not returnsAt[id] then
        Monster.New(id, name, Ground.At(x, z))
    end
    if not isBoss then return end
    Fight.boss = distance <= VANISH_BEYOND and Fighter.all[id] or nil
    if Fight.boss and Fight.boss.isAsleep and distance < BOSS_WAKES_WITHIN and Fight.player:IsAlive() then Fight.OnBossApproached() end
end

local function isSolid(fighter) return fighter:IsAlive() and not (fighter.slide and fighter.move and fighter.move.passes) end

-- Bodies that overlap move apart, the lighter one more, and monsters spread around their foe. Other players go where their own
-- clients say.
local function separate(one, other, seconds)
    local overlap = -one:Gap(other)
    if one.foe and one.foe == other.foe and not one.move then overlap = math.max(overlap, (overlap + ELBOW_ROOM) * math.min(SPREAD_RATE * seconds, 1)) end
    if overlap <= 0 or one.body.isPlayer and (other.body.isPlayer or not one.isMine) or one.isAsleep then return end
    local way, length = Fighter.Way(other.body.at, one.body.at)
    local share = other.kind.weight / (one.kind.weight + other.kind.weight)
    one:Place(Ground.Step(one.body.at, (length > 0 and way / length or Vector3.Right) * (overlap * share)))
end

local function update(seconds)
    Feedback.Update()
    enlistHeroes()
    for i, home in ipairs(Fighters.Homes) do keepMonster(FIRST_ID - i, unpack(home)) end
    if seconds == 0 then return end
    for _, fighter in pairs(Fighter.all) do
        fighter:Update(seconds)
        for _, other in pairs(Fighter.all) do
            if other ~= fighter and isSolid(fighter) and isSolid(other) then separate(fighter, other, seconds) end
        end
    end
end

-- The deed comes from another client, so it may name any move.
local function hearDeed(deed)
    enlistHeroes()
    local hero, move, target = Fighter.all[deed.id], Moves[deed.move], Fighter.all[deed.target]
    if not hero or not move or move.within then return end
    hero.body.goal = nil
    hero:Place(Ground.At(deed.at.x, deed.at.z))
    if target and target.isAsleep then target:Wake(hero) end -- as it is there already
    hero:Perform(deed.move, deed.facing, target and hero:IsFoe(target) and target or nil)
end

local function hearVictory(victory)
    local hero, monster = Fighter.all[victory.id], Fighter.all[victory.monster]
    if hero and monster and hero:IsFoe(monster) then monster:Fall({}, Fighter.Way(hero.body.at, monster.body.at):Normalized()) end
end

-- Call this in a routine, once the world is loaded.
function Fight.Start()
    while not VQ.Manager.VQ_ResourceManager.IsLoadActionFinish() do WaitFrames(1) end
    Network.Listen("Acted", hearDeed)
    Network.Listen("Beaten", hearVictory)
    UpdateBeat:Add(update)
end

return Fight
