/*
 * Provides arithmetic on four floats, treating all four alike in sums, products and comparisons.
 * Implicit conversions take in 2D and 3D vectors by filling up with zeros and give back a 3D
 * vector by cutting off the last component.
 */
namespace Stage;

/// <summary>Four floats, as shaders take them. <c>==</c> compares exactly.</summary>
public struct Vector4(float x, float y, float z, float w) : IEquatable<Vector4>
{
    public float X = x;
    public float Y = y;
    public float Z = z;
    public float W = w;

    public static readonly Vector4 Zero = new(0, 0, 0, 0);
    public static readonly Vector4 One = new(1, 1, 1, 1);

    public readonly float SqrLength => X * X + Y * Y + Z * Z + W * W;

    /// <summary>
    /// Indices 0 to 2 are X, Y and Z, and every other index is W; nothing is thrown for an index
    /// out of range.
    /// </summary>
    public float this[int axis]
    {
        readonly get =>
            axis switch
            {
                0 => X,
                1 => Y,
                2 => Z,
                _ => W,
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
                case 2:
                    Z = value;
                    break;
                default:
                    W = value;
                    break;
            }
        }
    }

    /// <summary>
    /// The amount is clamped, so the result stays between a and b.
    /// </summary>
    public static Vector4 Lerp(Vector4 a, Vector4 b, float amount) => a + (b - a) * Maths.Clamp01(amount);

    /// <summary>
    /// Includes W, so a plane's normal and distance against a point with W 1 give its height: (0,
    /// 1, 0, -3) and (0, 5, 0, 1) give 2.
    /// </summary>
    public static float Dot(Vector4 a, Vector4 b) => a.X * b.X + a.Y * b.Y + a.Z * b.Z + a.W * b.W;

    public static Vector4 operator +(Vector4 a, Vector4 b) => new(a.X + b.X, a.Y + b.Y, a.Z + b.Z, a.W + b.W);

    public static Vector4 operator -(Vector4 a, Vector4 b) => new(a.X - b.X, a.Y - b.Y, a.Z - b.Z, a.W - b.W);

    public static Vector4 operator *(Vector4 a, float f) => new(a.X * f, a.Y * f, a.Z * f, a.W * f);

    public static bool operator ==(Vector4 a, Vector4 b) => a.X == b.X && a.Y == b.Y && a.Z == b.Z && a.W == b.W;

    public static bool operator !=(Vector4 a, Vector4 b) => !(a == b);

    /// <summary>
    /// W becomes 0, which a matrix treats as a direction; set it to 1 for a position that a
    /// translation should move.
    /// </summary>
    public static implicit operator Vector4(Vector3 v) => new(v.X, v.Y, v.Z, 0);

    public static implicit operator Vector4(Vector2 v) => new(v.X, v.Y, 0, 0);

    /// <summary>
    /// Drops W without dividing by it, so a projected point needs its division first.
    /// </summary>
    public static implicit operator Vector3(Vector4 v) => new(v.X, v.Y, v.Z);

    public readonly bool Equals(Vector4 other) => this == other;

    public override readonly bool Equals(object? other) => other is Vector4 v && this == v;

    public override readonly int GetHashCode() => HashCode.Combine(X, Y, Z, W);

    public override readonly string ToString() => $"({X:F2}, {Y:F2}, {Z:F2}, {W:F2})";
}
