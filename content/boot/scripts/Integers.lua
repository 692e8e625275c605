-- 64-bit integers, which the program uses for identifiers, sizes and times. They calculate and compare like numbers,
-- also with numbers, and print as plain digits. Use their string as a table key: two equal ones are different keys.
local ffi = require "ffi"

local function digits(text, type)
    if not text:find "^%-?%d+$" then error("'" .. text .. "' is no integer", 3) end
    local value, negative = ffi.new(type), text:sub(1, 1) == "-"
    for digit in text:gmatch "%d" do value = value * 10 + tonumber(digit) end
    return negative and -value or value
end

local function class(type)
    return {
        -- From a number, or from digits where a number would not be exact.
        New = function(value) return _G.type(value) == "string" and digits(value, type) or ffi.new(type, value or 0) end,
        Is = function(value) return ffi.istype(type, value) end,
        ToNumber = tonumber,
    }
end

Int64, UInt64 = class "int64_t", class "uint64_t"
