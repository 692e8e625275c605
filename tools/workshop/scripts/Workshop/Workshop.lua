-- The menu, and the way from one scene to the next. "Workshop/Scenes" lists the scenes.
local Panel, Scenes = require "Workshop/Panel", require "Workshop/Scenes"

-- A global, because the test reads the rows and waits for "shown".
Workshop = { scenes = Scenes, shown = nil }

local menu = {
    scene = "Menu",
    title = "Workshop",
    about = "The client's probes and test components, one scene for each group. Many of them report at error level when all is well.",
    actions = {},
}

local function load(scene)
    local isOpen = false
    VQ.Manager.VQ_ResourceManager.GetInstance():LoadScene(scene, function() isOpen = true end)
    while not isOpen do WaitFrames(1) end
    WaitFor(Stage.Scenes.SceneManager.LoadSceneAsync(scene))
end

local function show(row)
    local previous = Workshop.shown
    Workshop.shown = nil
    Panel.Clear()
    if previous and previous.leave then previous.leave() end
    StartRoutine(function()
        load(row.scene)
        Panel.Show(row, row ~= menu and function() show(menu) end)
        if row.enter then row.enter() end
        Workshop.shown = row
    end)
end

function Workshop.Start()
    for _, row in ipairs(Scenes) do
        table.insert(menu.actions, { row.title, function() show(row) end })
    end
    show(menu)
end

return Workshop
