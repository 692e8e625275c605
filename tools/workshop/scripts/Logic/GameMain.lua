local Workshop = require "Workshop/Workshop"

GameMain = { StartUp = Workshop.Start }

-- The client calls these too; the workshop does not need them.
function GameMain.OnApplicationFocus() end
function GameMain.OnApplicationPause() end
function GameMain.OnApplicationQuit() end
function GameMain.OnWantsToQuit() end
