-- What is in the bag: ten thousand things, the same at every start. Kinds, origins and rarities are names of texts; a kind also names its picture.
local COUNT = 10000

local KINDS = {
    { "Weapons", "sword", "axe", "bow", "staff" },
    { "Armour", "shield", "helmet", "boots", "ring" },
    { "Supplies", "potion", "scroll", "gem", "bread" },
}
local ORIGINS = { "Fox", "Dawn", "Lake", "Miller", "Storm", "Hills", "Moon" }
local RARITIES = {
    { name = "Common", color = Color(0.55, 0.56, 0.7) },
    { name = "Fine", color = Color(0.45, 0.8, 0.52) },
    { name = "Rare", color = Color(0.4, 0.66, 1) },
    { name = "Epic", color = Color(0.76, 0.52, 1) },
    { name = "Legendary", color = Color(1, 0.74, 0.35) },
}

local HEALING = { potion = true, bread = true }

local seed = 20
local function roll(sides)
    seed = seed * 16807 % 2147483647
    return seed % sides + 1
end

local Items = { All = {}, Weapons = {}, Armour = {}, Supplies = {} }
local byNumber = {}

for number = 1, COUNT do
    local kinds, rank = KINDS[roll(#KINDS)], math.min(roll(#RARITIES), roll(#RARITIES))
    local group = kinds[1]
    local kind = kinds[1 + roll(#kinds - 1)]
    local item = {
        number = number, group = group, kind = kind, heals = HEALING[kind], origin = ORIGINS[roll(#ORIGINS)],
        rarity = RARITIES[rank], value = rank * 20 + roll(19), amount = group == "Supplies" and roll(99) or 1,
    }
    byNumber[number] = item
    table.insert(Items.All, item)
    table.insert(Items[group], item)
end

-- Also finds what is used up, of which somebody may still talk in the chat. Nil if there is no such number.
function Items.Find(number) return byNumber[number] end

-- For what is used up. It is back at the next start.
function Items.Remove(item)
    for _, list in ipairs { Items.All, Items[item.group] } do
        for i, other in ipairs(list) do
            if other == item then table.remove(list, i) break end
        end
    end
end

return Items
