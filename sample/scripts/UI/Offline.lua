-- Shown while the game tries to reach its server again.
local Offline = require("UI/View").New("OfflineView", { isModal = true })

function Offline:Build()
    print("The connection is lost")
    self:Show("Title", "Offline")
    self:Show("Text", "Reconnecting")
    self:Show("LogOut/Label", "LogOut")
    self:OnClick("LogOut", GameMain.LogOut)
end

return Offline
