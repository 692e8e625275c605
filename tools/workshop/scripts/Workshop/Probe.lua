-- Reaches the test components. They are not in the script API, so everything goes by name.
local Probe = {}

-- Finds an inactive object too, if the path names its parent: "Probes/Http".
function Probe.Find(path)
    local root, below = path:match "([^/]+)/?(.*)"
    local object = Stage.SceneObject.Find(root)
    return below == "" and object or object.Node:Find(below).Owner
end

-- Returns an action that calls a method of the object's components.
function Probe.Message(path, method, argument)
    return function() Probe.Find(path):SendMessage(method, argument) end
end

-- Returns an action that starts one of a component's routines.
function Probe.Routine(path, class, method)
    return function() Probe.Find(path):GetComponent(class):StartRoutine(method) end
end

-- Sets properties of an inactive object's components, and then activates it.
function Probe.Activate(path, properties)
    local object = Probe.Find(path)
    for name, value in pairs(properties) do object:SendMessage("set_" .. name, value) end
    object:SetActive(true)
end

-- The content server of this run, which also has the files of "served". It is read now, because one of the probes
-- replaces the configuration.
Probe.server = VQ.IO.VQ_Config.GetInstance():GetValue("Local@RemotConfigServer"):match "^http://[^/]+"

return Probe
