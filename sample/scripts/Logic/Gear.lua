-- The weapon and the armour that the hero wears, one of each. They are kept on this device, with their values, so that a fight need not
-- load all items.
local Settings = Stage.StoredSettings

local Gear = {}

function Gear.IsWorn(item) return Settings.GetInt("Worn" .. item.group) == item.number end

function Gear.Wear(item)
    Settings.SetInt("Worn" .. item.group, item.number)
    Settings.SetInt("Value" .. item.group, item.value)
end

function Gear.PutAway(item)
    Settings.DeleteKey("Worn" .. item.group)
    Settings.DeleteKey("Value" .. item.group)
end

function Gear.Attack() return Settings.GetInt "ValueWeapons" end
function Gear.Defence() return Settings.GetInt "ValueArmour" end

return Gear
