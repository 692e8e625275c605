-- Returns annotations for what a fresh state has, and for what the boot scripts add to it. The text of each boot script
-- is in the global "source of NAME".
local sources, lines = {}, {}

for name, text in pairs(_G) do
    local script = name:match "^source of (.+)"
    if script then
        sources[script] = {}
        for line in text:gmatch "(.-)\n" do table.insert(sources[script], line) end
        package.preload[script] = assert(loadstring(text, "=" .. script))
    end
end

local standard = {}
for name in pairs(_G) do standard[name] = true end
require "Runtime"

local function add(line) lines[#lines + 1] = line end

-- The keys of a table in order, without its metamethods.
local function names(place)
    local found = {}
    for name in next, place do
        if type(name) == "string" and not name:find "^__" then found[#found + 1] = name end
    end
    table.sort(found)
    return ipairs(found)
end

local function describeFunction(path, name, f)
    local info = debug.getinfo(f)
    local source, parameters = sources[info.short_src], { "..." }
    add ""
    if source then
        local first = info.linedefined
        while (source[first - 1] or ""):find "^%s*%-%- " do first = first - 1 end
        for line = first, info.linedefined - 1 do add("-" .. source[line]:match "%-%-.*") end
        parameters = {}
        for i = 1, info.nparams do parameters[i] = debug.getlocal(f, i) end
        if info.isvararg then parameters[#parameters + 1] = "..." end
    end
    add(("function %s%s(%s) end"):format(path and path .. "." or "", name, table.concat(parameters, ", ")))
end

-- Constants such as Vector3.Zero are made on demand, from a table that the index function closes over.
local function constantsOf(index)
    for i = 1, type(index) == "function" and 255 or 0 do
        local name, value = debug.getupvalue(index, i)
        if name == "constants" then return value end
    end
    return {}
end

local fields = { Vector2 = "xy", Vector3 = "xyz", Vector4 = "xyzw", Quaternion = "xyzw", Color = "rgba" }

local function describeTable(path, place)
    local meta = getmetatable(place) or {}
    local class = meta.class or { getters = {}, members = type(meta.__index) == "table" and meta.__index or place }
    local parent = meta.class and path ~= "System.Object" and " : System.Object" or ""
    if path:find "Array$" or path:find "List$" or path:find "Dictionary$" then parent = " : System.Collections.IEnumerable" end
    add("\n---@class " .. path .. parent)
    for field in (fields[path] or ""):gmatch "." do add("---@field " .. field .. " number") end
    for _, name in names(constantsOf(meta.__index)) do add(("---@field %s %s (static, read-only)"):format(name, path)) end
    for _, name in names(class.getters) do add("---@field " .. name .. " any") end
    for _, operator in ipairs { "add", "sub", "mul", "div" } do
        if fields[path] and rawget(place, "__" .. operator) then add(("---@operator %s: %s"):format(operator, path)) end
    end
    add(path .. " = {}")
    for _, name in names(class.members) do
        if type(class.members[name]) == "function" then describeFunction(path, name, class.members[name]) end
    end
    for _, name in names(place) do
        local inner = rawget(place, name)
        if type(inner) == "table" and name:find "^%u" then describeTable(path .. "." .. name, inner) end
    end
end

for _, name in names(_G) do
    if not standard[name] or fields[name] or name == "System" or name == "Stage" then
        if type(_G[name]) == "function" then describeFunction(nil, name, _G[name]) else describeTable(name, _G[name]) end
    end
end
return table.concat(lines, "\n") .. "\n"
