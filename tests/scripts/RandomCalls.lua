-- Calls everything that is registered, with arguments that are random but follow the hints of the errors they cause, so that most calls
-- get past the wrappers and into the program. The program gives "seed", "ui" and "tell", which notes the call that is about to be made.
local random = math.random
math.randomseed(seed)

-- What ends the program, deletes or copies folders, or asks a name server.
local harmful = { "Quit", "RestartGame", "ExitGame", "OpenUrl", "DeleteDir", "SystemDeleteFolder", "SystemCopyDirectory", "UrlToIp", "CreatePing", "SendWorldConnect" }

local function isHarmful(name)
    for _, part in ipairs(harmful) do
        if name:find(part, 1, true) then return true end
    end
    return false
end

local function vector(class, x, y, z, w) return setmetatable({ x = x, y = y, z = z, w = w, r = x, g = y, b = z, a = w }, class) end

local values = {
    0, 1, 1, 2, 3, -1, 0.5, 2.5, 100, 1e9, 1e300, -1e300, 0/0, 1/0, 2^31, 5LL, -1ULL, true, true, false, false,
    "", "a", "a", "text", "{}", "%{0", ("x"):rep(3000), "\0\255", {}, { 1, 2 }, { "a", "b" }, { x = 1, y = 2, z = 3 }, { ui },
    print, function(...) return ... end, function() error "mine" end, coroutine.create(print), io.stdout, ui, ui.Owner,
    Stage.SceneNode, Stage.Camera, Stage.UI.Text, System.Collections.List.New(), System.Collections.List.New "int",
}
for _, class in ipairs { Vector2, Vector3, Vector4, Quaternion, Color } do
    for _, size in ipairs { 0, 1, -1e30, 0/0 } do values[#values + 1] = vector(class, size, size * 2, size * 3, size) end
end

---------------------------------------------------------------- what there is

local members, classes, byRecord, seen = {}, {}, {}, {}

local function collect(place, path)
    if seen[place] then return end
    seen[place] = true
    local meta = getmetatable(place) or {}
    if meta.class then
        classes[#classes + 1] = { path = path, table = place, own = {} }
        byRecord[meta.class] = classes[#classes]
        for _, kind in ipairs { "members", "getters", "setters" } do
            for name, f in pairs(meta.class[kind]) do
                if type(f) == "function" and not isHarmful(name) then
                    members[#members + 1] = { name = path .. "." .. name .. " of " .. kind, f = f, class = classes[#classes] }
                end
            end
        end
    elseif place.IntToEnum then
        classes[#classes + 1] = { path = path, table = { New = function() return place.IntToEnum(random(-1, 5)) end } }
    end
    for name, inner in next, place do
        if type(inner) == "table" then collect(inner, path .. "." .. name) end
    end
end

for name in pairs(package.preload) do
    if name:find "^Stage%." then require(name) end
end
for name, place in pairs(_G) do
    if type(place) == "table" and not package.loaded[name] then collect(place, name) end
end
table.sort(members, function(a, b) return a.name < b.name end)
table.sort(classes, function(a, b) return a.path < b.path end)
for _, member in ipairs(members) do table.insert(member.class.own, member) end

-- A member of the class or of one of its bases, which a class knows once it has looked for a name that it lacks.
local function memberOf(class)
    local record = class.table.lacking or getmetatable(class.table).class
    while byRecord[record.parent] and random() < 0.35 do record = record.parent end
    local own = byRecord[record].own
    return own[random(math.max(#own, 1))]
end

---------------------------------------------------------------- objects

local fixed, byType = #values + 1, {}

local function keep(value)
    if type(value) ~= "userdata" or not pcall(System.Object.GetType, value) then return end
    values[#values < fixed + 100 and #values + 1 or fixed + random(100)] = value
    local ok, name = pcall(function() return System.Object.GetType(value).FullName end)
    if ok then byType[name] = value end
end

-- One new object of each class that scripts can get one of.
local function renew(class)
    tell("a new " .. class.path)
    local ok, object = pcall(class.table.GetInstance)
    if not ok and class.table.GetComponent then
        ok, object = pcall(function()
            local owner = Stage.SceneObject.New("owner", Stage.RectNode)
            owner.Node:SetParent(random() < 0.7 and not ui:IsNil() and ui or nil, false)
            return owner:GetComponent(class.table) or owner:AddComponent(class.table)
        end)
    end
    if not ok then ok, object = pcall(class.table.New) end
    class.object = ok and object or byType[class.path]
    keep(class.object)
end

---------------------------------------------------------------- calls

-- Now and then the very object that is called, or what it hangs on.
local function any(object)
    if random() < 0.9 then return values[random(#values)] end
    local ok, relative = pcall(function() return ({ object, object.Node, object.Owner })[random(4)] end)
    return ok and relative or nil
end

-- The error's message, or nothing. Variables answer with a marker and the message instead of raising it.
local function outcome(member, ok, ...)
    if not ok then return tostring((...)) end
    if not member.name:find "members$" and select(2, ...) then return (select(2, ...)) end
    for i = 1, select("#", ...) do keep((select(i, ...))) end
end

local function try(member, arguments, count)
    local shown = {}
    for i = 1, count do shown[i] = type(arguments[i]) == "userdata" and "object" or tostring(arguments[i]):sub(1, 20) end
    tell(member.name .. " (" .. table.concat(shown, ", ") .. ")")
    if random() < 0.2 then return outcome(member, coroutine.resume(coroutine.create(member.f), unpack(arguments, 1, count))) end
    return outcome(member, pcall(member.f, unpack(arguments, 1, count)))
end

-- True when the call came to a good end.
local function call(member, class)
    local arguments, count, object = {}, member.count or random(0, 5), class.object
    for i = 1, 8 do arguments[i] = any(object) end
    if random() < 0.8 then arguments[1] = object or arguments[1] end
    for _ = 1, 30 do
        local message = try(member, arguments, count)
        if not message then
            member.count = random() < 0.8 and count or nil
            return true
        end
        -- Only the test's heap is bounded: the real program would have taken all that memory.
        if message:find "OutOfMemory" then error(member.name .. " asks for too much memory") end
        local position, wanted = message:match "^bad argument #(%d+) %((%S+) expected"
        if position then
            arguments[tonumber(position)] = random() < 0.5 and byType[wanted] or any(object)
        elseif message:find "^no overload" then
            count = random(0, 8)
        elseif message:find "^invalid arguments" then
            count = random(0, 5)
            for i = 2, count do arguments[i] = any(object) end
        else
            if message:find "on a nil value$" then renew(class) end
            return false
        end
    end
    return false
end

-- A callback that calls the program while that is in the midst of something.
local busy, isInside = nil, false
table.insert(values, 1, function()
    if isInside or not busy then return end
    isInside = true
    local member = memberOf(busy)
    if member then call(member, busy) end
    isInside = false
end)

for _, class in ipairs(classes) do renew(class) end

-- Makes this many calls, in runs of twenty on one object; gives how many of them came to a good end.
return function(count)
    local good = 0
    for i = 0, count - 1 do
        if i % 20 == 0 then busy = members[random(#members)].class end
        local member = memberOf(busy)
        if member and call(member, busy) then good = good + 1 end
    end
    return good
end
