-- Protocol Buffers for scripts:
--     pb.load(schema)           loads a compiled schema, a "FileDescriptorSet"
--     pb.encode(name, table)    returns the message's bytes
--     pb.decode(name, bytes)    returns its fields as a table
-- Enumeration values are their names, unknown ones their numbers. 64-bit integers are plain numbers as long as those are
-- exact; as a map's key, a larger one is the string of its digits. A decoded message has all its fields except absent
-- messages and members of a "oneof", which are nil.
local ffi, bit = require "ffi", require "bit"
local byte, char, sub, floor, concat = string.byte, string.char, string.sub, math.floor, table.concat
local u64, i64 = ffi.typeof "uint64_t", ffi.typeof "int64_t"
local DEEPEST, NO_FIELDS = 100, {}

local messages, enums = {}, {}

---------------------------------------------------------------- reading

local function truncated() error("pb: the data ends in the midst of a field", 0) end

-- Returns a Lua number if the value fits one exactly, and otherwise a uint64_t.
local function varint(data, at, limit)
    local value, scale = 0, 1
    for i = 0, 6 do
        local b = at + i < limit and byte(data, at + i) or truncated()
        value = value + b % 128 * scale
        if b < 128 then return value, at + i + 1 end
        scale = scale * 128
    end
    local wide = u64(value)
    for i = 7, 9 do
        local b = at + i < limit and byte(data, at + i) or truncated()
        wide = bit.bor(wide, bit.lshift(u64(b % 128), 7 * i))
        if b < 128 then return wide, at + i + 1 end
    end
    error("pb: a number of more than 64 bits", 0)
end

local function plain(value)
    local number = tonumber(value)
    return number > -2 ^ 53 and number < 2 ^ 53 and number or value
end
local function signed(value) return plain(ffi.cast(i64, u64(value))) end
local function signed32(value) return tonumber(ffi.cast("int32_t", u64(value))) end
local function unsigned32(value) return tonumber(ffi.cast("uint32_t", u64(value))) end
local function zigzag(value)
    value = u64(value)
    return plain(ffi.cast(i64, bit.bxor(bit.rshift(value, 1), -bit.band(value, 1))))
end
local function zigzag32(value) return zigzag(unsigned32(value)) end

-- Reads the raw value of a wire type: a varint, or a string of bytes.
local function raw(data, at, limit, wire)
    if wire == 0 then return varint(data, at, limit) end
    local size
    if wire == 1 then size = 8
    elseif wire == 5 then size = 4
    elseif wire == 2 then
        size, at = varint(data, at, limit)
        size = tonumber(size)
    else error("pb: wire type " .. wire .. " is unknown", 0) end
    if at + size > limit then truncated() end
    return sub(data, at, at + size - 1), at + size
end

local GROUP_START, GROUP_END = 3, 4

