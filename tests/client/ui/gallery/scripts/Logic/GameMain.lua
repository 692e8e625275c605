-- Two screens written as a game writes them: the table keeps its view and its controls, and their callbacks keep the table.
local Views = VQ.Manager.VQ_ViewManager

GameMain = { StartUp = function() print('> StartUp') end, OnApplicationFocus = function() end, OnApplicationPause = function() end }
GameSDK = { OnScreenChangedWithNative = function() return false end }
i18n = {
    GetLanguageLocalization = function(_, id) return ({ 'Off', 'On' })[id] end,
    RemoveListener = function() end,
}

local function tell(...) print('> ' .. table.concat({ ... }, ' ')) end

local function Fill(screen, items)
    local view = screen.view
    local function find(path, class) return view.Node:Find('SafeArea/' .. path):GetComponent(class) end
    local function button(name, class) return find('Panel/Buttons/' .. name, class or 'VQ_UIButton') end
    local function value(name, class) return find('Panel/Values/' .. name, class) end

    view:RegisterButtonClickEvent(button('Plain'))
    view:RegisterButtonClickEvent(button('Held'))
    view:RegisterButtonClickEvent(button('Invalid'))
    view:ResisterRepeatButton(button('Repeat', 'VQ_RepeatButton'))
    button('Invalid'):SetValid(false)
    button('On', 'VQ_SwitchButton').IsOn = true
    view:ResisterSwitchButton(button('Off', 'VQ_SwitchButton'))
    button('Name', 'VQ_InputField').TextValue = 'Aldric'
    button('Realm', 'VQ_Dropdown'):AddOptions({ 'North', 'South', 'Islands' })
    view:RegisterDropDownEvent(button('Realm', 'VQ_Dropdown'))

    value('Volume', 'VQ_UISlider'):SetValueWithText(0.6, '60 %')
    view:ResisterVQSlider(value('Volume', 'VQ_UISlider'))
    value('Loading', 'VQ_UIProgress').Value = 0.35
    value('Health', 'BloodImage'):SetBloodValue(0.65)
    value('Health', 'BloodImage'):SetShieldValue(0.2)
    local rating = value('Rating', 'VQ_UIStar')
    rating:Init()
    rating:SetVlu(7)
    rating:SetColor(2)
    value('Cut/Label', 'VQ_UIText').text = 'The sword of the seven sleeping kings'
    value('Running/Label', 'VQ_UIText').text = 'The gates of the city open at sunrise'
    value('Chart', 'PolygonImage'):SetPolygon({ 1, 0.6, 0.9, 0.7, 1 })

    screen.close = find('Close', 'VQ_UIButton')
    screen.close.OnClick:AddListener(function() Views.Close(screen.view) end)
    screen.skill = find('Skill', 'VQ_Joystick')
    screen.skill.Direction = function(_, axis) screen.aim = axis end

    screen.list = find('Panel/Items', 'VQ_UIListViewLoop')
    view:RegisterListView(screen.list)
    screen.list.onSelectionChanged = function() screen.changes = (screen.changes or 0) + 1 end
    for i = 1, items do screen.list:AddData({ name = 'Item ' .. i, number = i, screen = screen }, 20) end
end

function OpenGallery(items)
    local screen = {
        GetViewPrefabName = function() return 'Gallery' end,
        OnButtonClick = function(go) tell('click', go.Name) end,
        OnSwitchButtonClick = function(go, _, isOn) tell('switch', go.Name, tostring(isOn)) end,
        OnValueChange = function(go, float, int) tell('value', go.Name, ('%.1f'):format(float), int) end,
        OnListViewSelected = function(_, index, item) tell('selected', index, item.name) end,
        OnListViewInit = function(_, cell, item)
            cell.Node:Find('Label'):GetComponent('VQ_UIText').text = item.name
            cell.Node:Find('Health'):GetComponent('BloodImage'):SetBloodValue((item.number % 4 + 1) / 4)
            cell:SetValid(item.number % 5 ~= 0)
        end,
    }
    screen.view = Views.Open('Gallery', screen)
    Fill(screen, items)
    Gallery = screen
end

function OpenQuestion()
    local screen = {
        GetViewPrefabName = function() return 'Question' end,
        GetIForward = function() return true end,
        GetIsAddMask = function() return true end,
    }
    screen.ClickMaskCloseView = function() Views.Close(screen.view) end
    screen.view = Views.Open('Question', screen)
    Question = screen
end

function CloseBoth()
    Views.Close(Gallery.view)
    Views.Close(Question.view)
    Gallery, Question = nil, nil
end
