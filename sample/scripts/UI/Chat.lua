-- What is said in town: lines of different heights in a list, and a field to write in.
local World, View, Markup = require "World/World", require "UI/View", require "UI/Markup"
local Input, KeyCode = Stage.Input, Stage.KeyCode

local MOST_LINES = 200
local AT_THE_END = 1
local FADE_RATE, SLIDE_RATE = 8, 12
local RAISED, LOWERED, RAISED_SECONDS = 16, -84, 6 -- the panel's height over the edge of the screen; seconds after the last word
local OWN_COLOR, OTHER_COLOR = "#ffd596", "#9fd0ff"

local Chat = View.New("ChatView")
local early = {} -- lines from before the screen opens, which it shows then

local function wording(line)
    local color = line.isOwn and OWN_COLOR or OTHER_COLOR
    return ("<color=%s>%s</color>  %s"):format(color, Markup.Escape(line.name), Markup.ForChat(World.Words(line)))
end

function Chat:Build()
    self.lines, self.group = {}, self:Get("Chat", "CanvasGroup")
    self.list, self.scroll = self:Get("Lines", "VQ_InfiniteScrollHelper"), self:Get("Lines", "ScrollView")
    self.input = self:Get("Input", "VQ_InputField")
    self.host:ResisterOnVQInfiniteScrollHelper(self.list)
    self.list.Scroll:InitData(0)
    self:Show("Input/Area/Hint", "ChatHint")
    self.raisedUntil = 0
    self:OnClick("Send", function() self:Send() end)
    self:OnClick("Chat", function() self.input:ActivateInputField() end)
    self.input.OnEndEdit:AddListener(function() self.endedInFrame = Stage.Time.FrameCount end)
    for _, line in ipairs(early) do self:Add(line) end
    early = {}
end

-- Lines have other heights in another language.
function Chat:Translate()
    self.list.Scroll:RefreshViews()
    self.scroll.VerticalNormalizedPosition = 0
end

-- Only the last line shows until one writes, or the panel would cover the hero's feet.
function Chat:Slide()
    if self:IsTyping() then self.raisedUntil = Stage.Time.Unscaled + RAISED_SECONDS end
    local panel, goal = self.parts.Chat, Stage.Time.Unscaled < self.raisedUntil and RAISED or LOWERED
    local at = panel.AnchoredPosition
    panel.AnchoredPosition = Vector2(at.x, at.y + (goal - at.y) * math.min(SLIDE_RATE * Stage.Time.UnscaledDelta, 1))
end

-- In a fight the chat fades, so that it hides nothing.
function Chat:LateUpdate()
    if not self.host then return end
    self:Slide()
    local isFaded = World.hero and World.hero.isInDanger and not self:IsTyping()
    self.group.Alpha = self.group.Alpha + ((isFaded and 0 or 1) - self.group.Alpha) * math.min(FADE_RATE * Stage.Time.UnscaledDelta, 1)
    self.group.BlocksRaycasts = not isFaded
end

-- Enter begins a line, and ends it.
function Chat:Update()
    if not self.host or View.Covering() or not Input.GetKeyDown(KeyCode.Return) then return end
    if self.endedInFrame == Stage.Time.FrameCount then self:Send() else self.input:ActivateInputField() end
end

function Chat:IsTyping() return self.host and self.input.IsFocused end

function Chat:Send()
    local text = self.input.TextValue:match "^%s*(.*%S)"
    self.input.TextValue = ""
    if text then Network.Send("Say", { text = text }) end
end

function Chat:IsAtTheEnd()
    return self.scroll.VerticalNormalizedPosition < 0.01 or self.scroll.Content.Rect.Height <= self.scroll.Viewport.Rect.Height
end

-- A player who has scrolled back stays there until they send a line themselves.
function Chat:Add(line)
    line.isOwn = line.id == World.hero.id -- which is another one after each new connection
    local follows = line.isOwn or self:IsAtTheEnd()
    table.insert(self.lines, line)
    self.list:AddItem(AT_THE_END, line, 0)
    if #self.lines > MOST_LINES then
        table.remove(self.lines, 1)
        self.list:RemoveItem(0)
    end
    if follows then self.scroll.VerticalNormalizedPosition = 0 end
end

-- The list asks these two; it counts from 0.

function Chat.OnVQInfiniteScrollHelper_OnHeight(_, index)
    local ruler = Chat:Get("Ruler", "AdvancedText")
    ruler.text = wording(Chat.lines[index + 1])
    return math.ceil(ruler.PreferredHeight)
end

function Chat.OnVQInfiniteScrollHelper_OnFill(_, index, object)
    object:GetComponent("AdvancedText").text = wording(Chat.lines[index + 1])
end

World.listeners[Chat] = function(line)
    if Chat.host then Chat:Add(line) else table.insert(early, line) end
end

return Chat
