-- Names and speech bubbles that follow the people in town.
local World, Markup = require "World/World", require "UI/Markup"
local Manager, Objects = VQ.Manager.VQ_ViewManager, VQ.AB.VQ_SceneObject_AB

local OVER_THE_HEAD, TAG_MARGIN = 0.25, 28
local BUBBLE_SECONDS, WIDEST_WORDS, BUBBLE_MARGIN = 5, 380, Vector2(38, 22)
local GAP, LIFT_EASE = 4, 14 -- between plates; how fast one gets out of the way
local FARTHEST, IN_EARSHOT = 24, 9 -- metres from the hero, for players and for townsfolk
local SHOULDERS = 70 -- the width that the others' plates leave free for the hero

local Plates = {}
Plates.__index = Plates

function Plates.New(parent) return setmetatable({ parent = parent, plates = {} }, Plates) end

function Plates:Of(person)
    if self.plates[person] then return self.plates[person] end
    local node = Objects.CreateInstantiateLua("Plate", self.parent).Node
    local tag, name = node:Find("Tag"), node:Find("Tag/Name"):GetComponent("VQ_UIText")
    name.text = person.name
    tag.SizeDelta = Vector2(name.PreferredWidth + TAG_MARGIN, tag.SizeDelta.y)
    tag.Owner:SetActive(person ~= World.hero)
    self.plates[person] = { id = person.id, isOwn = person == World.hero, node = node, tag = tag, bubble = node:Find("Bubble"), lift = 0 }
    return self.plates[person]
end

local function write(plate)
    local words = plate.bubble:Find("Words"):GetComponent("AdvancedText")
    words.text = Markup.ForBubble(World.Words(plate.line))
    -- The height follows from the width, which an AdvancedText reports in full only while it may overflow.
    words.HorizontalOverflow = Stage.HorizontalWrap.Overflow
    local width = math.min(words.PreferredWidth, WIDEST_WORDS)
    words.HorizontalOverflow = Stage.HorizontalWrap.Wrap
    plate.bubble.SizeDelta = Vector2(width, 0) + BUBBLE_MARGIN
    plate.bubble.SizeDelta = Vector2(width, words.PreferredHeight) + BUBBLE_MARGIN
end

function Plates:Say(line)
    local person = World.people[line.id]
    if not person then return end
    local plate = self:Of(person)
    plate.line, plate.silentAt = line, Stage.Time.Now + BUBBLE_SECONDS
    plate.bubble.Owner:SetActive(true)
    write(plate)
    plate.node:SetAsLastSibling()
end

-- Those who are speaking go on in the new language.
function Plates:Translate()
    for _, plate in pairs(self.plates) do
        if plate.silentAt then write(plate) end
    end
end

local function size(plate)
    local tag = plate.isOwn and Vector2(SHOULDERS, 0) or plate.tag.SizeDelta
    if not plate.silentAt then return tag.x, tag.y end
    local bubble = plate.bubble.SizeDelta
    return math.max(tag.x, bubble.x), plate.bubble.AnchoredPosition.y + bubble.y
end

local function isLower(a, b)
    if a.isOwn ~= b.isOwn then return a.isOwn end
    if a.at.y ~= b.at.y then return a.at.y < b.at.y end
    return a.id < b.id
end

-- From the bottom of the screen up, each plate rises above the hero's head and the plates that it would cover.
local function stack(plates)
    table.sort(plates, isLower)
    local ease = math.min(1, LIFT_EASE * Stage.Time.Delta)
    for i, plate in ipairs(plates) do
        local bottom, width, height = plate.at.y, size(plate)
        for j = 1, i - 1 do
            local lower = plates[j]
            if math.abs(lower.at.x - plate.at.x) < (lower.width + width) / 2 then bottom = math.max(bottom, lower.top + GAP) end
        end
        plate.width, plate.top = width, bottom + height
        plate.lift = plate.lift + (bottom - plate.at.y - plate.lift) * ease
        plate.node.AnchoredPosition = Vector2(plate.at.x, plate.at.y + plate.lift)
    end
end

local function overTheHead(person)
    return Manager.ConvertWorldPosition2ScreenPosition(person.at + Vector3(0, person.height + OVER_THE_HEAD, 0))
end

-- Whether somebody stands right before or behind the hero, whose own name the plate would seem to be.
local function isInLine(plate, own)
    local tag = plate.tag.SizeDelta
    return not plate.isOwn and plate.at.y < own.at.y + tag.y and math.abs(plate.at.x - own.at.x) < (tag.x + SHOULDERS) / 2
end

-- Runs when people and camera have moved.
function Plates:Follow()
    self.parent.Owner:SetActive(not World.hero.isInDanger) -- names would cover the foes
    for person, plate in pairs(self.plates) do
        if World.people[person.id] ~= person then
            Objects.DestroyLua(plate.node.Owner)
            self.plates[person] = nil
        end
    end
    local shown, own = {}, self:Of(World.hero)
    own.at = overTheHead(World.hero)
    for _, person in pairs(World.people) do
        local plate = self:Of(person)
        plate.at = overTheHead(person)
        local isNear = Vector3.Distance(person.at, World.hero.at) < (person.isPlayer and FARTHEST or IN_EARSHOT)
        local isInView = plate.at.z > 0 and isNear and not isInLine(plate, own)
        plate.node.Owner:SetActive(isInView)
        if isInView then table.insert(shown, plate) end
        if plate.silentAt and Stage.Time.Now > plate.silentAt then
            plate.bubble.Owner:SetActive(false)
            plate.silentAt = nil
        end
    end
    stack(shown)
end

return Plates
