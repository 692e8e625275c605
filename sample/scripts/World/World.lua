-- The town and who is in it. The hero walks here and tells the server; everybody else goes where the server says.
local Texts = require "Logic/Texts"
local Person, Ground, Eye = require "World/Person", require "World/Ground", require "World/Eye"
local Looks, Environment = require "World/Looks", require "World/Environment"
local Gestures = Touching.Gestures.TouchManager

local SPEED = 4.2 -- metres a second
local BEFORE_THE_MIRROR, NEAR_THE_MIRROR = Vector3(0, 0, -1.1), 2.4
local ELBOW_ROOM = 0.9 -- metres that the townsfolk keep from the hero
local STROLL, HURRY = 1, 2.2 -- metres a second, of the townsfolk
local SECONDS_BETWEEN_REPORTS = 0.2
local SAILS_DEGREES_A_SECOND = 14

local World = {
    people = {}, -- by id, the hero too
    hero = nil,
    listeners = {}, -- by their screen: functions that hear each line that is said
}

local sails, mirror, marker, path
local steering, reported, nextReport, isSettled = Vector3.Zero, nil, 0, true

local function add(state) World.people[state.id] = Person.New(state) end

local function remove(state)
    World.people[state.id]:Destroy()
    World.people[state.id] = nil
end

-- Reports come five times a second. Walking a little slower than they come bridges a late one.
local function hearWalk(state)
    local person = World.people[state.id]
    person.goal = Ground.At(state.at.x, state.at.z)
    person.speed = Vector3.Distance(person.at, person.goal) / (SECONDS_BETWEEN_REPORTS * 1.5)
end

local function hearDress(state) World.people[state.id]:Dress(Looks.FromText(state.attire)) end

local function hearLine(line)
    if line.phrase == "Weather" then line.phrase = Environment.Topic() end -- the server knows no weather
    local speaker = World.people[line.id]
    if speaker then speaker:Gesture(line.phrase == "Welcome" and "Wave" or "Talk") end
    for _, listener in pairs(World.listeners) do listener(line) end
end

local function aimAt(place)
    path = place and Ground.Path(World.hero.at, place)
    marker:SetActive(place ~= nil)
    if not place then return end
    local goal = path[#path]
    local _, _, normal = TransformUtil.GetTerrainYWithId(goal.x, goal.z, nil, nil, nil)
    marker.Node.Position, marker.Node.Rotation = goal + normal * 0.09, Quaternion.Euler(math.deg(math.asin(normal.z)), 0, -math.deg(math.asin(normal.x)))
end

local function followPath(from, metres)
    local place = Ground.Along(path, from, metres)
    if not path[1] then aimAt(nil) end
    return place
end

-- The server's townsfolk know nothing of the hero, so here they go around, or make way, and stay out of the picture's middle.
local function walkOther(person, seconds)
    local hero = not person.isPlayer and World.hero
    local goal, speed = person.goal or person.at, person.speed or 0
    if hero then goal, speed = Eye.Aside(goal, hero.at), math.min(math.max(speed, STROLL), HURRY) end
    local place = Vector3.MoveTowards(person.at, goal, speed * seconds)
    if hero and Vector3.Distance(place, hero.at) < ELBOW_ROOM then
        local out = place == hero.at and Vector3.Right or (place - hero.at):Normalized()
        local aside = Vector3(out.z, 0, -out.x) * (ELBOW_ROOM - Vector3.Distance(place, hero.at))
        if Vector3.Dot(aside, place - person.at) < 0 then aside = -aside end
        place = Ground.Step(person.at, hero.at + (place + aside - hero.at + out * 0.01):Normalized() * ELBOW_ROOM - person.at)
    end
    person:MoveTo(place, seconds)
end

local function walkHero(hero, seconds)
    local metres = hero.isHeld and 0 or SPEED * seconds -- a move of a fight may hold the hero
    hero:MoveTo(path and followPath(hero.at, metres) or Ground.Step(hero.at, steering * metres), seconds)

    -- The place where the hero stops is reported twice: a lunge on another client outlasts a report that arrives during it.
    local isStill = hero.at == reported
    if Stage.Time.Now < nextReport or isStill and isSettled then return end
    reported, nextReport, isSettled = hero.at, Stage.Time.Now + SECONDS_BETWEEN_REPORTS, isStill
    Network.Send("Walk", World.HeroSpot())
end

local function update(seconds)
    if seconds == 0 then return end
    if World.hero then walkHero(World.hero, seconds) end
    for _, person in pairs(World.people) do
        if person ~= World.hero then walkOther(person, seconds) end
        person:Notice(person ~= World.hero and World.hero)
    end
    Eye.Follow(World.hero, seconds)
    sails:Rotate(Vector3(0, 0, SAILS_DEGREES_A_SECOND * seconds))
end

-- A touch that began on a window or a button makes no gesture.
local function tap(gesture)
    local place = World.hero and Eye.Ground(gesture.Position)
    if place then World.WalkTo(place) end
end

-- In a routine: first the scene's archive, then the scene.
function World.Load()
    local isOpen = false
    VQ.Manager.VQ_ResourceManager.GetInstance():LoadScene("Town", function() isOpen = true end)
    while not isOpen do WaitFrames(1) end
    WaitFor(Stage.Scenes.SceneManager.LoadSceneAsync("Town"))

    Ground.Load("Town", Stage.Camera.Main.Node)
    Eye.Take(Stage.Camera.Main)
    Environment.Start(Stage.Camera.Main, Stage.SceneObject.Find("Solid").Node, Stage.SceneObject.Find("Fireflies"))
    sails = Stage.SceneObject.Find("Sails").Node
    mirror = Stage.SceneObject.Find("Solid/Mirror").Node.Position + BEFORE_THE_MIRROR
    marker = VQ.AB.VQ_SceneObject_AB.CreateInstantiateLua("Goal")
    aimAt(nil)
    Network.Listen("Entered", add)
    Network.Listen("Left", remove)
    Network.Listen("Walked", hearWalk)
    Network.Listen("Dressed", hearDress)
    Network.Listen("Said", hearLine)
    Gestures.OnSimpleTap = Gestures.OnSimpleTap + tap
    Gestures.OnDoubleTap = Gestures.OnDoubleTap + tap
    UpdateBeat:Add(update)
    require("World/Sounds").Start(World, Stage.Camera.Main)
end

function World.Enter(welcome)
    World.Leave()
    for _, state in ipairs(welcome.others) do add(state) end
    add(welcome.you)
    World.hero = World.people[welcome.you.id]
    reported = World.hero.at
    GrassInteraction.Instance:EnableGrassInteraction(World.hero.node)
end

function World.Leave()
    for _, person in pairs(World.people) do remove(person) end
    World.hero = nil
    aimAt(nil)
end

function World.Steer(stick)
    steering = Eye.Direction(stick)
    if steering ~= Vector3.Zero then aimAt(nil) end
end

function World.Steering() return steering end
function World.WalkTo(place) aimAt(place) end

function World.IsAtMirror() return Vector3.Distance(World.hero.at, mirror) < NEAR_THE_MIRROR end

function World.StepToMirror()
    aimAt(nil)
    steering = Vector3.Zero -- the stick sleeps meanwhile, and cannot say that it was let go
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
