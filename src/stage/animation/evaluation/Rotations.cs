using System.Runtime.CompilerServices;
using Float4 = System.Numerics.Vector4;

namespace Stage.Animation;

/// <summary>Converts between the stage's types and the four floats that tracks and poses hold.</summary>
internal static class Rotations
{
    public static Float4 ToFloat4(this Quaternion rotation) => Unsafe.BitCast<Quaternion, Float4>(rotation);

    public static Float4 ToFloat4(this Vector3 vector) => new(vector.X, vector.Y, vector.Z, 0f);

    public static Quaternion ToRotation(this Float4 value) => Unsafe.BitCast<Float4, Quaternion>(value);

    public static Vector3 ToVector(this Float4 value) => new(value.X, value.Y, value.Z);

    /// <summary>Normalizes a quaternion. A zero quaternion gives the identity.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public static Float4 Normalize(Float4 rotation)
    {
        float squared = rotation.LengthSquared();
        return squared > 1e-12f ? rotation / MathF.Sqrt(squared) : Float4.UnitW;
    }
}
