-- The hour and the weather of a scene that has the template environment/Environment.
local WEATHERS = { Clear = 0, Rain = 1, Snow = 2, Dust = 3, Heat = 4 }
local SKY_SHARE = 0.3 -- of a weather's fade, in which only the sky changes
local FIRST_HOUR, SECONDS_AN_HOUR = 10.5, 10
local SUNRISE, SUNSET = 6.3, 18.2
local DAWN, DUSK = Color(1, 0.84, 0.66), Color(1, 0.6, 0.24)
local DAYTIME, NIGHT = 2, 4
local MOONLIGHT = Color(0.45, 0.54, 0.7) -- along the edges of people and monsters, which stand out from the dark by it
local LAMP_INTENSITY, LAMPS_IN_RAIN = 3.2, 0.6
local SECONDS_BETWEEN_FLASHES = 14

local Environment = { hour = FIRST_HOUR, weather = "Clear", isTimePassing = false }

local driver, lamps, nocturnal, nextFlash
local shown, isFading = "Clear", false -- the weather that the driver has, which lags behind during fades

local function ramp(value, from, to) return math.min(math.max((value - from) / (to - from), 0), 1) end
local function nightAt(hour) return ramp(hour, SUNRISE + 0.5, SUNRISE - 1.4) + ramp(hour, SUNSET - 1.1, SUNSET + 1.5) end

local function twilightAt(hour)
    local color, peak = DUSK, SUNSET
    if hour < 12 then color, peak = DAWN, SUNRISE end
    return Color(color.r, color.g, color.b, ramp(math.abs(hour - peak), 1.6, 0.4))
end

-- The haze of heat has no place in the night.
local function hasOwnFog() return shown ~= "Clear" and (shown ~= "Heat" or nightAt(Environment.hour) < 0.5) end

local function lightLamps()
    local share = math.max(ramp(nightAt(Environment.hour), 0.25, 0.9), shown == "Rain" and LAMPS_IN_RAIN or 0)
    for _, lamp in ipairs(lamps) do lamp.Intensity = LAMP_INTENSITY * share end
end

function Environment.SetHour(hour)
    local hadOwnFog = hasOwnFog()
    hour = hour % 24
    Environment.hour = hour
    local night = nightAt(hour)
    -- The driver has no way to set the time, only to run it. So slow a run stands still.
    local slowDay = 1e9
    driver:StartTimeSystemFade(slowDay, slowDay * hour / 24, true)
    driver:StartDay2NightFade(0, 0, night)
    Stage.Shader.SetGlobalColor("_GlobalTwilight", twilightAt(hour))
    Stage.Shader.SetGlobalColor("_BackLightColor", MOONLIGHT * night)
    lightLamps()
    nocturnal:SetActive(night > 0.7)
    VQ.Manager.VQ_StaticSoundManager.GetInstance():SetDayLight("DayLight", night < 0.7 and DAYTIME or NIGHT) -- for the birds
    if hasOwnFog() ~= hadOwnFog then driver:StartFogFade(Environment.isTimePassing and SECONDS_AN_HOUR or 0, not hadOwnFog) end
end

local function begin(name, seconds, whenDone)
    shown, nextFlash = name, Stage.Time.Now + seconds + SECONDS_BETWEEN_FLASHES
    lightLamps()
    -- The fog is blended anew only when its share changes, so even a change at once starts from none.
    driver:StartFogFade(0, false)
    if hasOwnFog() then driver:StartFogFade(seconds * SKY_SHARE, true, 0.001) end
    driver:StartWeatherFade(WEATHERS[name], seconds, SKY_SHARE, true, whenDone)
    -- Rain and snow leave their shader variants on when they are cut off, and those are slower.
    if name == "Rain" or name == "Snow" then return end
    Stage.Shader.DisableKeyword("WEATHER_RAIN_ON")
    Stage.Shader.DisableKeyword("WEATHER_SNOW_ON")
end

-- Each fade runs to its end before the next begins, because the driver starts them all from full or from nothing.
local function fadeOn(seconds)
    isFading = shown ~= Environment.weather
    if not isFading then return end
    if shown == "Clear" then return begin(Environment.weather, seconds, function() fadeOn(seconds) end) end
    if hasOwnFog() then driver:StartFogFade(seconds * SKY_SHARE, false, seconds * (1 - SKY_SHARE)) end
    driver:StartWeatherFade(WEATHERS[shown], seconds, SKY_SHARE, false, function()
        shown = "Clear"
        lightLamps()
        fadeOn(seconds)
    end)
end

-- "name" is a key of WEATHERS. With "seconds" the old weather takes that long to go, and then the new one to come.
function Environment.SetWeather(name, seconds)
    Environment.weather = name
    if not seconds then
        isFading = false
        begin(name, 0)
    elseif not isFading then
        fadeOn(seconds)
    end
end

-- What the townsfolk talk of: the weather or, under a clear sky, the night.
function Environment.Topic()
    local isClear = Environment.weather == "Clear" or Environment.weather == "Heat"
    return isClear and nightAt(Environment.hour) > 0.5 and "Night" or Environment.weather
end

local function update(seconds)
    if Environment.isTimePassing then Environment.SetHour(Environment.hour + seconds / SECONDS_AN_HOUR) end
    if shown ~= "Rain" or Stage.Time.Now < nextFlash then return end
    nextFlash = Stage.Time.Now + SECONDS_BETWEEN_FLASHES * (0.5 + math.random())
    driver:StartFlashing()
end

-- Call this after each load of such a scene. The lights below the node "lit" and the object "nightOnly" come on at night,
-- and the lights also in rain.
function Environment.Start(camera, lit, nightOnly)
    if not driver then UpdateBeat:Add(update) end
    driver, lamps, nocturnal = ESystemDriver.Instance, {}, nightOnly
    driver:InitDriver(camera.Node)
    local lights = lit:GetComponentsInChildren(typeof(Stage.Light))
    for i = 0, lights.Length - 1 do table.insert(lamps, lights[i]) end
    Environment.SetHour(Environment.hour)
    Environment.SetWeather(Environment.weather)
end

return Environment
