-- What a hero's look is made of. A look has one small whole number for each feature: the place of its choice, or a slider's position.
-- The names of features and pages are names of texts. New features go to the end, so that stored looks keep their meaning.
local function colors(...)
    local list = { ... }
    for i, rgb in ipairs(list) do
        list[i] = Color(bit.rshift(rgb, 16) / 255, bit.band(bit.rshift(rgb, 8), 255) / 255, bit.band(rgb, 255) / 255)
    end
    return list
end

local Wardrobe = { SLIDER_STEPS = 21, Pages = { "Face", "Shape", "Attire" } }

-- "shape" is the first of a slider's two opposite blend shapes in people/hero/HeroHead.
Wardrobe.Features = {
    { name = "Skin", page = "Face", colors = colors(0xf6cba8, 0xfde0cc, 0xe9b88c, 0xcf9464, 0xa86f4a, 0x7a4e36) },
    { name = "Eyes", page = "Face", choices = { "Eyes1", "Eyes2", "Eyes3" } },
    { name = "Iris", page = "Face", colors = colors(0x3fb8a8, 0x5a9cf0, 0x7cc04a, 0xd0903c, 0xb07ae8, 0xe8504a) },
    { name = "Brows", page = "Face", choices = { "Lines1", "Lines2", "Lines3" } },
    { name = "Mouth", page = "Face", choices = { "Lines1", "Lines2", "Lines3" } },
    { name = "Marking", page = "Face", choices = { false, "Lines1", "Lines2", "Lines3" } },
    { name = "EyeSize", page = "Shape", shape = 0 },
    { name = "EyeSlant", page = "Shape", shape = 2 },
    { name = "Jaw", page = "Shape", shape = 4 },
    { name = "Nose", page = "Shape", shape = 6 },
    { name = "Hair", page = "Shape", choices = { "HairPonytail", "HairTousled", "HairBob" } },
    { name = "HairColor", page = "Shape", colors = colors(0x8a4624, 0xdca448, 0x2c2a3e, 0xc23f2c, 0xc9cbdc, 0x4f7fc4) },
    { name = "Outfit", page = "Attire", choices = { "BodyRanger", "BodyKnight" } },
    { name = "Cloth", page = "Attire", colors = colors(0x2f7f9e, 0xb53a36, 0x4a8a48, 0x6a4c9c, 0xeee4cc, 0x35364a) },
    { name = "Scarf", page = "Attire", colors = colors(0xd9433b, 0xf2b63c, 0x3f74c9, 0x4fae6a, 0xf4f0e6, 0x9a5ac4) },
    { name = "Trousers", page = "Attire", colors = colors(0x3b3a52, 0x6a4a32, 0xd8ceb4, 0x35563f, 0x7a2c34, 0x2f4a78) },
    { name = "Weapon", choices = { false, "sword", "axe", "bow", "staff" } }, -- chosen in the bag
}

-- The template for each kind of item that can be held, and how it hangs on the back: metres to the right and up, and the degrees by
-- which it leans to the left.
Wardrobe.Held = { sword = "HeldSword", axe = "HeldAxe", bow = "HeldBow", staff = "HeldStaff" }
Wardrobe.Slung = { sword = { 0.2, 0.28, 145 }, axe = { -0.14, -0.2, -35 }, bow = { 0, 0.06, 35 }, staff = { -0.16, -0.2, -35 } }
-- How many metres behind the chest each outfit's back is, and how many degrees it slopes. A cape stands off.
Wardrobe.Backs = { BodyRanger = { 0.3, 0 }, BodyKnight = { 0.35, 15 } }

for _, feature in ipairs(Wardrobe.Features) do
    Wardrobe[feature.name] = feature
    feature.options = feature.colors or feature.choices
    feature.count = feature.options and #feature.options or Wardrobe.SLIDER_STEPS
    feature.default = feature.options and 1 or (Wardrobe.SLIDER_STEPS + 1) / 2
end

return Wardrobe
