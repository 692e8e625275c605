-- Class tables, modules and errors of the script API. Like the other chunks of the prelude it receives the table of
-- functions that C# calls, which it fills, and the table of C# functions.
--
-- A class keeps its functions and constants in "members", its variables in "getters" and "setters". What an object finds along the
-- chain of bases is remembered in "found", "reads" and "writes" of its own class, until something else is registered.
local api, native = ...
local rawget, rawset, rawequal, setmetatable, getmetatable = rawget, rawset, rawequal, setmetatable, getmetatable
local type, error, next, pairs, tostring, pcall, traceback = type, error, next, pairs, tostring, pcall, debug.traceback
local FAILED = native.failed

---------------------------------------------------------------- errors

local function raise(...)
    if rawequal((...), FAILED) then
        local _, message = ...
        error(message, 0)
    end
    return ...
end

-- C# functions must not raise errors themselves: they return the marker and a message, and this closure raises it. If a
-- function is known to have no result or one, a second value can only be that message.
local function wrap(f, results)
    if results == 0 then
        return function(...)
            local _, message = f(...)
            if message then error(message, 0) end
        end
    elseif results == 1 then
        return function(...)
            local value, message = f(...)
            if message then error(message, 0) end
            return value
        end
    end
    return function(...) return raise(f(...)) end
end
api.wrap = wrap

-- The message handler of every protected call.
function api.trace(message)
    local ok, text = pcall(tostring, message)
    return { ok and type(text) == "string" and text or "an error without text", (traceback("", 2):gsub("^\n", "")) }
end

---------------------------------------------------------------- classes

local classes = {}      -- by the number of their type
local remembering = {}  -- classes that remember something
local nearestRegistered = wrap(native.nearestRegistered, 1)

local function clear(kept)
    for key in pairs(kept) do kept[key] = nil end
end

local function forget()
    for class in pairs(remembering) do
        clear(class.found)
        clear(class.reads)
        clear(class.writes)
        clear(class.static)
        class.parent = nil
        remembering[class] = nil
    end
end

local function parentOf(class)
    local parent = class.parent
    if parent == nil then
        parent = class.base and classes[nearestRegistered(class.base)] or false
        class.parent = parent
        remembering[class] = true
    end
    return parent
end

-- The nearest class decides: its function or constant, else its getter and setter.
local function find(class, key)
    local level = class
    repeat
        local member, getter = level.members[key], level.getters[key]
        if member ~= nil or getter then
            remembering[class] = true
            return member, getter, level.setters[key]
        end
        level = parentOf(level)
    until not level
end

local function readOnly(key, owner) error("'" .. tostring(key) .. "' of " .. owner .. " is read-only", 3) end

local function newClass(name)
    local found, reads, writes, static = {}, {}, {}, {}
    local class = { name = name, members = {}, getters = {}, setters = {}, found = found, reads = reads, writes = writes, static = static }

    local function index(object, key)
        local member = found[key]
        if member ~= nil then return member end
        local getter = reads[key]
        if not getter then
            if class.item and type(key) == "number" then return class.item(object, key) end
            member, getter = find(class, key)
            if member ~= nil then found[key] = member end
            if member ~= nil or not getter then return member end
            reads[key] = getter
        end
        local value, message = getter(object)
        if message then error(message, 0) end
        return value
    end

    local function newindex(object, key, value)
        local setter = writes[key]
        if not setter then
            if class.setItem and type(key) == "number" then return class.setItem(object, key, value) end
            local member, getter
            member, getter, setter = find(class, key)
            if member == nil and not getter then error(name .. " has no variable '" .. tostring(key) .. "'", 2) end
            if not setter then readOnly(key, name) end
            writes[key] = setter
        end
        local _, message = setter(object, value)
        if message then error(message, 0) end
    end

    -- This is the table that scripts see. It holds nested classes; functions and constants are found in "static"
    -- without a call.
    setmetatable(static, { __index = function(_, key)
        local value = index(nil, key)
        if found[key] ~= nil then rawset(static, key, value) end
        return value
    end })
    class.table = setmetatable({}, {
        __index = static,
        __newindex = function(_, key, value) return newindex(nil, key, value) end,
        class = class,
    })
    class.meta = { __index = index, __newindex = newindex, __gc = native.collected, __metatable = false }
    return class
end

typeof = wrap(native.typeObject, 1)

---------------------------------------------------------------- registration

