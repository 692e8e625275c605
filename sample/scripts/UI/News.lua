-- The server's announcement.
local Texts = require "Logic/Texts"

local News = require("UI/View").New("NewsView", { isWindow = true })

-- One that the player has not seen opens by itself.
function News:Hear(announcement)
    self.announcement = announcement
    if Stage.StoredSettings.GetInt("SeenAnnouncement") == announcement.id then return end
    Stage.StoredSettings.SetInt("SeenAnnouncement", announcement.id)
    self:Open()
end

function News:Build()
    self:Show("Title", "News")
    self:Show("Done/Label", "Done")
    self:OnClick("Done", function() self:Close() end)
end

-- Late, because the chat begins a line if Enter is pressed while no window covers it.
function News:LateUpdate()
    if self.host and Stage.Input.GetKeyDown(Stage.KeyCode.Return) then self:Close() end
end

function News:Translate()
    local page = self.announcement.pages[Texts.Language()]
    self:Label("Headline").text, self:Label("Text").text = page.title, page.text
end

return News
