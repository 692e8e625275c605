-- The player's account, which the phone's SDK keeps. Its answers come in later frames, as JSON.
local json = require "cjson"
local Settings = Stage.StoredSettings
local sdk = ZRBaseSDKManager.GetInstance()

local Account = {}

local isReady = false

-- The hero who was played last; "" when the player has logged out, or never in.
function Account.Name() return Settings.GetString("HeroName") end

-- "done" gets the token to show to the game server, or nil when the SDK refuses.
function Account.LogIn(name, done)
    sdk.OnSDKLoginFinish = function(text)
        local answer = json.decode(text)
        if answer.errorCode ~= 0 then return done(nil) end
        print("The account is logged in")
        Settings.SetString("HeroName", name)
        done(answer.token)
    end
    if isReady then return sdk:SDKLogin() end
    sdk.OnSDKInitFinish = function(text)
        isReady = json.decode(text).errorCode == 0
        if isReady then sdk:SDKLogin() else done(nil) end
    end
    sdk:SDKInit(Stage.Application.Version)
end

function Account.LogOut()
    Settings.DeleteKey("HeroName")
    sdk:SDKLogOut()
end

-- What the client asks and tells about the phone.
GameSDK = {}

-- False: the safe area is the one that the display reports.
function GameSDK.OnScreenChangedWithNative() return false end

return Account
