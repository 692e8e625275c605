-- One figure in the town: it is put somewhere each frame, turns to where it goes, and swings arms and legs by the distance it has walked.
local Objects = VQ.AB.VQ_SceneObject_AB

local CLOTH, HAIR = 1, 2 -- places among the body's materials
local LOOKS = {
    [0] = { Color(0.8, 0.3, 0.27), Color(0.35, 0.23, 0.16) },
    { Color(0.36, 0.5, 0.76), Color(0.85, 0.66, 0.33) },
    { Color(0.92, 0.72, 0.33), Color(0.16, 0.15, 0.2) },
    { Color(0.42, 0.64, 0.46), Color(0.7, 0.33, 0.18) },
    { Color(0.55, 0.44, 0.72), Color(0.8, 0.8, 0.82) },
    { Color(0.32, 0.65, 0.68), Color(0.3, 0.2, 0.15) },
}
local LIMBS = { LeftLeg = 1, RightLeg = -1, LeftArm = -0.8, RightArm = 0.8 }
local WIDEST_SWING, STRIDE, HOP = 42, 1.9, 0.05 -- degrees, metres for two steps, metres

local Person = {}
Person.__index = Person

-- "state" is what the server says of a hero.
function Person.New(state)
    local node = Objects.CreateInstantiateLua("Person").Node
    node.Name = "Person " .. state.id
    local person = setmetatable({
        id = state.id, name = state.name, node = node, body = node:Find("Body"), limbs = {},
        at = Vector3(state.at.x, 0, state.at.z), facing = 180, way = 0, swing = 0,
    }, Person)
    for name, share in pairs(LIMBS) do person.limbs[person.body:Find(name)] = share end
    person:Dress(LOOKS[state.look] or LOOKS[0])
    person:MoveTo(person.at, 1)
    return person
end

function Person:Dress(look)
    local function paint(node, material, color) node:GetComponent("MeshRenderer").Materials[material].Color = color end
    paint(self.body, HAIR, look[2])
    for _, node in ipairs { self.body, self.body:Find("LeftArm"), self.body:Find("RightArm") } do paint(node, CLOTH, look[1]) end
end

function Person:MoveTo(place, seconds)
    local step = place - self.at
    local length, ease = step:Length(), math.min(1, seconds * 12)
    if length > 0.001 then
        local turn = (math.deg(math.atan2(step.x, step.z)) - self.facing + 180) % 360 - 180
        self.facing = self.facing + turn * ease
    end
    self.at, self.way = place, self.way + length
    self.swing = self.swing + (math.min(1, length / seconds / 2.5) - self.swing) * ease

    local beat = math.sin(self.way / STRIDE * 2 * math.pi) * self.swing
    self.node.Position = Vector3(place.x, HOP * math.abs(beat), place.z)
    self.node.Rotation = Quaternion.Euler(0, self.facing, 0)
    for limb, share in pairs(self.limbs) do limb.LocalRotation = Quaternion.Euler(WIDEST_SWING * share * beat, 0, 0) end
end

function Person:Destroy() Objects.DestroyLua(self.node.Owner) end

return Person
