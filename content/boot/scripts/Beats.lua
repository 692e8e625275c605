-- The frame's events. Listeners are called in the order in which they were added. One that is added during a beat is
-- first called in the next; one that is removed is not called again. An error in one does not stop the others.
local watch = LuaRuntime.Watch

local Event = {}
Event.__index = Event

-- If "self" is given, it is passed as the function's first argument.
function Event:Add(f, self_)
    if f == nil then error("Add was given nil in place of a function. Is its name misspelt?", 2) end
    local changed = {}
    for i, listener in ipairs(self.listeners) do changed[i] = listener end
    changed[#changed + 1] = { f = f, self = self_, place = watch.PlaceOf(f) }
    self.listeners = changed
end

-- Removes the first listener with this function and this "self".
function Event:Remove(f, self_)
    local changed, found = {}, false
    for _, listener in ipairs(self.listeners) do
        if not found and listener.f == f and listener.self == self_ then
            found, listener.f = true, nil
        else
            changed[#changed + 1] = listener
        end
    end
    self.listeners = changed
end

function Event:Clear()
    for _, listener in ipairs(self.listeners) do listener.f = nil end
    self.listeners = {}
end

local function trace(message) return tostring(message) .. "\n" .. debug.traceback("", 2) end

local function tell(listener, ...)
    if listener.f == nil then return true end
    watch.Enter(listener.place)
    if listener.self == nil then return xpcall(listener.f, trace, ...) end
    return xpcall(listener.f, trace, listener.self, ...)
end

function Event:Fire(...)
    local errors
    for _, listener in ipairs(self.listeners) do
        local ok, message = tell(listener, ...)
        if not ok then errors = errors and errors .. "\n" .. message or message end
    end
    if errors then error(errors, 0) end
end

local function event() return setmetatable({ listeners = {} }, Event) end

-- The program fires these: each frame with its scaled and unscaled seconds, late in each frame, and at each fixed step with its seconds.
UpdateBeat, LateUpdateBeat, FixedUpdateBeat = event(), event(), event()
