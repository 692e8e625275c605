-- What all screens share. A screen is a table for one template in ui/:
--     local Shop = View.New("ShopView", { isWindow = true })
--     function Shop:Build() self:OnClick("Buy", function() ... end) end
-- It may also have "Translate", which runs after "Build" and when the language changes, "Update" for each frame, and "Forget" for its end.
local Texts = require "Logic/Texts"
local Manager = VQ.Manager.VQ_ViewManager

local View = {}
View.__index = View

local opened = {} -- the last is on top

-- "isWindow": it lies over the others, darkens them, and closes with a click beside it. "isModal": the same, but it stays.
-- Both blur the world, unless they are "isClear". "isPopup": it closes with a click beside it too, but the game goes on in full view.
-- "isAlone": all other screens are hidden while it is open.
function View.New(template, options)
    local view = setmetatable(options or {}, View)
    view.template = template

    -- The client calls these without the table.
    local function isOnTop() return view.isWindow or view.isModal end
    view.GetIForward = isOnTop
    function view.GetIsAddMask() return isOnTop() or view.isPopup end
    function view.GetViewPrefabName() return template end
    function view.ClickMaskCloseView() view:Close() end
    function view.OnButtonClick(object) view.actions[object.Name]() end
    function view.OnSwitchObjClick(object, _, isOn)
        if isOn then view.actions[object.Name]() end
    end
    return view
end

local function index(node, parts)
    parts[node.Name] = node
    for i = 0, node.ChildCount - 1 do index(node:GetChild(i), parts) end
    return parts
end

local blur, hasHidden

local function arrange()
    local covering = View.Covering()
    local isAlone = covering and covering.isAlone
    for _, view in ipairs((isAlone or hasHidden) and opened or {}) do -- otherwise a screen that fades out would block clicks again
        if isAlone and view ~= covering then view.host.Owner:HideByCanvasGroupLua() else view.host.Owner:ShowByCanvasGroupLua() end
    end
    hasHidden = isAlone
    local blurs = covering ~= nil and not isAlone and not covering.isClear
    blur = blur or blurs and Stage.Camera.Main.Owner:AddComponent(SimpleBlur)
    if blur then blur.Enabled = blurs end
end

function View:Open()
    if self.host then return end
    self.host = Manager.Open(self.template, self)
    self.parts, self.actions = index(self.host.Node, {}), {}
    table.insert(opened, self)
    Stage.UIEvents.EventSystem.Current.SendNavigationEvents = false -- the arrow keys are the hero's
    if self.isWindow then self:OnClick("Close", function() self:Close() end) end
    if self.isPopup then self:Get("Mask", "Image").Color = Color.Clear end
    self:Build()
    arrange()
    if not self.Translate then return end
    self:Translate()
    i18n.AddListener(self, function() self:Translate() end)
end

function View:Close()
    if not self.host then return end
    for i = #opened, 1, -1 do
        if opened[i] == self then table.remove(opened, i) end
    end
    i18n.RemoveListener(self)
    if self.Forget then self:Forget() end
    self.host.Owner:SetActive(false) -- it is destroyed only when the frame ends, and would still call this screen's functions
    Manager.Close(self.host)
    self.host, self.parts = nil, nil
    arrange()
end

function View:Toggle()
    if self.host then self:Close() else self:Open() end
end

function View.CloseAll()
    while #opened > 0 do opened[#opened]:Close() end
end

-- The topmost screen that covers the game, if there is one.
function View.Covering()
    for i = #opened, 1, -1 do
        if opened[i].isWindow or opened[i].isModal or opened[i].isAlone then return opened[i] end
    end
end

-- Closes the topmost screen that the player may close.
function View.Back()
    for i = #opened, 1, -1 do
        local view = opened[i]
        if view.isModal then return end
        if view.isWindow or view.isPopup or view.isAlone then return view:Close() end
    end
end

-- A component of the template's object of that name, or of what lies at a path below it: "Bag/Label".
function View:Get(path, class)
    local name, below = path:match "([^/]+)/?(.*)"
    local node = self.parts[name]
    return (below == "" and node or node:Find(below)):GetComponent(class)
end

function View:Label(path) return self:Get(path, "VQ_UIText") end
function View:Show(path, text, ...) Texts.Show(self:Label(path), text, ...) end

function View:OnClick(name, action)
    self.actions[name] = action
    self.host:RegisterButtonClickEvent(self:Get(name, "VQ_UIButton"))
end

-- One of several switches of which one is on.
function View:OnChoice(name, isChosen, action)
    local switch = self:Get(name, "VQ_SwitchObj")
    if isChosen then switch.IsOn = true end
    self.actions[name] = action
    self.host:ResisterSwitchObj(switch)
end

-- A phone sends Escape for its back button.
UpdateBeat:Add(function()
    if Stage.Input.GetButtonDown "Cancel" then View.Back() end
end)

-- A phone's screen keeps its size; a window does not.
local width, height = Stage.Screen.Width, Stage.Screen.Height
UpdateBeat:Add(function()
    if Stage.Screen.Width == width and Stage.Screen.Height == height then return end
    width, height = Stage.Screen.Width, Stage.Screen.Height
    QualityX.QualitySettingX.Instance:ApplyResolutionQuality()
end)

return View
