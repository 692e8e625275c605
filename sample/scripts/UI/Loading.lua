-- Covers the change of scenes. The client keeps a view of this name when the scene goes.
local Loading = require("UI/View").New("UILoadingView")

local FADE_SECONDS = 0.4

function Loading:Build() self:Show("Text", "Loading") end

function Loading:FadeAway()
    local group = self.host:GetComponent("CanvasGroup")
    group.BlocksRaycasts = false
    group:TweenFade(0, FADE_SECONDS):OnComplete(function() self:Close() end)
end

return Loading
