-- Class tables, modules and errors of the script API. The chunk gets the error marker and the program's own functions, and returns
-- what the program calls.
--
-- A class keeps its functions and constants in "members", its variables in "getters" and "setters". What an object finds along the
-- chain of bases is remembered in "found", "reads" and "writes" of its own class, until something else is registered.
local FAILED, native = ...
local rawget, rawset, setmetatable, getmetatable, type, error, next = rawget, rawset, setmetatable, getmetatable, type, error, next
local api = {}

---------------------------------------------------------------- errors

local function raise(...)
    if (...) == FAILED then
        local _, message = ...
        error(message, 0)
    end
    return ...
end

-- Program functions must not raise errors themselves: they return the marker and a message, and this closure raises it.
local function wrap(f)
    return function(...) return raise(f(...)) end
end
api.wrap = wrap

-- The message handler of every protected call.
function api.trace(message)
    local ok, text = pcall(tostring, message)
    return { ok and text or "an error without text", (debug.traceback("", 2):gsub("^\n", "")) }
end

---------------------------------------------------------------- classes

local classes = {}      -- by the number of their type
local resolved = {}     -- classes that remember something

local function forget()
    for class in pairs(resolved) do
        for _, kept in ipairs { class.found, class.reads, class.writes, class.static } do
            for key in pairs(kept) do kept[key] = nil end
        end
        class.parent = nil
        resolved[class] = nil
    end
end

local function parentOf(class)
    local parent = class.parent
    if parent == nil then
        parent = class.base and classes[raise(native.parent(class.base))] or false
        class.parent = parent
        resolved[class] = true
    end
    return parent
end

-- The nearest class decides: its function or constant, else its getter and setter.
local function find(class, key)
    repeat
        local member, getter, setter = class.members[key], class.getters[key], class.setters[key]
        if member ~= nil or getter or setter then return member, getter, setter end
        class = parentOf(class)
    until not class
end

local function read(getter, object)
    local value, message = getter(object)
    if value == FAILED then error(message, 0) end
    return value
end

local function newClass(name)
    local found, reads, writes, static = {}, {}, {}, {}
    local class = { name = name, members = {}, getters = {}, setters = {}, found = found, reads = reads, writes = writes, static = static }

    local function index(object, key)
        local member = found[key]
        if member ~= nil then return member end
        local getter = reads[key]
        if getter then
            local value, message = getter(object)
            if value == FAILED then error(message, 0) end
            return value
        end
        if class.item and type(key) == "number" then return class.item(object, key) end
        member, getter = find(class, key)
        if member ~= nil then
            resolved[class] = true
            found[key] = member
            return member
        elseif getter then
            resolved[class] = true
            reads[key] = getter
            return read(getter, object)
        end
    end

    local function newindex(object, key, value)
        local setter = writes[key]
        if not setter then
            if class.setItem and type(key) == "number" then return class.setItem(object, key, value) end
            local member, getter
            member, getter, setter = find(class, key)
            if not setter then
                if member == nil and not getter then error(name .. " has no variable '" .. tostring(key) .. "'", 2) end
                error("'" .. tostring(key) .. "' of " .. name .. " is read-only", 2)
            end
            resolved[class] = true
            writes[key] = setter
        end
        local failed, message = setter(object, value)
        if failed == FAILED then error(message, 0) end
    end

    -- Scripts see the table: nested modules lie in it, the rest is found through "static".
    setmetatable(static, { __index = function(_, key)
        local getter = reads[key]
        if getter then return read(getter, nil) end
        local member
        member, getter = find(class, key)
        if member ~= nil then
            resolved[class] = true
            rawset(static, key, member)
            return member
        elseif getter then
            resolved[class] = true
            reads[key] = getter
            return read(getter, nil)
        end
    end })
    class.table = setmetatable({}, {
        __index = static,
        __newindex = function(_, key, value) newindex(nil, key, value) end,
        class = class,
    })
    class.meta = { __index = index, __newindex = newindex, __gc = native.collected, __metatable = false }
    return class
end

-- The type behind a class table, for parameters that take one.
function api.typeOf(value)
    local meta = getmetatable(value)
    local class = type(meta) == "table" and rawget(meta, "class")
    return class and class.type or nil
end
typeof = wrap(native.typeObject)

---------------------------------------------------------------- registration

-- What is registered goes into the innermost open place: a module has a table, a class more.
local open = { { table = _G } }

