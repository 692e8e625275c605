-- What the hero is asked to do, one thing after the other. Progress is kept on this device.
local Settings = Stage.StoredSettings

-- "name" is a text, "foe" who is to be beaten how often, and x and z where.
local LIST = {
    { name = "ErrandGoblins", foe = "Goblin", count = 3, x = 0.5, z = 44 },
    { name = "ErrandBoar", foe = "Boar", count = 1, x = 18, z = 47 },
    { name = "ErrandWarden", foe = "Warden", count = 1, x = 0, z = 90 },
}

local Errands = {}

local function key(errand) return "Beaten" .. errand.foe end

-- How many of an errand's foes are beaten. Those of later errands count too, whenever they are met.
function Errands.Done(errand) return Settings.GetInt(key(errand)) end

-- Nil once all is done.
function Errands.Current()
    for _, errand in ipairs(LIST) do
        if Errands.Done(errand) < errand.count then return errand end
    end
end

function Errands.Beat(foe)
    for _, errand in ipairs(LIST) do
        if errand.foe == foe and Errands.Done(errand) < errand.count then Settings.SetInt(key(errand), Errands.Done(errand) + 1) end
    end
end

return Errands
