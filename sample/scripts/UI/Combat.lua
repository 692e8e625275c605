-- The screen for fighting: the buttons of the moves with their keys and cooldowns, health, and the boss's name.
local Moves = require "Data/Moves"
local Fight, Feedback = require "Fight/Fight", require "Fight/Feedback"
local View, Hud, Gauges, Chat = require "UI/View", require "UI/Hud", require "UI/Gauges", require "UI/Chat"
local Input, KeyCode, EventKind, Time = Stage.Input, Stage.KeyCode, Stage.UIEvents.EventKind, Stage.Time

-- By the move, which is also the name of the button's object. A button that "repeats" may be held down. "pad" is the game pad's button,
-- and "sign" stands for it on the screen: its place among the four, or the right shoulder.
local BUTTONS = {
    Slash1 = { key = KeyCode.J, pad = KeyCode.PadWest, sign = "◀", repeats = true },
    Firebolts = { key = KeyCode.K, pad = KeyCode.PadNorth, sign = "▲" },
    Lightning = { key = KeyCode.L, pad = KeyCode.PadRightShoulder, sign = "R" },
    Dash = { key = KeyCode.Space, pad = KeyCode.PadSouth, sign = "▼" },
}
local SPRITE = 1 -- kinds of assets have numbers
local REPEAT_SECONDS, PRESSED_SCALE, GLOW_SECONDS, BANNER_SECONDS = 0.25, 0.9, 0.35, 3.5

local Combat = View.New("CombatView")

function Combat:Build()
    self.gauges = Gauges.New(Hud.parts.Gauges) -- below the card and the buttons of both screens
    self.showHealth, self.showBossHealth = Gauges.Bar(self.parts.Health), Gauges.Bar(self.parts.BossHealth)
    self.points, self.boss, self.banner = self:Label("Points"), self:Get("Boss", "CanvasGroup"), self:Get("Banner", "CanvasGroup")
    self.bannerEnds, self.buttons = 0, {}
    self:Show("BossName", "Warden")
    self.hasBow = false
    for name, about in pairs(BUTTONS) do
        local button = {
            about = about, caption = self:Label(name .. "/Key/Label"), node = self.parts[name], glowEnds = 0, heldSince = math.huge,
            shade = self:Get(name .. "/Shade", "Image"), glow = self:Get(name .. "/Glow", "Image"), seconds = self:Label(name .. "/Seconds"),
        }
        button.keySign = button.caption.text
        self.buttons[name] = button
        -- A move begins as the finger comes down; a button's click would wait for it to go up.
        self:Get(name, "VQ_EventTrigger"):Attach {
            triggersMap = { [EventKind.PointerDown] = true, [EventKind.PointerUp] = true },
            OnEvent = function(_, kind)
                button.isTouched = kind == EventKind.PointerDown
                if button.isTouched then self:Press(name) end
            end,
        }
    end
    self:ShowKeys(#Input.PadNames > 0)
    Feedback.listeners[self] = function(words, at, style)
        if style ~= "Banner" then return self.gauges:Say(words, at, style) end
        self:Show("Banner/Words", words)
        self.bannerEnds = Time.Unscaled + BANNER_SECONDS
    end
    self:LateUpdate() -- or its first picture would show a sword to an archer, and no health
end

function Combat:Forget() Feedback.listeners[self] = nil end

function Combat:ShowKeys(arePads)
    for _, button in pairs(self.buttons) do button.caption.text = arePads and button.about.sign or button.keySign end
end

function Combat:Press(name)
    self.buttons[name].heldSince = Time.Unscaled
    if Fight.player then Fight.player:Press(name) end
end

function Combat:Update()
    if not self.host then return end
    local hasKeys, hasPad = not Chat:IsTyping() and not View.Covering(), not Input.PadAsMouse
    for name, button in pairs(self.buttons) do
        local key, pad = button.about.key, button.about.pad
        local isKeyDown, isPadDown = hasKeys and Input.GetKeyDown(key), hasPad and Input.GetKeyDown(pad)
        local isHeld = button.isTouched or hasKeys and Input.GetKey(key) or hasPad and Input.GetKey(pad)
        local isRepeated = isHeld and button.about.repeats and Time.Unscaled > button.heldSince + REPEAT_SECONDS
        if isKeyDown or isPadDown then self:ShowKeys(isPadDown) end -- which the player uses
        if isKeyDown or isPadDown or isRepeated then self:Press(name) end
        button.node.LocalScale = Vector3.One * (isHeld and PRESSED_SCALE or 1)
    end
end

local function showCooldown(button, wait, cooldown)
    if wait > 0 then button.glowEnds = Time.Now + GLOW_SECONDS end
    button.shade.FillAmount = wait / cooldown
    button.seconds.text = wait > 0 and cooldown > 2 and tostring(math.ceil(wait)) or ""
    button.glow.Color = Color(1, 1, 1, wait > 0 and 0 or math.max(button.glowEnds - Time.Now, 0) / GLOW_SECONDS)
end

function Combat:ShowAttack(hasBow)
    if hasBow == self.hasBow then return end
    self.hasBow = hasBow
    self:Get("Slash1", "Image").Sprite = VQ.Manager.VQ_ResourceManager.LoadAsset(hasBow and "move-shot" or "move-slash", SPRITE)
end

local function fade(group, isShown)
    group.Alpha = math.min(math.max(group.Alpha + (isShown and 3 or -2) * Time.UnscaledDelta, 0), 1)
    group.Owner:SetActive(group.Alpha > 0)
end

function Combat:LateUpdate()
    local player, boss = Fight.player, Fight.boss
    if not self.host or not player then return end
    self.gauges:Follow()
    self.showHealth(player.health / player.kind.health)
    self.points.text = math.ceil(player.health) .. " / " .. player.kind.health
    for name, button in pairs(self.buttons) do showCooldown(button, player:Wait(name), Moves[name].cooldown or 1) end
    self:ShowAttack(player.body.held == "bow")
    if boss then self.showBossHealth(boss.health / boss.kind.health) end
    fade(self.boss, boss and boss.foe and boss:IsAlive())
    fade(self.banner, Time.Unscaled < self.bannerEnds)
end

return Combat
