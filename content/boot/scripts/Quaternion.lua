-- Rotations, as tables with the fields x, y, z and w. Angles are in degrees; Euler angles turn about z, then x, then y.
local sqrt, sin, cos, acos, asin, atan2, rad, deg, abs = math.sqrt, math.sin, math.cos, math.acos, math.asin, math.atan2, math.rad, math.deg, math.abs
local Q = Quaternion

local function quaternion(x, y, z, w) return setmetatable({ x = x or 0, y = y or 0, z = z or 0, w = w or 0 }, Q) end
Q.New = quaternion
setmetatable(Q, {
    __call = function(_, ...) return quaternion(...) end,
    __index = function(_, name) if name == "Identity" then return quaternion(0, 0, 0, 1) end end,
})

Q.__eq = function(a, b) return a.x == b.x and a.y == b.y and a.z == b.z and a.w == b.w end
Q.__tostring = function(q) return ("(%.5f, %.5f, %.5f, %.5f)"):format(q.x, q.y, q.z, q.w) end
function Q:Set(x, y, z, w) self.x, self.y, self.z, self.w = x, y, z, w end
function Q:Get() return self.x, self.y, self.z, self.w end

-- Two rotations: applies the right one, then the left one. A rotation and a vector: rotates the vector.
Q.__mul = function(a, b)
    if b.w then
        return quaternion(
            a.w * b.x + a.x * b.w + a.y * b.z - a.z * b.y,
            a.w * b.y + a.y * b.w + a.z * b.x - a.x * b.z,
            a.w * b.z + a.z * b.w + a.x * b.y - a.y * b.x,
            a.w * b.w - a.x * b.x - a.y * b.y - a.z * b.z)
    end
    local tx = 2 * (a.y * b.z - a.z * b.y)
    local ty = 2 * (a.z * b.x - a.x * b.z)
    local tz = 2 * (a.x * b.y - a.y * b.x)
    return Vector3.New(
        b.x + a.w * tx + a.y * tz - a.z * ty,
        b.y + a.w * ty + a.z * tx - a.x * tz,
        b.z + a.w * tz + a.x * ty - a.y * tx)
end

-- A zero quaternion gives the identity.
function Q:Normalized()
    local length = sqrt(self.x * self.x + self.y * self.y + self.z * self.z + self.w * self.w)
    if length < 1e-6 then return Q.Identity end
    return quaternion(self.x / length, self.y / length, self.z / length, self.w / length)
end

function Q:Inverse()
    local q = self:Normalized()
    return quaternion(-q.x, -q.y, -q.z, q.w)
end

function Q.AngleAxis(degrees, axis)
    axis = axis:Normalized()
    if axis == Vector3.Zero then return Q.Identity end
    local half = rad(degrees) / 2
    local s = sin(half)
    return quaternion(axis.x * s, axis.y * s, axis.z * s, cos(half))
end

function Q.Euler(x, y, z)
    if type(x) == "table" then x, y, z = x.x, x.y, x.z end
    x, y, z = rad(x) / 2, rad(y) / 2, rad(z) / 2
    local sx, cx, sy, cy, sz, cz = sin(x), cos(x), sin(y), cos(y), sin(z), cos(z)
    -- The product of the three turns, written out: scripts call this for everyone who moves, in each frame.
    return quaternion(
        cy * sx * cz + sy * cx * sz,
        sy * cx * cz - cy * sx * sz,
        cy * cx * sz - sy * sx * cz,
        cy * cx * cz + sy * sx * sz)
end

-- Turns the z axis in this direction, and the y axis as close to `up` as possible, which is Vector3.Up by default.
function Q.LookRotation(forward, up)
    local look = Q.Euler(-deg(atan2(forward.y, sqrt(forward.x * forward.x + forward.z * forward.z))), deg(atan2(forward.x, forward.z)), 0)
    local seen = up and look:Inverse() * up:Normalized()
    if not seen or abs(seen.x) + abs(seen.y) < 1e-6 then return look end
    return look * Q.Euler(0, 0, deg(atan2(-seen.x, seen.y)))
end

function Q:EulerAngles()
    local q = self:Normalized()
    local sinX = 2 * (q.w * q.x - q.y * q.z)
    local x, y, z
    if abs(sinX) > 0.999999 then
        -- Gimbal lock: looking straight up or down, y and z turn about the same axis, so y takes the whole angle.
        x, y, z = sinX > 0 and 90 or -90, deg(2 * atan2(q.y, q.w)), 0
    else
        x = deg(asin(sinX))
        y = deg(atan2(2 * (q.w * q.y + q.x * q.z), 1 - 2 * (q.x * q.x + q.y * q.y)))
        z = deg(atan2(2 * (q.w * q.z + q.x * q.y), 1 - 2 * (q.x * q.x + q.z * q.z)))
    end
    return Vector3.New(x % 360, y % 360, z % 360)
end

function Q.Dot(a, b) return a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w end

function Q.Angle(a, b)
    local dot = math.min(abs(Q.Dot(a:Normalized(), b:Normalized())), 1)
    return dot > 0.999999 and 0 or 2 * deg(acos(dot))
end

function Q.Slerp(a, b, amount)
    amount = math.max(0, math.min(1, amount))
    local dot, side = Q.Dot(a, b), 1
    if dot < 0 then dot, side = -dot, -1 end
    local fa, fb = 1 - amount, amount
    if dot <= 0.9995 then
        local angle = acos(dot)
        fa, fb = sin(fa * angle) / sin(angle), sin(fb * angle) / sin(angle)
    end
    fb = fb * side
    return quaternion(a.x * fa + b.x * fb, a.y * fa + b.y * fb, a.z * fa + b.z * fb, a.w * fa + b.w * fb):Normalized()
end
