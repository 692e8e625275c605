/*
 * Provides the 3D vector arithmetic that the shapes build on, from operators to angles,
 * projections and turning between directions. The helpers return new vectors, except for the one
 * that takes its two arguments by reference and overwrites both. Normalizing gives exactly zero
 * for a vector too short to have a direction, and the spherical interpolation and the
 * orthonormalizing compare with that zero to pick their fallbacks.
 */
namespace Stage;

/// <summary>
/// Three floats. <c>==</c> compares exactly; <see cref="Near"/> allows for rounding. World axes: x right, y up, z
/// forward.
/// </summary>
public struct Vector3(float x, float y, float z) : IEquatable<Vector3>
{
    public float X = x;
    public float Y = y;
    public float Z = z;

    public static readonly Vector3 Zero = new(0, 0, 0);
    public static readonly Vector3 One = new(1, 1, 1);
    public static readonly Vector3 Right = new(1, 0, 0);
    public static readonly Vector3 Up = new(0, 1, 0);
    public static readonly Vector3 Forward = new(0, 0, 1);

    public readonly float SqrLength => X * X + Y * Y + Z * Z;
    public readonly float Length => MathF.Sqrt(SqrLength);

    /// <summary>The unit vector in this direction; a zero vector gives zero.</summary>
    public readonly Vector3 Normalized
    {
        get
        {
            float length = Length;
            return length > 1e-5f ? this / length : Zero;
        }
    }

    /// <summary>
    /// Index 0 is X, 1 is Y, and every other index is Z; nothing is thrown for an index out of
    /// range.
    /// </summary>
    public float this[int axis]
    {
        readonly get =>
            axis switch
            {
                0 => X,
                1 => Y,
                _ => Z,
            };
        set
        {
            switch (axis)
            {
                case 0:
                    X = value;
                    break;
                case 1:
                    Y = value;
                    break;
                default:
                    Z = value;
                    break;
            }
        }
    }

    public static float Dot(Vector3 a, Vector3 b) => a.X * b.X + a.Y * b.Y + a.Z * b.Z;

    /// <summary>
    /// The result is perpendicular to both inputs, and swapping them flips its sign: Right with Up
    /// gives Forward.
    /// </summary>
    public static Vector3 Cross(Vector3 a, Vector3 b) =>
        new(a.Y * b.Z - a.Z * b.Y, a.Z * b.X - a.X * b.Z, a.X * b.Y - a.Y * b.X);

    public static float Distance(Vector3 a, Vector3 b) => (a - b).Length;

    public static Vector3 Scale(Vector3 a, Vector3 b) => new(a.X * b.X, a.Y * b.Y, a.Z * b.Z);

    public static Vector3 Min(Vector3 a, Vector3 b) =>
        new(MathF.Min(a.X, b.X), MathF.Min(a.Y, b.Y), MathF.Min(a.Z, b.Z));

    public static Vector3 Max(Vector3 a, Vector3 b) =>
        new(MathF.Max(a.X, b.X), MathF.Max(a.Y, b.Y), MathF.Max(a.Z, b.Z));

    public static Vector3 Lerp(Vector3 a, Vector3 b, float amount) => a + (b - a) * Maths.Clamp01(amount);

    public static Vector3 LerpUnclamped(Vector3 a, Vector3 b, float amount) => a + (b - a) * amount;

    public static Vector3 MoveTowards(Vector3 current, Vector3 target, float step)
    {
        Vector3 way = target - current;
        float length = way.Length;
        // Returns the target itself once it is within the step, so the movement ends exactly there
        // and never overshoots. The check for 0 matters when the step is negative, where the first
        // test fails and 0 / 0 would give NaN.
        return length <= step || length == 0f ? target : current + way / length * step;
    }

