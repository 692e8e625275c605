-- The player's account, which the phone's SDK keeps. Its answers come in later frames, as JSON.
local json = require "cjson"
local Settings = Stage.StoredSettings
local sdk = ZRBaseSDKManager.GetInstance()

local Account = {}

local isReady = false

-- The hero who was played last; "" when the player has logged out, or never in.
function Account.Name() return Settings.GetString("HeroName") end

-- What the SDK answers, or nil when it refuses. A faulty one may send an empty text.
local function accepted(text)
    local isRead, answer = pcall(json.decode, text)
    return isRead and type(answer) == "table" and answer.errorCode == 0 and answer or nil
end

-- Returns false when the SDK throws an error.
local function call(request, ...)
    local isDone, fault = pcall(request, sdk, ...)
    if not isDone then print("The phone's SDK has failed: " .. tostring(fault)) end
    return isDone
end

-- "done" gets the token to show to the game server, or nil when the SDK refuses or fails.
function Account.LogIn(name, done)
    sdk.OnSDKLoginFinish = function(text)
        local answer = accepted(text)
        if not answer then return done(nil) end
        print("The account is logged in")
        Settings.SetString("HeroName", name)
        done(answer.token)
    end
    local function ask()
        if not (isReady and call(sdk.SDKLogin)) then done(nil) end
    end
    if isReady then return ask() end
    sdk.OnSDKInitFinish = function(text)
        isReady = accepted(text) ~= nil
        ask()
    end
    if not call(sdk.SDKInit, Stage.Application.Version) then done(nil) end
end

function Account.LogOut()
    Settings.DeleteKey("HeroName")
    call(sdk.SDKLogOut)
end

-- What the client asks and tells about the phone.
GameSDK = {}

-- False: the safe area is the one that the display reports.
function GameSDK.OnScreenChangedWithNative() return false end

return Account
