-- Turns what is said into the markup of an AdvancedText: smileys become emoji, and [News] or [Bag] a link that opens that window.
local Texts = require "Logic/Texts"

local EMOJI_ASSET = 1 -- the id in ui/emoji/Emoji.asset.json
local WINDOW_LINK, LINK_COLOR = 1, "#8ff0b0"
local SMILEYS = { [":)"] = "smile", [":D"] = "laugh", [":("] = "sad", [";)"] = "wink", ["＜3"] = "heart" }
local EMOJI = { smile = true, laugh = true, sad = true, wink = true, heart = true, cat = true, star = true }
local WINDOWS = { News = "UI/News", Bag = "UI/Bag" }

local Markup = {}

local function emoji(name) return EMOJI[name] and ("{%d^%s}"):format(EMOJI_ASSET, name) end

local function link(window)
    return WINDOWS[window] and ("{-%d^<color=%s>[%s]</color>`%s}"):format(WINDOW_LINK, LINK_COLOR, Texts.Get(window), window)
end

-- Players must not write tags or markup of their own.
function Markup.Escape(text) return (text:gsub("[<{]", { ["<"] = "＜", ["{"] = "｛" })) end

-- Emoji are written as smileys or by name, such as :cat:.
function Markup.WithEmoji(text)
    local function smiley(found) return emoji(SMILEYS[found]) end
    return (Markup.Escape(text):gsub(":(%l+):", emoji):gsub("[:;][()D]", smiley):gsub("＜3", smiley))
end

function Markup.ForChat(text) return (Markup.WithEmoji(text):gsub("%[(%a+)%]", link)) end

-- A speech bubble cannot be tapped, so it only names the window.
function Markup.ForBubble(text)
    return (Markup.WithEmoji(text):gsub("%[(%a+)%]", function(window) return WINDOWS[window] and Texts.Get(window) end))
end

VQ.UI.AdvancedText.HrefClickEventLua = function(id, window)
    if id == WINDOW_LINK then require(WINDOWS[window]):Open() end
end

return Markup
