-- A small panel that sets the hour and the weather. It leaves the town in view.
local Environment = require "World/Environment"

local HOURS = { Dawn = 6.5, Day = 10.5, Dusk = 18, Night = 23 }
local WEATHERS = { "Clear", "Rain", "Snow", "Dust", "Heat" }
local SECONDS_TO_CHANGE = 6 -- for the weather, while time passes

local Sky = require("UI/View").New("SkyView", { isPopup = true })

function Sky:Build()
    for name, hour in pairs(HOURS) do
        self:Show(name .. "/Label", "Sky" .. name)
        self:OnChoice(name, hour == Environment.hour and not Environment.isTimePassing, function()
            Environment.isTimePassing = false
            Environment.SetHour(hour)
        end)
    end
    self:Show("Passing/Label", "SkyPassing")
    self:OnChoice("Passing", Environment.isTimePassing, function() Environment.isTimePassing = true end)
    for _, name in ipairs(WEATHERS) do
        self:Show(name .. "/Label", "Sky" .. name)
        self:OnChoice(name, name == Environment.weather, function()
            Environment.SetWeather(name, Environment.isTimePassing and SECONDS_TO_CHANGE or nil)
        end)
    end
end

return Sky
