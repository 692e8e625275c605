-- Dresses a hero in a look of Data/Wardrobe: parts, dyes, face and weapon. As a short text, a look is stored and sent to the server.
local Wardrobe = require "Data/Wardrobe"
local Objects, Resources = VQ.AB.VQ_SceneObject_AB, VQ.Manager.VQ_ResourceManager
local faces, fashion = FSInterface.Instance, FashionInterface.Instance

local TEXTURE = 5 -- kinds of assets have numbers
local CHEST_HOOK, WEAPON_HOOK = 5, 14 -- H_Hit, H_WP_OSW
local FLAT_ON_THE_BACK = Quaternion.Euler(-90, 0, 0)
local DYES = { Cloth = 0, Scarf = 1, Trousers = 2 }
-- The face's regions. Each is one colour, so the white of the eyes takes the place of the eye shadow.
local WHITES, LIPS, LASHES, TATTOO, IRIS, BROWS = 9, 10, 11, 12, 13, 14
local RED, GREEN, BLUE = Vector4(1, 0, 0, 0), Vector4(0, 1, 0, 0), Vector4(0, 0, 1, 0)
local LASH_COLOR, LIP_COLOR, MARKING_COLOR = Color(0.16, 0.1, 0.14), Color(0.58, 0.22, 0.2), Color(0.62, 0.2, 0.14, 0.75)
-- Every decal covers the whole face, which the iris of a live face counts in half as many pixels.
local WHOLE, WHOLE_LIVE_IRIS, CENTRE, SMOOTHNESS = Vector2(1024, 1024), Vector2(512, 512), Vector4(512, 512, 0, 0), 0.35

local Looks = {}

function Looks.ToText(look)
    local bytes = {}
    for i, feature in ipairs(Wardrobe.Features) do bytes[i] = string.char(look[feature.name]) end
    return faces:GZipCompressString(table.concat(bytes))
end

-- The text may come from another player: whatever makes no sense gives the default.
function Looks.FromText(text)
    local isRead, bytes = pcall(faces.GetStringByString, faces, text)
    local look = {}
    for i, feature in ipairs(Wardrobe.Features) do
        local value = isRead and bytes:byte(i) or 0
        look[feature.name] = value >= 1 and value <= feature.count and value or feature.default
    end
    return look
end

local function chosen(look, name) return Wardrobe[name].options[look[name]] end

-- The decals stay loaded, as all of people/ does.
local textures = {}
local function texture(name)
    textures[name] = textures[name] or Resources.LoadAsset(name, TEXTURE)
    return textures[name]
end

local function rendererOf(node, name) return node:Find(name):GetComponent("SkinnedRenderer") end

-- A destroyed object is still drawn in this frame, on top of what replaces it, unless it is hidden.
local function discard(object)
    object:SetActive(false)
    Objects.DestroyLua(object)
end

-- A part comes with its own copy of the skeleton, which goes once the mesh is bound to the hero's.
local function swapPart(hero, name, template)
    local old, part = hero:Find(name), Objects.CreateInstantiateLua(template)
    old:SetParent(part.Node)
    local renderer = rendererOf(part.Node, name)
    -- Only the parts that a character is created with get a hit flash, so each hands its second material on.
    renderer.Materials = { renderer.Material, old:GetComponent("SkinnedRenderer").Materials[1] }
    renderer:GetComponent("CharacterPartInfo"):InitPartInfo()
    CombineMesh.CombineObject(hero.Owner, { renderer }, 0)
    discard(part)
end

local function hold(person, kind)
    if person.weapon then discard(person.weapon) end
    person.weapon = kind and Objects.CreateInstantiateLua(Wardrobe.Held[kind]) or nil
    person.held, person.hasDrawn = kind, nil
    Looks.Draw(person, false)
end

