-- What makes a blow felt: sparks, sounds, a shake, and a moment in which time nearly stands still.
local Time = Stage.Time

local EFFECT_SECONDS = 2.2 -- the longest of fight/effects
local SECONDS_A_SWING, SWINGS = 0.09, 2

local Feedback = { listeners = {} } -- by their screen: functions that show words in the world

local slowUntil
local soundedIn = {} -- the last frame of each sound

-- Shows a template of fight/effects once. Its object comes from the client's cache, and goes back there.
function Feedback.Show(name, at, facing)
    local cache = VQ.Manager.VQ_CacheManager.GetInstance()
    cache:CreateCache(name)
    local effect = cache:New(name, at, Quaternion.Euler(0, facing or 0, 0))
    cache:Recycle(name, effect, EFFECT_SECONDS)
    return effect
end

-- A blow that hits three foes sounds once; three times at once it would clip.
function Feedback.Sound(name, object)
    if soundedIn[name] == Time.FrameCount then return end
    soundedIn[name] = Time.FrameCount
    VQ.Manager.VQ_SoundManager.GetInstance():PlayOneShot(name, object)
end

-- "style" is a key of STYLES in UI/Gauges.
function Feedback.Say(words, at, style)
    for _, listener in pairs(Feedback.listeners) do listener(words, at, style) end
end

-- "strength" is in tenths of a metre.
function Feedback.Shake(strength)
    ActionProcess.CancelCameraShake(Stage.Camera.Main)
    ActionProcess.CameraShake(SECONDS_A_SWING, SWINGS, strength, strength)
end

-- Slows the game for some real seconds. A longer slowdown that is running stays as it is.
function Feedback.Slow(scale, seconds)
    if slowUntil and slowUntil > Time.Unscaled + seconds then return end
    Time.Scale, slowUntil = scale, Time.Unscaled + seconds
end

function Feedback.Update()
    if slowUntil and Time.Unscaled >= slowUntil then Time.Scale, slowUntil = 1, nil end
end

return Feedback
