namespace Stage;

/// <summary>
/// A rotation. Euler angles are in degrees and applied z, then x, then y. Components are stored as given, even (0, 0,
/// 0, 0); only what is made from them is kept free of NaN.
/// </summary>
public struct Quaternion(float x, float y, float z, float w) : IEquatable<Quaternion>
{
    public float X = x;
    public float Y = y;
    public float Z = z;
    public float W = w;

    public static readonly Quaternion Identity = new(0, 0, 0, 1);

    public readonly float SqrLength => X * X + Y * Y + Z * Z + W * W;

    /// <summary>The unit quaternion for this rotation; a zero quaternion gives the identity.</summary>
    public readonly Quaternion Normalized
    {
        get
        {
            float length = MathF.Sqrt(SqrLength);
            return length < 1e-6f ? Identity : new(X / length, Y / length, Z / length, W / length);
        }
    }

    public readonly Quaternion Inverse
    {
        get
        {
            Quaternion n = Normalized;
            return new(-n.X, -n.Y, -n.Z, n.W);
        }
    }

    public static Quaternion Euler(Vector3 degrees) => Euler(degrees.X, degrees.Y, degrees.Z);

    public static Quaternion Euler(float x, float y, float z)
    {
        Quaternion About(float degrees, int axis)
        {
            float half = degrees * Maths.DegToRad * 0.5f;
            float s = MathF.Sin(half);
            float c = MathF.Cos(half);
            return axis switch
            {
                0 => new(s, 0, 0, c),
                1 => new(0, s, 0, c),
                _ => new(0, 0, s, c),
            };
        }
        return About(y, 1) * About(x, 0) * About(z, 2);
    }

    /// <summary>
    /// The angles that <see cref="Euler(Vector3)"/> turns back into this rotation, each from 0 up to 360.
    /// </summary>
    public readonly Vector3 EulerAngles
    {
        get
        {
            Quaternion q = Normalized;
            float sinX = 2f * (q.W * q.X - q.Y * q.Z);
            float x;
            float y;
            float z;
            if (MathF.Abs(sinX) > 0.999999f)
            {
                // In gimbal lock y and z rotate about the same axis, so the whole angle is assigned to y.
                x = MathF.CopySign(MathF.PI / 2f, sinX);
                y = 2f * MathF.Atan2(q.Y, q.W);
                z = 0f;
            }
            else
            {
                x = MathF.Asin(sinX);
                y = MathF.Atan2(2f * (q.W * q.Y + q.X * q.Z), 1f - 2f * (q.X * q.X + q.Y * q.Y));
                z = MathF.Atan2(2f * (q.W * q.Z + q.X * q.Y), 1f - 2f * (q.X * q.X + q.Z * q.Z));
            }
            return new(Wrap(x), Wrap(y), Wrap(z));
        }
    }

    private static float Wrap(float radians)
    {
        float degrees = radians * Maths.RadToDeg;
        if (degrees < -1e-4f)
            degrees += 360f;
        return MathF.Abs(degrees) < 1e-4f || degrees >= 360f ? 0f : degrees;
    }

    public static Quaternion AngleAxis(float degrees, Vector3 axis)
    {
        axis = axis.Normalized;
        if (axis == Vector3.Zero)
            return Identity;
        float half = degrees * Maths.DegToRad * 0.5f;
        float s = MathF.Sin(half);
        return new(axis.X * s, axis.Y * s, axis.Z * s, MathF.Cos(half));
    }

    public static Quaternion LookRotation(Vector3 forward) => LookRotation(forward, Vector3.Up);

    /// <summary>
    /// Returns the rotation that points z along <paramref name="forward"/> and y as close to <paramref name="up"/> as
    /// possible. A zero direction gives the identity.
    /// </summary>
    public static Quaternion LookRotation(Vector3 forward, Vector3 up)
    {
        Vector3 f = forward.Normalized;
        if (f == Vector3.Zero)
            return Identity;
        Vector3 r = Vector3.Cross(up, f).Normalized;
        if (r == Vector3.Zero)
            return FromToRotation(Vector3.Forward, f);
        Vector3 u = Vector3.Cross(f, r);
        return FromAxes(r, u, f);
    }

    /// <summary>Returns the rotation with these three axes, which must be orthonormal.</summary>
    public static Quaternion FromAxes(Vector3 right, Vector3 up, Vector3 forward)
    {
        float trace = right.X + up.Y + forward.Z;
        if (trace > 0f)
        {
            float s = MathF.Sqrt(trace + 1f) * 2f;
            return new((up.Z - forward.Y) / s, (forward.X - right.Z) / s, (right.Y - up.X) / s, s / 4f);
        }
        if (right.X > up.Y && right.X > forward.Z)
        {
            float s = MathF.Sqrt(1f + right.X - up.Y - forward.Z) * 2f;
            return new(s / 4f, (right.Y + up.X) / s, (forward.X + right.Z) / s, (up.Z - forward.Y) / s);
        }
        if (up.Y > forward.Z)
        {
            float s = MathF.Sqrt(1f + up.Y - right.X - forward.Z) * 2f;
            return new((right.Y + up.X) / s, s / 4f, (up.Z + forward.Y) / s, (forward.X - right.Z) / s);
        }
        else
        {
            float s = MathF.Sqrt(1f + forward.Z - right.X - up.Y) * 2f;
            return new((forward.X + right.Z) / s, (up.Z + forward.Y) / s, s / 4f, (right.Y - up.X) / s);
        }
    }