-- A weapon hangs on the back until its owner fights.
function Looks.Draw(person, isDrawn)
    if not person.weapon or person.hasDrawn == isDrawn then return end
    person.hasDrawn = isDrawn
    local node, hooks = person.weapon.Node, person.node:GetComponent("EffectHookManager")
    node:SetParent(hooks:GetHook(isDrawn and WEAPON_HOOK or CHEST_HOOK), false)
    local right, up, lean = unpack(Wardrobe.Slung[person.held])
    local behind, slope = unpack(Wardrobe.Backs[chosen(person.look, "Outfit")])
    node.LocalPosition = isDrawn and Vector3.Zero or Vector3(right, up, up * math.tan(math.rad(slope)) - behind)
    node.LocalRotation = isDrawn and Quaternion.Identity or Quaternion.Euler(slope, 0, lean) * FLAT_ON_THE_BACK
end

local function decalsOf(look)
    local eyes = chosen(look, "Eyes")
    return {
        [WHITES] = { eyes, GREEN, Color.White },
        [LASHES] = { eyes, RED, LASH_COLOR },
        [IRIS] = { eyes, BLUE, chosen(look, "Iris") },
        [BROWS] = { chosen(look, "Brows"), RED, Color.Lerp(chosen(look, "HairColor"), Color.Black, 0.3) },
        [LIPS] = { chosen(look, "Mouth"), GREEN, LIP_COLOR },
        [TATTOO] = chosen(look, "Marking") and { chosen(look, "Marking"), BLUE, MARKING_COLOR } or nil,
    }
end

local function faceId(person) return "Face " .. person.id end

local function paintFace(person, face, look, isLive)
    faces:ClearAllStyle(face)
    faces:InitFaceDataInfo()
    faces:SetTatooData(TATTOO, CENTRE, false, 1, Vector2.Zero, 0, 1)
    for region, decal in pairs(decalsOf(look)) do
        local picture, channel, color = texture(decal[1]), decal[2], decal[3]
        if isLive then
            faces:SetStyle(picture, face, region, Vector2.Zero, region == IRIS and WHOLE_LIVE_IRIS or WHOLE, channel, Vector2.Zero, 0, 1, CENTRE)
            faces:SetColor(face, region, color)
        else
            faces:SetFaceDataInfo(true, region, picture, Vector4.Zero, WHOLE, channel, color, SMOOTHNESS)
        end
    end
    faces:SetStyleGameNew(face, faceId(person)) -- below live decals, this bakes an empty face
end

local function shapeFace(face, look)
    for _, feature in ipairs(Wardrobe.Features) do
        if feature.shape then
            local weight = (look[feature.name] - feature.default) / (feature.default - 1) * 100
            local less, more = feature.shape, feature.shape + 1
            if weight < 0 then less, more = more, less end
            faces:SetBlendShapeWeight(face, less, more, math.abs(weight))
        end
    end
end

-- "isLive" is for the mirror: the face is then composed as it is drawn, instead of baked.
function Looks.Apply(person, look, isLive)
    local node, worn = person.node, person.look or Looks.FromText("")
    person.look = look
    if look.Hair ~= worn.Hair then swapPart(node, "Hair", chosen(look, "Hair")) end
    if look.Outfit ~= worn.Outfit then swapPart(node, "Body", chosen(look, "Outfit")) end
    if look.Weapon ~= worn.Weapon or look.Outfit ~= worn.Outfit then hold(person, chosen(look, "Weapon")) end

    local face, hair, body = rendererOf(node, "Face"), rendererOf(node, "Hair"), rendererOf(node, "Body")
    for name, part in pairs(DYES) do fashion:SetFashionColor(body, part, chosen(look, name), 1) end
    faces:SetSkinColor(face, body, chosen(look, "Skin"))
    faces:SetHairColor1(hair, chosen(look, "HairColor"))
    faces:SetHairColor2(hair, (chosen(look, "HairColor") * 1.35):WithAlpha(1))
    shapeFace(face, look)
    paintFace(person, face, look, isLive)
end

-- A copy of the look with one feature changed.
function Looks.With(look, name, value)
    local changed = {}
    for key, old in pairs(look) do changed[key] = old end
    changed[name] = value
    return changed
end

function Looks.Release(person)
    faces:DestroyFaceGame(faceId(person))
    hold(person, nil)
end

return Looks