    /// <summary>Degrees between two directions, 0 to 180.</summary>
    public static float Angle(Vector3 a, Vector3 b)
    {
        // One root of the product replaces the two roots of the separate lengths.
        float lengths = MathF.Sqrt(a.SqrLength * b.SqrLength);
        // Rounding can push the quotient slightly past 1 or -1, where Acos returns NaN, hence the
        // clamp. Vectors too short to divide by give 0 degrees.
        return lengths < 1e-15f ? 0f : MathF.Acos(Maths.Clamp(Dot(a, b) / lengths, -1f, 1f)) * Maths.RadToDeg;
    }

    public static Vector3 Project(Vector3 v, Vector3 onto)
    {
        float square = onto.SqrLength;
        // Dividing by the squared length means that onto need not be normalized: (3, 4, 0) onto
        // (2, 0, 0) is 6 / 4 = 1.5 times onto, or (3, 0, 0).
        return square < 1e-15f ? Zero : onto * (Dot(v, onto) / square);
    }

    /// <summary>
    /// With a normal of zero the projection is zero, and v comes back unchanged.
    /// </summary>
    public static Vector3 ProjectOnPlane(Vector3 v, Vector3 normal) => v - Project(v, normal);

    /// <summary>Interpolates the direction spherically and the length linearly.</summary>
    public static Vector3 Slerp(Vector3 a, Vector3 b, float amount)
    {
        // A vector without a direction cannot be turned, so the straight interpolation takes over.
        if (a.Normalized == Zero || b.Normalized == Zero)
            return Lerp(a, b, amount);
        // Turns a's direction by part of the rotation from a to b, then applies the length.
        // Halfway from (2, 0, 0) to (0, 4, 0) the direction is at 45 degrees and the length is 3.
        return Quaternion.Slerp(Quaternion.Identity, Quaternion.FromToRotation(a, b), amount)
            * a.Normalized
            * Maths.Lerp(a.Length, b.Length, amount);
    }

    /// <summary>
    /// Normalizes both vectors and makes the tangent perpendicular to the normal. If they are parallel, an arbitrary
    /// perpendicular is chosen.
    /// </summary>
    public static void OrthoNormalize(ref Vector3 normal, ref Vector3 tangent)
    {
        normal = normal.Normalized == Zero ? Right : normal.Normalized;
        tangent = ProjectOnPlane(tangent, normal).Normalized;
        // The tangent was zero or parallel to the normal. The helper axis is chosen by the
        // normal's Z so that the two are never nearly parallel and the cross product keeps a
        // usable length: for Up, Z is 0, and Up with Forward gives Right.
        if (tangent == Zero)
            tangent = Cross(normal, MathF.Abs(normal.Z) < 0.7f ? Forward : Right).Normalized;
    }

    /// <summary>Returns true if the distance between the two is less than 1e-5.</summary>
    public readonly bool Near(Vector3 other) => (this - other).SqrLength < 1e-10f;

    public static Vector3 operator +(Vector3 a, Vector3 b) => new(a.X + b.X, a.Y + b.Y, a.Z + b.Z);

    public static Vector3 operator -(Vector3 a, Vector3 b) => new(a.X - b.X, a.Y - b.Y, a.Z - b.Z);

    public static Vector3 operator -(Vector3 a) => new(-a.X, -a.Y, -a.Z);

    public static Vector3 operator *(Vector3 a, float f) => new(a.X * f, a.Y * f, a.Z * f);

    public static Vector3 operator *(float f, Vector3 a) => a * f;

    public static Vector3 operator /(Vector3 a, float f) => new(a.X / f, a.Y / f, a.Z / f);

    public static bool operator ==(Vector3 a, Vector3 b) => a.X == b.X && a.Y == b.Y && a.Z == b.Z;

    public static bool operator !=(Vector3 a, Vector3 b) => !(a == b);

    public readonly bool Equals(Vector3 other) => this == other;

    public override readonly bool Equals(object? other) => other is Vector3 v && this == v;

    public override readonly int GetHashCode() => HashCode.Combine(X, Y, Z);

    public override readonly string ToString() => $"({X:F2}, {Y:F2}, {Z:F2})";
}