    /// <summary>Returns the shortest rotation from one direction to another.</summary>
    public static Quaternion FromToRotation(Vector3 from, Vector3 to)
    {
        from = from.Normalized;
        to = to.Normalized;
        float dot = Vector3.Dot(from, to);
        if (dot < -0.999999f)
        {
            Vector3 axis = Vector3.Cross(from, Vector3.Right);
            if (axis.SqrLength < 1e-6f)
                axis = Vector3.Cross(from, Vector3.Up);
            return AngleAxis(180f, axis);
        }
        Vector3 cross = Vector3.Cross(from, to);
        return new Quaternion(cross.X, cross.Y, cross.Z, 1f + dot).Normalized;
    }

    public static float Dot(Quaternion a, Quaternion b) => a.X * b.X + a.Y * b.Y + a.Z * b.Z + a.W * b.W;

    /// <summary>Returns the angle between two rotations in degrees.</summary>
    public static float Angle(Quaternion a, Quaternion b)
    {
        float dot = MathF.Min(MathF.Abs(Dot(a.Normalized, b.Normalized)), 1f);
        return dot > 0.999999f ? 0f : MathF.Acos(dot) * 2f * Maths.RadToDeg;
    }

    public static Quaternion Slerp(Quaternion a, Quaternion b, float amount) =>
        SlerpUnclamped(a, b, Maths.Clamp01(amount));

    public static Quaternion SlerpUnclamped(Quaternion a, Quaternion b, float amount)
    {
        float dot = Dot(a, b);
        if (dot < 0f)
        {
            b = new(-b.X, -b.Y, -b.Z, -b.W);
            dot = -dot;
        }
        if (dot > 0.9995f)
            return Blend(a, b, 1f - amount, amount).Normalized;
        float angle = MathF.Acos(dot);
        float sine = MathF.Sin(angle);
        return Blend(a, b, MathF.Sin((1f - amount) * angle) / sine, MathF.Sin(amount * angle) / sine);
    }

    /// <summary>
    /// Normalized linear interpolation. It is cheaper than <see cref="Slerp"/>, but its speed varies over large angles.
    /// </summary>
    public static Quaternion Lerp(Quaternion a, Quaternion b, float amount)
    {
        amount = Maths.Clamp01(amount);
        return Blend(a, b, 1f - amount, Dot(a, b) < 0f ? -amount : amount).Normalized;
    }

    public static Quaternion RotateTowards(Quaternion from, Quaternion to, float degrees)
    {
        float angle = Angle(from, to);
        return angle == 0f ? to : SlerpUnclamped(from, to, MathF.Min(1f, degrees / angle));
    }

    private static Quaternion Blend(Quaternion a, Quaternion b, float fa, float fb) =>
        new(a.X * fa + b.X * fb, a.Y * fa + b.Y * fb, a.Z * fa + b.Z * fb, a.W * fa + b.W * fb);

    /// <summary>Combines two rotations: <paramref name="b"/> is applied first, then <paramref name="a"/>.</summary>
    public static Quaternion operator *(Quaternion a, Quaternion b) =>
        new(
            a.W * b.X + a.X * b.W + a.Y * b.Z - a.Z * b.Y,
            a.W * b.Y + a.Y * b.W + a.Z * b.X - a.X * b.Z,
            a.W * b.Z + a.Z * b.W + a.X * b.Y - a.Y * b.X,
            a.W * b.W - a.X * b.X - a.Y * b.Y - a.Z * b.Z
        );

    public static Vector3 operator *(Quaternion q, Vector3 v)
    {
        Vector3 u = new(q.X, q.Y, q.Z);
        Vector3 t = Vector3.Cross(u, v) * 2f;
        return v + t * q.W + Vector3.Cross(u, t);
    }

    public static bool operator ==(Quaternion a, Quaternion b) => a.X == b.X && a.Y == b.Y && a.Z == b.Z && a.W == b.W;

    public static bool operator !=(Quaternion a, Quaternion b) => !(a == b);

    public readonly bool Equals(Quaternion other) => this == other;

    public override readonly bool Equals(object? other) => other is Quaternion q && this == q;

    public override readonly int GetHashCode() => HashCode.Combine(X, Y, Z, W);

    public override readonly string ToString() => $"({X:F5}, {Y:F5}, {Z:F5}, {W:F5})";
}
