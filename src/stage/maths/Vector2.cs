/*
 * Provides 2D vector arithmetic as a mutable value type whose operators and helpers return new
 * vectors. Lengths, distances and normalizing build on the squared length, and equality, in all
 * its forms, goes through the exact operator. Implicit conversions let it stand in for a 3D vector
 * and back, at the price of the third component.
 */
namespace Stage;

/// <summary>Two floats. <c>==</c> compares exactly; <see cref="Near"/> allows for rounding.</summary>
public struct Vector2(float x, float y) : IEquatable<Vector2>
{
    public float X = x;
    public float Y = y;

    public static readonly Vector2 Zero = new(0, 0);
    public static readonly Vector2 One = new(1, 1);
    public static readonly Vector2 Up = new(0, 1);
    public static readonly Vector2 Right = new(1, 0);

    /// <summary>
    /// Needs no square root, so comparing this with a squared limit is the cheaper test, as Near
    /// does.
    /// </summary>
    public readonly float SqrLength => X * X + Y * Y;
    public readonly float Length => MathF.Sqrt(SqrLength);
    public readonly Vector2 Normalized
    {
        get
        {
            float length = Length;
            // Lengths up to 1e-5 give exactly Zero, which avoids dividing by zero and lets callers
            // compare the result with Zero.
            return length > 1e-5f ? this / length : Zero;
        }
    }

    /// <summary>
    /// Index 0 is X and every other index is Y; nothing is thrown for an index out of range.
    /// </summary>
    public float this[int axis]
    {
        readonly get => axis == 0 ? X : Y;
        set
        {
            if (axis == 0)
                X = value;
            else
                Y = value;
        }
    }

    public static float Dot(Vector2 a, Vector2 b) => a.X * b.X + a.Y * b.Y;

    public static float Distance(Vector2 a, Vector2 b) => (a - b).Length;

    public static Vector2 Min(Vector2 a, Vector2 b) => new(MathF.Min(a.X, b.X), MathF.Min(a.Y, b.Y));

    public static Vector2 Max(Vector2 a, Vector2 b) => new(MathF.Max(a.X, b.X), MathF.Max(a.Y, b.Y));

    public static Vector2 Scale(Vector2 a, Vector2 b) => new(a.X * b.X, a.Y * b.Y);

    public static Vector2 Lerp(Vector2 a, Vector2 b, float amount) => a + (b - a) * Maths.Clamp01(amount);

    /// <summary>
    /// An amount outside 0 to 1 goes past the ends: 2 gives the point as far beyond b as a is
    /// before it.
    /// </summary>
    public static Vector2 LerpUnclamped(Vector2 a, Vector2 b, float amount) => a + (b - a) * amount;

    /// <summary>Returns true if the distance between the two is less than 1e-5.</summary>
    public readonly bool Near(Vector2 other) => (this - other).SqrLength < 1e-10f;

    public static Vector2 operator +(Vector2 a, Vector2 b) => new(a.X + b.X, a.Y + b.Y);

    public static Vector2 operator -(Vector2 a, Vector2 b) => new(a.X - b.X, a.Y - b.Y);

    public static Vector2 operator -(Vector2 a) => new(-a.X, -a.Y);

    public static Vector2 operator *(Vector2 a, float f) => new(a.X * f, a.Y * f);

    public static Vector2 operator *(float f, Vector2 a) => a * f;

    /// <summary>
    /// Multiplies component by component; use Dot for the scalar product.
    /// </summary>
    public static Vector2 operator *(Vector2 a, Vector2 b) => Scale(a, b);

    public static Vector2 operator /(Vector2 a, float f) => new(a.X / f, a.Y / f);

    public static bool operator ==(Vector2 a, Vector2 b) => a.X == b.X && a.Y == b.Y;

    public static bool operator !=(Vector2 a, Vector2 b) => !(a == b);

    /// <summary>
    /// Drops Z without a cast, so a 3D value that passes through a Vector2 comes back with Z 0.
    /// </summary>
    public static implicit operator Vector2(Vector3 v) => new(v.X, v.Y);

    public static implicit operator Vector3(Vector2 v) => new(v.X, v.Y, 0);

    public readonly bool Equals(Vector2 other) => this == other;

    public override readonly bool Equals(object? other) => other is Vector2 v && this == v;

    public override readonly int GetHashCode() => HashCode.Combine(X, Y);

    public override readonly string ToString() => $"({X:F2}, {Y:F2})";
}
