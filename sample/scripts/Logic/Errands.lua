-- What the hero is asked to do, one thing after the other. Progress is kept on this device.
local Settings = Stage.StoredSettings

-- "name" is a text, "foe" who is to be beaten how often, and x and z where.
local LIST = {
    { name = "ErrandGoblins", foe = "Goblin", count = 3, x = 0.5, z = 44 },
    { name = "ErrandBoar", foe = "Boar", count = 1, x = 18, z = 47 },
    { name = "ErrandWarden", foe = "Warden", count = 1, x = 0, z = 90 },
}

local Errands = { done = 0 } -- how many of the current errand's foes are beaten

-- Nil once all is done.
function Errands.Current() return LIST[Settings.GetInt("Errands") + 1] end

function Errands.Beat(foe)
    local errand = Errands.Current()
    if not errand or errand.foe ~= foe then return end
    Errands.done = Errands.done + 1
    if Errands.done < errand.count then return end
    Errands.done = 0
    Settings.SetInt("Errands", Settings.GetInt("Errands") + 1)
end

return Errands
