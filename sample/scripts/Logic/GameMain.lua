-- The flow of the game: the town loads behind a picture, the player logs in, plays, and may log out again.
local Account = require "Logic/Account"
local Quality, Story = require "Logic/Quality", require "Logic/Story"
local World = require "World/World"
local Fight, Combat = require "Fight/Fight", require "UI/Combat"
local View = require "UI/View"
local Loading, Login, Hud, Chat = require "UI/Loading", require "UI/Login", require "UI/Hud", require "UI/Chat"
local News, Offline, Mirror = require "UI/News", require "UI/Offline", require "UI/Mirror"

GameMain = {}

-- One thing a frame, or the town would begin with a jolt. The screens open hidden if a cut-scene plays.
local function enter(welcome)
    World.Enter(welcome)
    StartRoutine(function()
        WaitFrames(1)
        if not World.hero then return end
        Login:Close()
        Offline:Close()
        Story.Arrive(function() News:Hear(welcome.announcement) end)
        for _, screen in ipairs { Hud, Combat, Chat } do
            WaitFrames(1)
            if not World.hero then return end
            screen:Open()
        end
        print("In the town as " .. welcome.you.name)
    end)
end

local function lose()
    Mirror:Close()
    if World.hero then Offline:Open() else Login:ShowStatus("ServerAway") end
end

-- The login holds across broken connections: each new connection sends it again, with the place where the hero stood.
function GameMain.LogIn(name)
    Login:ShowStatus("LoggingIn")
    Account.LogIn(name, function(token)
        if not token then return Login:ShowStatus("LoginRefused") end
        local function send() Network.Ask("Login", { name = name, token = token, at = World.HeroSpot(), attire = World.Attire() }, enter) end
        Network.Stay(send, lose)
    end)
end

function GameMain.LogOut()
    Network.Leave()
    Account.LogOut()
    World.Leave()
    View.CloseAll()
    Login:Open()
end

function GameMain.StartUp()
    print("The game starts")
    VQ.Lua.VQ_MLayerMgr.Init()
    Loading:Open()
    StartRoutine(function()
        World.Load()
        Fight.Start()
        Quality.Apply()
        Login:Open()
        if Account.Name() ~= "" then GameMain.LogIn(Account.Name()) end
        Loading:FadeAway()
    end)
end

-- The server was silent for a minute.
function GameMain.OnConnectTimeout() Network.Reconnect() end

function GameMain.OnApplicationQuit()
    Network.Leave()
    print("The game ends")
end

-- The client calls these too; this game does not need them.
function GameMain.OnApplicationFocus() end
function GameMain.OnApplicationPause() end
function GameMain.OnWantsToQuit() end