-- The stack of open modules and classes. Members are registered in the innermost one.
local open = { { table = _G } }

local function innermost() return open[#open] end

local function addMember(class, name, value)
    if next(remembering) then forget() end
    if name:sub(1, 2) == "__" then class.meta[name] = value end
    class.members[name] = value
end

-- Puts a module, class or enumeration into the innermost one. Derived classes find what their base holds.
local function place(name, value)
    local holder = innermost()
    rawset(holder.table, name, value)
    if holder.members then addMember(holder, name, value) end
end

-- An existing table is reused. A class's name opens that class, so what is added there is inherited too.
function api.beginModule(name)
    local standing = name == nil and _G or rawget(innermost().table, name)
    if type(standing) ~= "table" then
        standing = {}
        place(name, standing)
    end
    local meta = getmetatable(standing)
    open[#open + 1] = meta and meta.class or { table = standing }
end

function api.close() open[#open] = nil end

-- Lua calls "__eq" only for two values that have the very same metamethod.
local text, equal = wrap(native.text, 1), wrap(native.equal, 1)

-- Returns the class's table and the metatable of its objects. A static library has no type. Registering a type again
-- adds members.
function api.beginClass(name, fullName, number, base, hasEquality)
    forget()
    local class = number and classes[number] or newClass(fullName)
    class.base = base
    local standing = rawget(innermost().table, name)
    if type(standing) == "table" and standing ~= class.table then
        for key, value in next, standing do rawset(class.table, key, value) end
    end
    place(name, class.table)
    if number then
        classes[number] = class
        addMember(class, "__tostring", text)
        if hasEquality then addMember(class, "__eq", equal) end
    end
    open[#open + 1] = class
    return class.table, class.meta
end

function api.register(name, f, results)
    local class = innermost()
    if class.members then addMember(class, name, wrap(f, results)) else place(name, wrap(f, results)) end
end

function api.variable(name, getter, setter)
    local class = innermost()
    class.getters[name], class.setters[name] = getter, setter
end

function api.constant(name, value) addMember(innermost(), name, value) end

-- "object.this[key]" reads what "object:get_Item(key)" does.
function api.indexer(get)
    local class = innermost()
    get = wrap(get, 1)
    addMember(class, "get_Item", get)
    class.getters.this = function(object)
        if object == nil then return FAILED, "attempt to index this on a nil value" end
        return setmetatable({}, {
            __index = function(_, key) return get(object, key) end,
            __newindex = function() readOnly("this", class.name) end,
        })
    end
end

-- Sets the accessors for numeric keys, as of lists.
function api.items(get, set)
    local class = innermost()
    class.item, class.setItem = wrap(get, 1), wrap(set, 0)
end

---------------------------------------------------------------- enumerations

local enumValue, toEnum = wrap(native.enumValue, 1), wrap(native.toEnum, 1)
local enumerations = {}     -- the program knows their tables by address, so they must stay

function api.enumeration(name, fullName, number)
    local values = { IntToEnum = function(...) return toEnum(number, ...) end }
    setmetatable(values, { __index = function(_, key)
        if type(key) ~= "string" then return nil end
        local value = enumValue(number, key)
        values[key] = value
        return value
    end })
    local enumeration = setmetatable({}, { __index = values, __newindex = function(_, key) readOnly(key, fullName) end })
    enumerations[enumeration] = true
    place(name, enumeration)
    return enumeration
end

---------------------------------------------------------------- classes that are registered on first need

local openers = {}      -- by the number of their type
local openLazy = wrap(native.openLazy, 0)

-- The lazy classes of a module, which are registered when they are first read from its table.
local function waitingIn(module)
    local meta = getmetatable(module)
    if not meta then
        meta = { waiting = {} }
        function meta.__index(_, key)
            local opener = meta.waiting[key]
            return opener and opener()
        end
        setmetatable(module, meta)
    end
    return meta.waiting
end

-- Adds a lazy class to the innermost open module, whose dotted name is given.
function api.lazy(path, name, number)
    local module = innermost()
    local function opener()
        if rawget(module.table, name) == nil then
            local kept = open
            open = { module }
            local ok, message = pcall(openLazy, number)
            open = kept
            if not ok then error(message, 0) end
        end
        return rawget(module.table, name)
    end
    openers[number] = opener
    package.preload[path .. "." .. name] = opener
    waitingIn(module.table)[name] = opener
end

function api.openLazy(number) openers[number]() end