local function innermost() return open[#open] end
local function place(name, value) rawset(innermost().table, name, value) end

-- A table that stands already is used again, so that modules can be opened under a class's name.
function api.beginModule(name)
    local standing = name == nil and _G or rawget(innermost().table, name)
    if type(standing) ~= "table" then
        standing = {}
        place(name, standing)
    end
    open[#open + 1] = { table = standing }
end

function api.close() open[#open] = nil end

-- Returns the table that the class's objects share. A library has no type. A type that is registered again gets more members.
function api.beginClass(name, fullName, number, base)
    if next(resolved) then forget() end
    local class = number and classes[number] or newClass(fullName)
    class.type, class.base = number, base
    local standing = rawget(innermost().table, name)
    if type(standing) == "table" and standing ~= class.table then
        for key, value in next, standing do rawset(class.table, key, value) end
    end
    place(name, class.table)
    if number then classes[number] = class end
    open[#open + 1] = class
    return class.meta
end

function api.register(name, f)
    f = wrap(f)
    local class = innermost()
    if not class.members then return place(name, f) end
    if name:sub(1, 2) == "__" then class.meta[name] = f end
    class.members[name] = f
end

function api.variable(name, getter, setter)
    local class = innermost()
    class.getters[name], class.setters[name] = getter, setter
end

function api.constant(name, value) innermost().members[name] = value end

-- "object.this[key]" reads what "object:get_Item(key)" does.
function api.indexer(get)
    local class = innermost()
    get = wrap(get)
    class.members.get_Item = get
    class.getters.this = function(object)
        return setmetatable({}, {
            __index = function(_, key) return get(object, key) end,
            __newindex = function() error("'this' of " .. class.name .. " is read-only", 2) end,
        })
    end
end

-- Numeric and unknown keys of lists and the like.
function api.items(get, set)
    local class = innermost()
    class.item, class.setItem = wrap(get), set and wrap(set)
end

function api.enumeration(name, fullName, number)
    local values = {}
    local value = wrap(native.enumValue)
    local enumeration = setmetatable({ IntToEnum = wrap(function(n) return native.toEnum(number, n) end) }, {
        __index = function(_, key)
            local known = values[key]
            if known == nil then
                known = value(number, key)
                values[key] = known
            end
            return known
        end,
        __newindex = function(_, key) error("'" .. tostring(key) .. "' of " .. fullName .. " is read-only", 2) end,
        class = { type = number },
    })
    place(name, enumeration)
end

-- A class that registers itself when a script requires it or first reads it from its module, or when the program first hands over
-- one of its objects.
local openers = {}

function api.lazy(path, number)
    local outer, name = _G, nil
    for part in path:gmatch("[^.]+") do
        if name then
            local inner = rawget(outer, name)
            if not inner then
                inner = {}
                rawset(outer, name, inner)
            end
            outer = inner
        end
        name = part
    end
    local function opener()
        if rawget(outer, name) == nil then
            local kept = open
            open = { { table = outer } }
            local failed, message = native.openLazy(number)
            open = kept
            if failed == FAILED then error(message, 0) end
        end
        return rawget(outer, name)
    end
    openers[number] = opener
    package.preload[path] = opener

    local meta = getmetatable(outer)
    if not meta then
        local waiting = {}
        meta = { waiting = waiting, __index = function(_, key)
            local opener = waiting[key]
            return opener and opener()
        end }
        setmetatable(outer, meta)
    end
    meta.waiting[name] = opener
end

function api.openLazy(number) openers[number]() end

---------------------------------------------------------------- values that scripts and program hand to each other

local function vector(name, ...)
    local class = {}
    class.__index = class
    rawset(_G, name, class)
    return class
end

local Vector2, Vector3, Vector4, Quaternion, Color =
    vector "Vector2", vector "Vector3", vector "Vector4", vector "Quaternion", vector "Color"
api.vectors = { Vector2, Vector3, Vector4, Quaternion, Color }

function api.vector2(x, y) return setmetatable({ x = x, y = y }, Vector2) end
function api.vector3(x, y, z) return setmetatable({ x = x, y = y, z = z }, Vector3) end
function api.vector4(x, y, z, w) return setmetatable({ x = x, y = y, z = z, w = w }, Vector4) end
function api.quaternion(x, y, z, w) return setmetatable({ x = x, y = y, z = z, w = w }, Quaternion) end
function api.color(r, g, b, a) return setmetatable({ r = r, g = g, b = b, a = a }, Color) end

-- 64-bit integers are the interpreter's own, so arithmetic and comparison need no help; only their text loses its suffix.
local ffi, bit = require "ffi", require "bit"
local signed, unsigned = ffi.typeof "int64_t", ffi.typeof "uint64_t"

function api.long(high, low) return signed(high) * 0x100000000LL + low end
function api.ulong(high, low) return unsigned(high) * 0x100000000ULL + low end

function api.split(value)
    if ffi.istype(signed, value) then return 1, tonumber(bit.arshift(value, 32)), tonumber(bit.band(value, 0xffffffffLL)) end
    if ffi.istype(unsigned, value) then return 2, tonumber(bit.rshift(value, 32)), tonumber(bit.band(value, 0xffffffffULL)) end
    return 0, 0, 0
end

local natives = debug.getmetatable(0LL)
local plain = natives.__tostring
local function integerText(value)
    local text = plain(value)
    return (ffi.istype(signed, value) or ffi.istype(unsigned, value)) and text:match("^%-?%d+") or text
end
natives.__tostring = integerText
natives.__concat = function(a, b)
    return (type(a) == "cdata" and integerText(a) or a) .. (type(b) == "cdata" and integerText(b) or b)
end

---------------------------------------------------------------- fields and files

function api.get(t, key) return t[key] end
function api.spread(f, arguments, count)
    local function collect(...) return { [0] = select("#", ...), ... } end
    return collect(f(unpack(arguments, 1, count)))
end
function api.set(t, key, value) t[key] = value end

function api.find(path)
    local value = _G
    for part in path:gmatch("[^.]+") do
        if type(value) ~= "table" then return nil end
        value = value[part]
    end
    return value
end

-- Scripts come from the program's archives or folders, ahead of what is installed on the machine.
table.insert(package.loaders, 2, function(name)
    local chunk, message = raise(native.load((name:gsub("%.", "/"))))
    return chunk or message
end)

function api.openNative(name)
    local module = require(name)
    package.preload[name] = function() return module end
end

function api.preload(name, opener) package.preload[name] = opener end

function print(...)
    local parts = {}
    for i = 1, select("#", ...) do parts[i] = tostring((select(i, ...))) end
    raise(native.print(table.concat(parts, "\t")))
end

return api
