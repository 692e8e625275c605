-- Colours of four parts from 0 to 1, as tables with the fields r, g, b and a.
local C = Color

local function color(r, g, b, a) return setmetatable({ r = r or 0, g = g or 0, b = b or 0, a = a or 1 }, C) end
C.New = color

local constants = {
    White = { 1, 1, 1 }, Black = { 0, 0, 0 }, Clear = { 0, 0, 0, 0 }, Red = { 1, 0, 0 }, Green = { 0, 1, 0 }, Blue = { 0, 0, 1 },
    Yellow = { 1, 0.92, 0.016 }, Cyan = { 0, 1, 1 }, Magenta = { 1, 0, 1 }, Gray = { 0.5, 0.5, 0.5 },
}
setmetatable(C, {
    __call = function(_, ...) return color(...) end,
    __index = function(_, name) return constants[name] and color(unpack(constants[name])) end,
})

C.__add = function(a, b) return color(a.r + b.r, a.g + b.g, a.b + b.b, a.a + b.a) end
C.__mul = function(a, b)
    if type(a) == "number" then a, b = b, a end
    if type(b) == "number" then return color(a.r * b, a.g * b, a.b * b, a.a * b) end
    return color(a.r * b.r, a.g * b.g, a.b * b.b, a.a * b.a)
end
C.__eq = function(a, b) return a.r == b.r and a.g == b.g and a.b == b.b and a.a == b.a end
C.__tostring = function(c) return ("RGBA(%.3f, %.3f, %.3f, %.3f)"):format(c.r, c.g, c.b, c.a) end
function C:Get() return self.r, self.g, self.b, self.a end
function C:WithAlpha(alpha) return color(self.r, self.g, self.b, alpha) end

function C.Lerp(a, b, amount)
    amount = math.max(0, math.min(1, amount))
    return color(a.r + (b.r - a.r) * amount, a.g + (b.g - a.g) * amount, a.b + (b.b - a.b) * amount, a.a + (b.a - a.a) * amount)
end
