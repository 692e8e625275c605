-- The town and who is in it. The hero walks here and tells the server; everybody else goes where the server says.
local Texts = require "Logic/Texts"
local Person, Obstacles, Eye = require "World/Person", require "World/Obstacles", require "World/Eye"
local Looks = require "World/Looks"

local SPEED = 4.2 -- metres a second
local BEFORE_THE_MIRROR, NEAR_THE_MIRROR = Vector3(0, 0, -1.1), 2.4
local SECONDS_BETWEEN_REPORTS = 0.2
local SAILS_DEGREES_A_SECOND = 14

local World = {
    people = {}, -- by id, the hero too
    hero = nil,
    listeners = {}, -- by their screen: functions that hear each line that is said
}

local sails, mirror, marker, goal
local steering, reported, nextReport = Vector3.Zero, nil, 0

local function add(state) World.people[state.id] = Person.New(state) end

local function remove(state)
    World.people[state.id]:Destroy()
    World.people[state.id] = nil
end

-- Reports come five times a second. Walking a little slower than they come bridges a late one.
local function hearWalk(state)
    local person = World.people[state.id]
    person.goal = Vector3(state.at.x, 0, state.at.z)
    person.speed = Vector3.Distance(person.at, person.goal) / (SECONDS_BETWEEN_REPORTS * 1.5)
end

local function hearDress(state) World.people[state.id]:Dress(Looks.FromText(state.attire)) end

local function hearLine(line)
    local speaker = World.people[line.id]
    if speaker then speaker:Gesture(line.phrase == "Welcome" and "Wave" or "Talk") end
    for _, listener in pairs(World.listeners) do listener(line) end
end

local function aimAt(place)
    goal = place
    marker:SetActive(place ~= nil)
    if place then marker.Node.Position = place + Vector3(0, 0.09, 0) end
end

local function walkHero(hero, seconds)
    local from = hero.at
    local step = goal and Vector3.MoveTowards(from, goal, SPEED * seconds) - from or steering * (SPEED * seconds)
    hero:MoveTo(Obstacles.Step(from, step), seconds)
    -- If a step leads no nearer, the hero has arrived or cannot get there.
    if goal and Vector3.Distance(hero.at, goal) >= Vector3.Distance(from, goal) then aimAt(nil) end

    if Stage.Time.Now < nextReport or hero.at == reported then return end
    reported, nextReport = hero.at, Stage.Time.Now + SECONDS_BETWEEN_REPORTS
    Network.Send("Walk", World.HeroSpot())
end

local function update(seconds)
    if seconds == 0 then return end
    for _, person in pairs(World.people) do
        if person == World.hero then walkHero(person, seconds)
        else person:MoveTo(person.goal and Vector3.MoveTowards(person.at, person.goal, person.speed * seconds) or person.at, seconds) end
        person:Notice(person ~= World.hero and World.hero)
    end
    Eye.Follow(World.hero, seconds)
    sails:Rotate(Vector3(0, 0, SAILS_DEGREES_A_SECOND * seconds))
end

-- In a routine: first the scene's archive, then the scene.
function World.Load()
    local isOpen = false
    VQ.Manager.VQ_ResourceManager.GetInstance():LoadScene("Town", function() isOpen = true end)
    while not isOpen do WaitFrames(1) end
    WaitFor(Stage.Scenes.SceneManager.LoadSceneAsync("Town"))

    Obstacles.Read(Stage.SceneObject.Find("Solid").Node)
    Eye.Take(Stage.Camera.Main)
    require("World/Environment").Start(Stage.Camera.Main, Stage.SceneObject.Find("Solid").Node)
    sails = Stage.SceneObject.Find("Sails").Node
    mirror = Stage.SceneObject.Find("Solid/Mirror").Node.Position + BEFORE_THE_MIRROR
    marker = VQ.AB.VQ_SceneObject_AB.CreateInstantiateLua("Goal")
    aimAt(nil)
    Network.Listen("Entered", add)
    Network.Listen("Left", remove)
    Network.Listen("Walked", hearWalk)
    Network.Listen("Dressed", hearDress)
    Network.Listen("Said", hearLine)
    UpdateBeat:Add(update)
    require("World/Sounds").Start(World, Stage.Camera.Main)
end

function World.Enter(welcome)
    World.Leave()
    for _, state in ipairs(welcome.others) do add(state) end
    add(welcome.you)
    World.hero = World.people[welcome.you.id]
    reported = World.hero.at
end

function World.Leave()
    for _, person in pairs(World.people) do remove(person) end
    World.hero = nil
    aimAt(nil)
end

-- Up on the stick is away from the camera.
function World.Steer(stick)
    steering = Vector3(stick.x, 0, stick.y)
    if steering ~= Vector3.Zero then aimAt(nil) end
end

function World.WalkToScreenPoint(point)
    local place = Eye.Ground(point)
    if place then aimAt(Obstacles.Beside(place)) end
end

function World.IsAtMirror() return Vector3.Distance(World.hero.at, mirror) < NEAR_THE_MIRROR end

function World.StepToMirror()
    aimAt(nil)
    World.hero.at, World.hero.facing = mirror, 180
end

-- The look that the player chose last, as the text that the server passes on.
function World.Attire() return Stage.StoredSettings.GetString("Attire") end

-- Dresses the hero, for this and later sessions and in the eyes of the others.
function World.Wear(look)
    World.hero:Dress(look)
    Stage.StoredSettings.SetString("Attire", Looks.ToText(look))
    Network.Send("Dress", { text = World.Attire() })
end

function World.HeroSpot() return World.hero and { x = World.hero.at.x, z = World.hero.at.z } end

function World.Crowd()
    local count = 0
    for _ in pairs(World.people) do count = count + 1 end
    return count
end

-- A player's own words, or a phrase of the townsfolk in the player's language.
function World.Words(line) return line.text or Texts.Get("Phrase" .. line.phrase) end

return World
