-- The mirror: pages of choices beside a close-up of the hero, who turns with a drag. The rows are made from Data/Wardrobe.
local Wardrobe, Looks, World, Eye = require "Data/Wardrobe", require "World/Looks", require "World/World", require "World/Eye"
local View = require "UI/View"
local Objects = VQ.AB.VQ_SceneObject_AB

local ROW_HEIGHT, ROW_WIDTH, GAP = 108, 500, 10
local DEGREES_FOR_THE_WINDOW_WIDTH = 720
-- The height that the camera looks at, and the metres that it shows from top to bottom.
local PORTRAIT, FIGURE = { height = 1.5, shown = 0.85 }, { height = 0.95, shown = 2.3 }

local Mirror = View.New("MirrorView", { isWindow = true, isClear = true })

function Mirror.GetIsAddMask() return false end

local function change(feature, value) World.hero:Dress(Looks.With(World.hero.look, feature.name, value), true) end

function Mirror:Add(template, name, parent, position)
    local node = Objects.CreateInstantiateLua(template, parent, false).Node
    node.Name, node.AnchoredPosition = name, position
    self.parts[name] = node
    table.insert(self.made, node.Owner)
    return node
end

function Mirror:AddChoices(feature, row)
    local width = (ROW_WIDTH + GAP) / feature.count
    for i, option in ipairs(feature.options) do
        local name = feature.name .. i
        local node = self:Add("MirrorChoice", name, row, Vector2((i - 1) * width - ROW_WIDTH, 0))
        node.SizeDelta = Vector2(width - GAP, node.SizeDelta.y)
        node:GetComponent("VQ_SwitchObj").Group = row:GetComponent("VQ_ToggleGroup")
        if feature.colors then self:Get(name .. "/Swatch", "Image").Color = option else self:Show(name .. "/Label", name) end
        self:OnChoice(name, i == World.hero.look[feature.name], function() change(feature, i) end)
    end
end

function Mirror:AddSlider(feature, row)
    local slider = self:Add("MirrorSlider", feature.name .. "Slider", row, Vector2.Zero):GetComponent("Slider")
    slider.MaxValue = feature.count
    slider.Value = World.hero.look[feature.name]
    slider.OnValueChanged:AddListener(function(value) change(feature, value) end)
end

function Mirror:ShowPage(shown)
    for _, page in ipairs(Wardrobe.Pages) do self.parts[page .. "Page"].Owner:SetActive(page == shown) end
    Eye.CloseUp(shown == "Attire" and FIGURE or PORTRAIT)
end

function Mirror:Build()
    self.made = {}
    self:Show("Title", "Mirror")
    self:Show("Hint", "MirrorHint")
    local rows = {}
    for _, feature in ipairs(Wardrobe.Features) do
        local page = feature.page
        if page then
            rows[page] = (rows[page] or -1) + 1
            local row = self:Add("MirrorRow", feature.name .. "Row", self.parts[page .. "Page"], Vector2(0, -rows[page] * ROW_HEIGHT))
            self:Show(row.Name .. "/Label", feature.name)
            if feature.options then self:AddChoices(feature, row) else self:AddSlider(feature, row) end
        end
    end
    for i, page in ipairs(Wardrobe.Pages) do
        self:Show(page .. "/Label", page)
        self:OnChoice(page, i == 1, function() self:ShowPage(page) end)
    end
    self:ShowPage(Wardrobe.Pages[1])
    self:Get("Turntable", "VQ_EventTrigger"):Attach {
        triggersMap = { [Stage.UIEvents.EventKind.Drag] = true },
        OnEvent = function(_, _, pointer)
            World.hero.facing = World.hero.facing - pointer.Delta.x / Stage.Screen.Width * DEGREES_FOR_THE_WINDOW_WIDTH
        end,
    }
    World.StepToMirror()
    self:ShowOthers(false)
end

function Mirror:ShowOthers(isShown)
    for _, view in ipairs { require "UI/Hud", require "UI/Chat", require "UI/Combat" } do
        if view.host then view.host.Owner:SetActive(isShown) end
    end
end

function Mirror:Forget()
    for _, object in ipairs(self.made) do Objects.DestroyLua(object) end
    self:ShowOthers(true)
    Eye.CloseUp(nil)
    if World.hero then World.Wear(World.hero.look) end
end

return Mirror
