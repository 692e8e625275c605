-- Vectors of two, three and four components, as tables with the fields x, y, z and w; these are their metatables.
-- Constants such as Vector3.Zero return a new table each time, so nobody can change them for others.
local sqrt, acos, deg, min, max = math.sqrt, math.acos, math.deg, math.min, math.max

local function class(vector, make, constants)
    vector.New = make
    setmetatable(vector, {
        __call = function(_, ...) return make(...) end,
        __index = function(_, name)
            local constant = constants[name]
            return constant and make(unpack(constant))
        end,
    })

    function vector:Length() return sqrt(self:SqrLength()) end
    -- The zero vector stays zero.
    function vector:Normalized()
        local length = self:Length()
        return length > 1e-5 and self / length or self * 0
    end
    function vector:Near(other) return (self - other):SqrLength() < 1e-10 end
    function vector.Distance(a, b) return (a - b):Length() end
    function vector.LerpUnclamped(a, b, amount) return a + (b - a) * amount end
    function vector.Lerp(a, b, amount) return a + (b - a) * max(0, min(1, amount)) end
    function vector.MoveTowards(current, target, step)
        local way = target - current
        local length = way:Length()
        -- Both cases return a copy, so that changing the result does not move the target.
        return (length <= step or length == 0) and target * 1 or current + way * (step / length)
    end
    vector.__div = function(a, n) return a * (1 / n) end
    vector.__unm = function(a) return a * -1 end
end

local V2, V3, V4 = Vector2, Vector3, Vector4

local function vector2(x, y) return setmetatable({ x = x or 0, y = y or 0 }, V2) end
class(V2, vector2, { Zero = { 0, 0 }, One = { 1, 1 }, Up = { 0, 1 }, Down = { 0, -1 }, Left = { -1, 0 }, Right = { 1, 0 } })
V2.__add = function(a, b) return vector2(a.x + b.x, a.y + b.y) end
V2.__sub = function(a, b) return vector2(a.x - b.x, a.y - b.y) end
V2.__mul = function(a, b)
    if type(a) == "number" then a, b = b, a end
    return vector2(a.x * b, a.y * b)
end
V2.__eq = function(a, b) return a.x == b.x and a.y == b.y end
V2.__tostring = function(v) return ("(%.2f, %.2f)"):format(v.x, v.y) end
function V2:SqrLength() return self.x * self.x + self.y * self.y end
function V2:Set(x, y) self.x, self.y = x, y end
function V2:Get() return self.x, self.y end
function V2.Dot(a, b) return a.x * b.x + a.y * b.y end

local function vector3(x, y, z) return setmetatable({ x = x or 0, y = y or 0, z = z or 0 }, V3) end
class(V3, vector3, {
    Zero = { 0, 0, 0 }, One = { 1, 1, 1 }, Up = { 0, 1, 0 }, Down = { 0, -1, 0 }, Left = { -1, 0, 0 }, Right = { 1, 0, 0 },
    Forward = { 0, 0, 1 }, Back = { 0, 0, -1 },
})
V3.__add = function(a, b) return vector3(a.x + b.x, a.y + b.y, a.z + b.z) end
V3.__sub = function(a, b) return vector3(a.x - b.x, a.y - b.y, a.z - b.z) end
V3.__mul = function(a, b)
    if type(a) == "number" then a, b = b, a end
    return vector3(a.x * b, a.y * b, a.z * b)
end
V3.__eq = function(a, b) return a.x == b.x and a.y == b.y and a.z == b.z end
V3.__tostring = function(v) return ("(%.2f, %.2f, %.2f)"):format(v.x, v.y, v.z) end
function V3:SqrLength() return self.x * self.x + self.y * self.y + self.z * self.z end
function V3:Set(x, y, z) self.x, self.y, self.z = x, y, z end
function V3:Get() return self.x, self.y, self.z end
function V3.Dot(a, b) return a.x * b.x + a.y * b.y + a.z * b.z end
function V3.Cross(a, b) return vector3(a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x) end
-- Degrees between two directions, 0 to 180.
function V3.Angle(a, b)
    local lengths = sqrt(a:SqrLength() * b:SqrLength())
    return lengths < 1e-15 and 0 or deg(acos(max(-1, min(1, V3.Dot(a, b) / lengths))))
end
function V3.Project(v, onto)
    local square = onto:SqrLength()
    return square < 1e-15 and vector3() or onto * (V3.Dot(v, onto) / square)
end
function V3.ProjectOnPlane(v, normal) return v - V3.Project(v, normal) end

local function vector4(x, y, z, w) return setmetatable({ x = x or 0, y = y or 0, z = z or 0, w = w or 0 }, V4) end
class(V4, vector4, { Zero = { 0, 0, 0, 0 }, One = { 1, 1, 1, 1 } })
V4.__add = function(a, b) return vector4(a.x + b.x, a.y + b.y, a.z + b.z, a.w + b.w) end
V4.__sub = function(a, b) return vector4(a.x - b.x, a.y - b.y, a.z - b.z, a.w - b.w) end
V4.__mul = function(a, b)
    if type(a) == "number" then a, b = b, a end
    return vector4(a.x * b, a.y * b, a.z * b, a.w * b)
end
V4.__eq = function(a, b) return a.x == b.x and a.y == b.y and a.z == b.z and a.w == b.w end
V4.__tostring = function(v) return ("(%.2f, %.2f, %.2f, %.2f)"):format(v.x, v.y, v.z, v.w) end
function V4:SqrLength() return self.x * self.x + self.y * self.y + self.z * self.z + self.w * self.w end
function V4:Set(x, y, z, w) self.x, self.y, self.z, self.w = x, y, z, w end
function V4:Get() return self.x, self.y, self.z, self.w end
function V4.Dot(a, b) return a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w end
