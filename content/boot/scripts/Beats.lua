-- The frame's events. Listeners are called in the order in which they came; what a listener adds or removes counts from the next beat.
-- One that fails does not stop the others.
local Event = {}
Event.__index = Event

-- With "self", the function gets that first.
function Event:Add(f, self_)
    local changed = {}
    for i, listener in ipairs(self.listeners) do changed[i] = listener end
    changed[#changed + 1] = { f = f, self = self_ }
    self.listeners = changed
end

function Event:Remove(f, self_)
    local changed, found = {}, false
    for _, listener in ipairs(self.listeners) do
        if found or listener.f ~= f or listener.self ~= self_ then changed[#changed + 1] = listener else found = true end
    end
    self.listeners = changed
end

function Event:Clear() self.listeners = {} end

local function trace(message) return tostring(message) .. "\n" .. debug.traceback("", 2) end

function Event:Fire(...)
    local errors
    for _, listener in ipairs(self.listeners) do
        local ok, message
        if listener.self ~= nil then ok, message = xpcall(listener.f, trace, listener.self, ...)
        else ok, message = xpcall(listener.f, trace, ...) end
        if not ok then errors = errors and errors .. "\n" .. message or message end
    end
    if errors then error(errors, 0) end
end

local function event() return setmetatable({ listeners = {} }, Event) end
UpdateBeat, LateUpdateBeat, FixedUpdateBeat = event(), event(), event()

-- The program calls these: each frame, late in each frame, and at each fixed step.
function Update(delta, unscaledDelta) UpdateBeat:Fire(delta, unscaledDelta) end
function LateUpdate() LateUpdateBeat:Fire() end
function FixedUpdate(fixedDelta) FixedUpdateBeat:Fire(fixedDelta) end
