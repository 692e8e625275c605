-- Laid over the sample, this shows what players see in it, in each weather by day and by night. See ../../record.
require "Logic/Texts"
require "Logic/Account"

local SKIES = {
    { "Clear", 10.5 }, { "Rain", 10.5 }, { "Snow", 10.5 }, { "Clear", 23 }, { "Rain", 23 }, { "Snow", 23 }, { "Dust", 10.5 }, { "Heat", 10.5 },
    { "Clear", 18 },
}
-- x, z, and the monsters that the hero meets there.
local PLACES = {
    { 0, 4, "Goblin", "Boar" }, { 0, 38, "Goblin", "Boar" }, { 40, 48, "Goblin" }, { 0, 83, "Warden" }, { -9, -2, "Boar" },
}
local BEHIND_SOMETHING = { { -7, 20.5 }, { 7, 19.5 }, { 2.6, 11.5 }, { 3.2, 79 } } -- houses, a lamp and the keep's gate, which vanish
local HERO_MOVES = { "Firebolts", "Lightning", "Slash1", "Slash3", "Shot", "Dash" }
local SCREENS = { "Bag", "News", "Settings", "Mirror", "Sky" }
local DEADLY = 1000

local lastId = -1000 -- the game's own monsters have higher ones

local function meet(hero, names)
    local Monster, Ground = require "Fight/Monster", require "World/Ground"
    local monsters = {}
    for i, name in ipairs(names) do
        lastId = lastId - 1
        local monster = Monster.New(lastId, name, Ground.At(hero.body.at.x + 2 * i - 3, hero.body.at.z + 2.5))
        monster:Wake(hero)
        monster:Notice(hero)
        table.insert(monsters, monster)
    end
    Wait(0.4)
    return monsters
end

local function fight(hero, monsters)
    local Fighter, blow = require "Fight/Fighter", require("Data/Moves").Slash3[1]
    for _, monster in ipairs(monsters) do
        for _, name in ipairs(monster.kind.moves) do
            monster:Perform(name, 180, hero)
            Wait(monster.kind.isBoss and 2.4 or 0.7)
        end
    end
    for _, name in ipairs(HERO_MOVES) do
        hero:Perform(name, 0, monsters[1])
        Wait(0.7)
        hero.health = hero.kind.health
    end
    for _, other in pairs(Fighter.all) do
        if not other.body.isPlayer and other:IsAlive() and hero:Gap(other) < 15 then other:onHurt(DEADLY, blow, Vector3.Forward, hero) end
    end
    Wait(monsters[1].kind.fall + 0.8)
    for _, monster in ipairs(monsters) do monster:Destroy() end
    return blow
end

local function show(weather, hour)
    local Environment, Ground, Fight = require "World/Environment", require "World/Ground", require "Fight/Fight"
    Environment.SetHour(hour)
    Environment.SetWeather(weather)
    local blow
    for _, place in ipairs(PLACES) do
        Fight.player:Place(Ground.At(place[1], place[2]), 0)
        Wait(0.3)
        blow = fight(Fight.player, meet(Fight.player, { select(3, unpack(place)) }))
    end
    for _, place in ipairs(BEHIND_SOMETHING) do
        Fight.player:Place(Ground.At(place[1], place[2]), 0)
        Wait(0.6)
    end
    Fight.player:onHurt(DEADLY, blow, Vector3.Forward)
    Wait(5)
    for _, name in ipairs(SCREENS) do
        local screen = require("UI/" .. name)
        screen:Open()
        Wait(0.3)
        screen:Close()
    end
    print("Shown: " .. weather .. " at " .. hour)
end

function Main()
    StartRoutine(function()
        local World, CutScene = require "World/World", require "UI/CutScene"
        while not World.hero or CutScene.host do WaitFrames(1) end
        Wait(3)
        for _, sky in ipairs(SKIES) do show(unpack(sky)) end
        Stage.Application.Quit()
    end)
end
