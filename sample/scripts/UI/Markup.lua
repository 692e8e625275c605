-- Turns what is said into the markup of an AdvancedText: smileys become emoji, [News] or [Bag] a link that opens that window, and
-- [#12] a link to the item of that number.
local Texts = require "Logic/Texts"

local EMOJI_ASSET = 1 -- the id in ui/emoji/Emoji.asset.json
local WINDOW_LINK, ITEM_LINK, LINK_COLOR = 1, 2, "#8ff0b0"
local SMILEYS = { [":)"] = "smile", [":D"] = "laugh", [":("] = "sad", [";)"] = "wink", ["＜3"] = "heart" }
local EMOJI = { smile = true, laugh = true, sad = true, wink = true, heart = true, cat = true, star = true }
local WINDOWS = { News = "UI/News", Bag = "UI/Bag" }

local Markup = {}

local function emoji(name) return EMOJI[name] and ("{%d^%s}"):format(EMOJI_ASSET, name) end

local function link(window)
    return WINDOWS[window] and ("{-%d^<color=%s>[%s]</color>`%s}"):format(WINDOW_LINK, LINK_COLOR, Texts.Get(window), window)
end

local function itemOf(number) return require("Data/Items").Find(tonumber(number)) end

local function itemName(number)
    local item = itemOf(number)
    return item and Texts.Get("ItemName", Texts.Get(item.kind), Texts.Get(item.origin))
end

local function itemLink(number)
    if not itemOf(number) then return nil end
    local color = Color.Lerp(itemOf(number).rarity.color, Color.White, 0.25) * 255
    return ("{-%d^<color=#%02x%02x%02x>[%s]</color>`%s}"):format(ITEM_LINK, color.r, color.g, color.b, itemName(number), number)
end

-- Players must not write tags or markup of their own.
function Markup.Escape(text) return (text:gsub("[<{]", { ["<"] = "＜", ["{"] = "｛" })) end

-- Emoji are written as smileys or by name, such as :cat:.
function Markup.WithEmoji(text)
    local function smiley(found) return emoji(SMILEYS[found]) end
    return (Markup.Escape(text):gsub(":(%l+):", emoji):gsub("[:;][()D]", smiley):gsub("＜3", smiley))
end

function Markup.ForChat(text) return (Markup.WithEmoji(text):gsub("%[(%a+)%]", link):gsub("%[#(%d+)%]", itemLink)) end

-- A speech bubble cannot be tapped, so it only names the window or item.
function Markup.ForBubble(text)
    return (Markup.WithEmoji(text):gsub("%[(%a+)%]", function(window) return WINDOWS[window] and Texts.Get(window) end):gsub("%[#(%d+)%]", itemName))
end

VQ.UI.AdvancedText.HrefClickEventLua = function(id, target)
    if id == WINDOW_LINK then require(WINDOWS[target]):Open() else require("UI/Bag"):Present(itemOf(target)) end
end

return Markup
