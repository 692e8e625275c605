using System.Runtime.CompilerServices;
using Jitter2.LinearMath;

namespace Stage.Collisions;

/// <summary>Range checks for the numbers that enter physics, and conversions to and from the solver's types.</summary>
internal static class PhysicsMaths
{
    /// <summary>The largest coordinate, size or setting that physics accepts.</summary>
    public const float Limit = 1e6f;

    /// <summary>False for NaN, too.</summary>
    public static bool InRange(this Vector3 v) =>
        MathF.Abs(v.X) <= Limit && MathF.Abs(v.Y) <= Limit && MathF.Abs(v.Z) <= Limit;

    public static bool InRange(this Quaternion q) => q.SqrLength is > 1e-8f and < Limit;

    public static bool InRange(this Bounds box) => box.Center.InRange() && box.Extents.InRange();

    public static Vector3 Checked(Vector3 value, [CallerMemberName] string name = "") =>
        value.InRange() ? value : throw OutOfRange(name);

    /// <summary>Throws for NaN, and clamps every other value.</summary>
    public static float Clamped(float value, float min = 0f, float max = Limit, [CallerMemberName] string name = "") =>
        float.IsNaN(value) ? throw OutOfRange(name) : Math.Clamp(value, min, max);

    private static ArgumentException OutOfRange(string name) => new($"{name} is not a number or is out of range.");

    public static Vector3 Abs(this Vector3 v) => new(MathF.Abs(v.X), MathF.Abs(v.Y), MathF.Abs(v.Z));

    public static float Largest(this Vector3 v) => MathF.Max(v.X, MathF.Max(v.Y, v.Z));

    public static Vector3 Limited(this Vector3 v, float length) =>
        v.SqrLength > length * length ? v * (length / v.Length) : v;

    /// <summary>Unlike <see cref="Vector3.Normalized"/>, this also works for very short vectors.</summary>
    public static Vector3 Direction(this Vector3 v) => v.SqrLength > 1e-30f ? v / v.Length : Vector3.Zero;

    public static Bounds Padded(this Bounds box, float by) => box with { Extents = box.Extents + Vector3.One * by };

    public static JVector ToSolver(this Vector3 v) => new(v.X, v.Y, v.Z);

    public static JQuaternion ToSolver(this Quaternion q) => new(q.X, q.Y, q.Z, q.W);

    public static Vector3 ToStage(this JVector v) => new(v.X, v.Y, v.Z);

    public static Quaternion ToStage(this JQuaternion q) => new(q.X, q.Y, q.Z, q.W);
}
