-- Texts in the player's language. The client knows a text by its number and asks "i18n" for the words, so that it can renew every
-- label when the language changes; the game's scripts use the names in Data/Words.lua.
local words = require "Data/Words"
local Settings = Stage.StoredSettings

local COLUMNS = { EN = 2, SC = 3, PT = 4 }
local CODES = { English = "EN", ChineseSimplified = "SC", Portuguese = "PT" } -- by the files in files/LanguageJson

local Texts = {}

local numbers = {}
for number, row in ipairs(words) do numbers[row[1]] = number end

-- The player's choice or, until there is one, what the client has started in: the phone's language, or English if the game lacks that.
-- Earlier versions stored the choice as "CustomLanguage". The client puts its first language there, so English may be a mere fallback.
function Texts.Language()
    local code, first = Settings.GetString("Language"), Settings.GetString("CustomLanguage")
    if code == "" and first ~= "EN" then code = first end
    return COLUMNS[code] and code or CODES[Settings.GetString(AppFrame.AppConst.GetI18nLocalSaveLanguageKey())] or "EN"
end

function Texts.SetLanguage(code)
    if code == Texts.Language() then return end
    Settings.SetString("Language", code)
    VQEngine.Engine.Event.System.VQ_EventMessage.NewEventMessage():SetDataAutoFire("Text_i18n", "{}", "")
    i18n.Brocast()
end

-- Further arguments stand for {0}, {1} and so on.
function Texts.Get(name, ...) return i18n.Format(i18n.GetLanguageLocalization("Words", numbers[name]), ...) end

-- The label follows the language from now on.
function Texts.Show(label, name, ...) label:FormatLua("Words", numbers[name], ...) end

-- 10000 as "10,000", or as the language has it.
function Texts.Number(number)
    return (tostring(number):reverse():gsub("%d%d%d", "%0_"):gsub("_$", ""):reverse():gsub("_", Texts.Get("Thousands")))
end

i18n = {}

local listeners = {}

function i18n.GetLanguageLocalization(_, number) return words[number][COLUMNS[Texts.Language()]] end

function i18n.Format(text, ...)
    local values = { ... }
    return (text:gsub("{(%d)}", function(place) return tostring(values[place + 1]) end))
end

function i18n.AddListener(key, onChange) listeners[key] = onChange end
function i18n.RemoveListener(key) listeners[key] = nil end

function i18n.Brocast()
    for _, onChange in pairs(listeners) do onChange() end
end

return Texts
