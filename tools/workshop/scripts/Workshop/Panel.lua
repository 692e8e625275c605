-- The panel at the right edge: what the scene is about, a button for each of its actions, and the end of the log.
local ABOVE_BUTTONS, BUTTON_PITCH, ROOM_FOR_BUTTONS = 160, 38, 480
local MOST_LINES, LONGEST_LINE = 30, 400

local Panel = {}

local root, goBack
local buttons, lines = {}, {}

local function part(name) return root.Node:Find("Panel/" .. name) end
local function setText(node, text) node:GetComponent(Stage.UI.Text).TextValue = text end

local function hear(text)
    if text:find "^GetBundlePath" then return end -- the client logs this for every archive
    -- A long message is cut at a line feed, never inside a character.
    if #text > LONGEST_LINE then text = text:sub(1, LONGEST_LINE):match "(.*)\n" or text:match "^[^\n]*" end
    table.insert(lines, (text:gsub("\t", "  "):gsub("%s+$", "")))
    if #lines > MOST_LINES then table.remove(lines, 1) end
end

local function create()
    root = VQ.AB.VQ_SceneObject_AB.CreateInstantiateLua("WorkshopPanel")
    Stage.StageObject.KeepAcrossScenes(root)
    part("Back"):GetComponent(Stage.UI.Button).OnClick:AddListener(function() goBack() end)
    Stage.Application.LogReceived = Stage.Application.LogReceived + hear
    LateUpdateBeat:Add(function() setText(part("Log/Lines"), table.concat(lines, "\n")) end)
end

function Panel.Clear()
    for _, button in ipairs(buttons) do VQ.AB.VQ_SceneObject_AB.DestroyLua(button) end
    buttons, lines = {}, {}
    if root then part("Back").Owner:SetActive(false) end
end

-- Without "back" there is no button that leads to the menu.
function Panel.Show(row, back)
    if not root then create() end
    goBack = back
    part("Back").Owner:SetActive(back and true or false)
    setText(part("Title"), row.title)
    setText(part("About"), row.about)
    local actions = row.actions or {}
    local pitch = math.min(BUTTON_PITCH, math.floor(ROOM_FOR_BUTTONS / math.max(#actions, 1)))
    for i, action in ipairs(actions) do
        local button = VQ.AB.VQ_SceneObject_AB.CreateInstantiateLua("WorkshopButton", part("Actions"))
        button.Name = action[1]
        button.Node.AnchoredPosition = Vector2(0, -pitch * (i - 1))
        button.Node.SizeDelta = Vector2(0, pitch - 6)
        setText(button.Node:Find("Label"), action[1])
        button:GetComponent(Stage.UI.Button).OnClick:AddListener(action[2])
        buttons[i] = button
    end
    part("Log").OffsetMax = Vector2(-16, -ABOVE_BUTTONS - pitch * #buttons - 6)
end

return Panel
