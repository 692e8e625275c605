-- The value types that pass between Lua and C# by copy. The start scripts add their arithmetic.
local api = ...
local setmetatable, tonumber, type = setmetatable, tonumber, type

---------------------------------------------------------------- vectors, rotations and colours

local function class(name)
    local members = {}
    members.__index = members
    _G[name] = members
    return members
end

local Vector2, Vector3, Vector4, Quaternion, Color = class "Vector2", class "Vector3", class "Vector4", class "Quaternion", class "Color"

function api.vector2(x, y) return setmetatable({ x = x, y = y }, Vector2) end
function api.vector3(x, y, z) return setmetatable({ x = x, y = y, z = z }, Vector3) end
function api.vector4(x, y, z, w) return setmetatable({ x = x, y = y, z = z, w = w }, Vector4) end
function api.quaternion(x, y, z, w) return setmetatable({ x = x, y = y, z = z, w = w }, Quaternion) end
function api.color(r, g, b, a) return setmetatable({ r = r, g = g, b = b, a = a }, Color) end
function api.vectorClasses() return Vector2, Vector3, Vector4, Quaternion, Color end

---------------------------------------------------------------- 64-bit integers

-- 64-bit integers are LuaJIT cdata, so arithmetic and comparison already work; only their string loses its suffix. They
-- pass to and from C# in two halves.
local ffi, bit = require "ffi", require "bit"
local signed, unsigned, istype = ffi.typeof "int64_t", ffi.typeof "uint64_t", ffi.istype
local band, rshift, arshift = bit.band, bit.rshift, bit.arshift

function api.long(high, low) return signed(high) * 0x100000000LL + low end
function api.ulong(high, low) return unsigned(high) * 0x100000000ULL + low end

function api.split(value)
    if istype(signed, value) then return 1, tonumber(arshift(value, 32)), tonumber(band(value, 0xffffffffLL)) end
    if istype(unsigned, value) then return 2, tonumber(rshift(value, 32)), tonumber(band(value, 0xffffffffULL)) end
    return 0, 0, 0
end

local natives = debug.getmetatable(0LL)
local withSuffix = natives.__tostring

local function digits(value)
    local text = withSuffix(value)
    return (istype(signed, value) or istype(unsigned, value)) and text:match("^%-?%d+") or text
end

natives.__tostring = digits
natives.__concat = function(a, b) return (type(a) == "cdata" and digits(a) or a) .. (type(b) == "cdata" and digits(b) or b) end