-- Skips the fields of a group, nested groups included, and returns the position behind its end.
local function skipGroup(data, at, limit, number)
    local open = { number }
    while #open > 0 do
        local key, _
        key, at = varint(data, at, limit)
        local wire, field = tonumber(key % 8), floor(tonumber(key) / 8)
        if wire == GROUP_START then open[#open + 1] = field
        elseif wire ~= GROUP_END then _, at = raw(data, at, limit, wire)
        elseif table.remove(open) ~= field then error("pb: a group ends that was not begun", 0) end
    end
    return at
end

-- Parses a 64-bit integer without losing digits. Returns nil for anything else, and for one that does not fit.
local function fromDigits(text)
    local sign, digits = text:match("^(-?)(%d+)$")
    local most = sign == "-" and "9223372036854775808" or "18446744073709551615"
    if not digits or #digits > #most or #digits == #most and digits > most then return nil end
    local value = u64(0)
    for i = 1, #digits do value = value * 10 + (byte(digits, i) - 48) end
    return plain(sign == "-" and ffi.cast(i64, -value) or value)
end

local function toDigits(value) return (tostring(value):gsub("U?LL$", "")) end

-- A schema writes the default of a bytes field with C escapes.
local escapes = { a = "\a", b = "\b", f = "\f", n = "\n", r = "\r", t = "\t", v = "\v" }
local function unescape(text)
    local parts, at = {}, 1
    while at <= #text do
        local octal, hex, letter = text:match("^\\([0-7][0-7]?[0-7]?)", at), text:match("^\\x(%x%x?)", at), text:match("^\\(.)", at)
        if octal then parts[#parts + 1], at = char(tonumber(octal, 8) % 256), at + 1 + #octal
        elseif hex then parts[#parts + 1], at = char(tonumber(hex, 16)), at + 2 + #hex
        elseif letter then parts[#parts + 1], at = escapes[letter] or letter, at + 2
        else parts[#parts + 1], at = sub(text, at, at), at + 1 end
    end
    return concat(parts)
end

---------------------------------------------------------------- writing

local function putVarint(value)
    if type(value) == "number" and value >= 0 and value < 2 ^ 53 then
        value = floor(value)
        if value < 128 then return char(value) end
        local parts = {}
        while value >= 128 do
            parts[#parts + 1] = char(value % 128 + 128)
            value = floor(value / 128)
        end
        return concat(parts) .. char(value)
    end
    value = type(value) == "number" and value < 0 and ffi.cast(u64, i64(value)) or ffi.cast(u64, value)
    local parts = {}
    while value >= 128 do
        parts[#parts + 1] = char(tonumber(bit.band(value, 127)) + 128)
        value = bit.rshift(value, 7)
    end
    return concat(parts) .. char(tonumber(value))
end

local function putZigzag(value)
    value = i64(value)
    return putVarint(ffi.cast(u64, bit.bxor(bit.lshift(value, 1), bit.arshift(value, 63))))
end

local function number(from, put) return { wire = 0, from = from, put = put or putVarint } end

local function fixed(type)
    local box = ffi.new(type .. "[1]")
    local size = ffi.sizeof(box)
    return {
        wire = size == 8 and 1 or 5,
        from = function(bytes)
            ffi.copy(box, bytes, size)
            return plain(box[0])
        end,
        put = function(value)
            box[0] = value
            return ffi.string(box, size)
        end,
    }
end

local function putText(value)
    value = tostring(value)
    return putVarint(#value) .. value
end
local text = { wire = 2, from = function(value) return value end, put = putText }

-- The scalar types, by their numbers in a schema.
local kinds = {
    [1] = fixed "double", [2] = fixed "float", [3] = number(signed), [4] = number(plain), [5] = number(signed32),
    [6] = fixed "uint64_t", [7] = fixed "uint32_t", [9] = text, [12] = text, [13] = number(unsigned32), [14] = number(signed32),
    [8] = number(function(value) return value ~= 0 end, function(value) return value and "\1" or "\0" end),
    [15] = fixed "int32_t", [16] = fixed "int64_t", [17] = number(zigzag32, putZigzag), [18] = number(zigzag, putZigzag),
}
local BOOL, STRING, GROUP, MESSAGE, BYTES, ENUM = 8, 9, 10, 11, 12, 14

-- The integer types: the least value, and the first one that is too large.
local int32, uint32, int64, uint64 = { -2 ^ 31, 2 ^ 31 }, { 0, 2 ^ 32 }, { -2 ^ 63, 2 ^ 63 }, { 0, 2 ^ 64 }
local ranges = {
    [3] = int64, [4] = uint64, [5] = int32, [6] = uint64, [7] = uint32, [13] = uint32, [14] = int32, [15] = int32,
    [16] = int64, [17] = int32, [18] = int64,
}

local function isInRange(range, value)
    -- A 64-bit integer near the top of its type would round up to the limit as a Lua number.
    if ffi.istype(u64, value) and range == uint64 then return true end
    if type(value) == "cdata" and range == int64 then return ffi.istype(i64, value) or ffi.cast(i64, value) >= 0 end
    value = tonumber(value)
    return value >= range[1] and value < range[2]
end

---------------------------------------------------------------- messages

-- Calls "field" with each field's number, wire type and raw value. Groups are skipped.
local function fields(data, field)
    local at, limit = 1, #data + 1
    while at < limit do
        local key, value
        key, at = varint(data, at, limit)
        key = tonumber(key)
        if key < 8 then error("pb: a field has the number 0", 0)
        elseif key % 8 == GROUP_START then at = skipGroup(data, at, limit, floor(key / 8))
        else
            value, at = raw(data, at, limit, key % 8)
            field(floor(key / 8), key % 8, value)
        end
    end
end

local function messageOf(name) return messages[name] or error("pb: no message '" .. tostring(name) .. "' was loaded", 0) end

local function default(field)
    local kind = field.kind
    if field.default then
        if kind == STRING or kind == ENUM then return field.default end
        if kind == BYTES then return unescape(field.default) end
        if kind == BOOL then return field.default == "true" end
        return ranges[kind] and fromDigits(field.default) or tonumber(field.default)
    end
    if kind == BOOL then return false end
    if kind == STRING or kind == BYTES then return "" end
    if kind == ENUM then return enums[field.type].first end
    return 0
end

local decode

-- "into" is the message that an earlier occurrence of the field gave; a later one is merged into it.
local function one(field, wire, value, depth, into)
    if wire ~= (field.kind == MESSAGE and 2 or kinds[field.kind].wire) then error("pb: '" .. field.name .. "' has another type", 0) end
    if field.kind == MESSAGE then return decode(messageOf(field.type), value, depth + 1, into) end
    value = kinds[field.kind].from(value)
    return field.kind == ENUM and enums[field.type].names[value] or value
end

local function withDefaults(message)
    local result = {}
    for _, field in ipairs(message.fields) do
        if field.isList then result[field.name] = {}
        elseif field.kind ~= MESSAGE and not field.oneof then result[field.name] = default(field) end
    end
    return result
end

function decode(message, data, depth, result)
    if depth > DEEPEST then error("pb: messages lie too deep in each other", 0) end
    result = result or withDefaults(message)
    fields(data, function(number, wire, value)
        local field = message.byNumber[number]
        if not field then return end
        if not field.isList then
            value = one(field, wire, value, depth, result[field.name])
            -- Of the members of a "oneof", the last one in the data wins.
            for _, member in ipairs(field.oneof or NO_FIELDS) do result[member.name] = nil end
            result[field.name] = value
        elseif field.isMap then
            local entry = one(field, wire, value, depth)
            -- Only a message has no default. An entry without one holds an empty message.
            if entry.value == nil then entry.value = withDefaults(messageOf(messageOf(field.type).byNumber[2].type)) end
            -- LuaJIT compares 64-bit table keys by identity, so nobody could look such a key up.
            result[field.name][type(entry.key) == "cdata" and toDigits(entry.key) or entry.key] = entry.value
        elseif wire == 2 and field.kind ~= MESSAGE and kinds[field.kind].wire ~= 2 then
            local list, itsWire, at, item = result[field.name], kinds[field.kind].wire, 1, nil
            while at <= #value do
                item, at = raw(value, at, #value + 1, itsWire)
                list[#list + 1] = one(field, itsWire, item, depth)
            end
        else
            local list = result[field.name]
            list[#list + 1] = one(field, wire, value, depth)
        end
    end)
    return result
end

local encode

local function fits(kind, value)
    local given = type(value)
    if kind == BOOL then return given == "boolean" end
    if kind == STRING or kind == BYTES then return given == "string" or given == "number" end
    return given == "number" or given == "cdata" and (ffi.istype(i64, value) or ffi.istype(u64, value))
end

local function put(parts, field, value, depth)
    if field.kind == MESSAGE then
        parts[#parts + 1] = putVarint(field.number * 8 + 2) .. putText(encode(messageOf(field.type), value, depth + 1))
        return
    end
    if field.kind == ENUM and type(value) == "string" then
        value = enums[field.type].numbers[value] or error("pb: '" .. field.name .. "' has no value '" .. value .. "'", 0)
    end
    if not fits(field.kind, value) then error("pb: '" .. field.name .. "' takes no " .. type(value), 0) end
    if ranges[field.kind] and not isInRange(ranges[field.kind], value) then
        error("pb: " .. toDigits(value) .. " is out of range for '" .. field.name .. "'", 0)
    end
    local kind = kinds[field.kind]
    parts[#parts + 1] = putVarint(field.number * 8 + kind.wire) .. kind.put(value)
end

local function mapKey(field, key)
    local range = ranges[messageOf(field.type).byNumber[1].kind]
    return (range == int64 or range == uint64) and type(key) == "string" and fromDigits(key) or key
end

local function checkOneof(field, values)
    for _, member in ipairs(field.oneof or NO_FIELDS) do
        if member ~= field and values[member.name] ~= nil then
            error("pb: '" .. field.name .. "' and '" .. member.name .. "' are members of one oneof", 0)
        end
    end
end

function encode(message, values, depth)
    if depth > DEEPEST then error("pb: messages lie too deep in each other", 0) end
    if type(values) ~= "table" then error("pb: '" .. message.name .. "' needs a table", 0) end
    local parts = {}
    for _, field in ipairs(message.fields) do
        local value = values[field.name]
        if value == nil then -- left out
        elseif field.isList and type(value) ~= "table" then error("pb: '" .. field.name .. "' needs a table", 0)
        elseif field.isMap then
            for key, item in pairs(value) do put(parts, field, { key = mapKey(field, key), value = item }, depth) end
        elseif field.isList then
            for _, item in ipairs(value) do put(parts, field, item, depth) end
        else
            checkOneof(field, values)
            put(parts, field, value, depth)
        end
    end
    return concat(parts)
end

---------------------------------------------------------------- schemas

local function readField(data)
    local field = {}
    fields(data, function(number, _, value)
        if number == 1 then field.name = value
        elseif number == 3 then field.number = value
        elseif number == 4 then field.isList = value == 3
        elseif number == 5 then field.kind = value
        elseif number == 6 then field.type = value:gsub("^%.", "")
        elseif number == 7 then field.default = value
        elseif number == 9 then field.oneofIndex = value end
    end)
    return field
end

local function readEnum(data, scope)
    local enum, name = { names = {}, numbers = {} }, nil
    fields(data, function(number, _, value)
        if number == 1 then name = value end
        if number ~= 2 then return end
        local label, at = nil, 0
        fields(value, function(part, _, content)
            if part == 1 then label = content elseif part == 2 then at = signed32(content) end
        end)
        enum.first = enum.first or label
        enum.names[at], enum.numbers[label] = enum.names[at] or label, at
    end)
    enums[scope .. name] = enum
end

local function readMessage(data, scope)
    local message, oneofs = { fields = {}, byNumber = {} }, {}
    fields(data, function(number, _, value) if number == 1 then message.name = scope .. value end end)
    fields(data, function(number, _, value)
        if number == 2 then
            local field = readField(value)
            if field.kind == GROUP then return end
            message.fields[#message.fields + 1], message.byNumber[field.number] = field, field
            -- An "optional" field of proto3 is the only member of a oneof of its own.
            if field.oneofIndex then
                field.oneof = oneofs[field.oneofIndex] or {}
                oneofs[field.oneofIndex], field.oneof[#field.oneof + 1] = field.oneof, field
            end
        elseif number == 3 then readMessage(value, message.name .. ".")
        elseif number == 4 then readEnum(value, message.name .. ".")
        elseif number == 7 then fields(value, function(option, _, on) if option == 7 then message.isEntry = on ~= 0 end end) end
    end)
    messages[message.name] = message
end

local function load(schema)
    fields(schema, function(_, _, file)
        local scope = ""
        fields(file, function(number, _, value) if number == 2 then scope = value .. "." end end)
        fields(file, function(number, _, value)
            if number == 4 then readMessage(value, scope) elseif number == 5 then readEnum(value, scope) end
        end)
    end)
    -- A map is a list of entries that the schema marks as such.
    for _, message in pairs(messages) do
        for _, field in ipairs(message.fields) do
            field.isMap = field.kind == MESSAGE and messages[field.type] ~= nil and messages[field.type].isEntry
        end
    end
    return true
end

return {
    load = load,
    encode = function(name, values) return encode(messageOf(name), values, 1) end,
    decode = function(name, data) return decode(messageOf(name), data, 1) end,
}
