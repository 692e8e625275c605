using Stage;
using Numerics = System.Numerics;

namespace Packer;

/// <summary>
/// Converts from glTF's right-handed space to ours by mirroring x, which keeps a model facing +z, and applies the
/// import scale to all lengths.
/// </summary>
internal readonly record struct ModelSpace(float Scale)
{
    public static Vector3 Direction(Numerics.Vector3 v) => new(-v.X, v.Y, v.Z);

    public static Quaternion Rotation(Numerics.Quaternion q) => new(q.X, -q.Y, -q.Z, q.W);

    public static Vector3 Factors(Numerics.Vector3 v) => new(v.X, v.Y, v.Z);

    /// <summary>Colours are linear in glTF, and gamma-encoded in our content.</summary>
    public static Color Color(Numerics.Vector4 c) => new Color(c.X, c.Y, c.Z, c.W).Gamma;

    public Vector3 Point(Numerics.Vector3 v) => Direction(v) * Scale;

    public Matrix4x4 Matrix(Numerics.Matrix4x4 m) =>
        Numerics.Matrix4x4.CreateScale(-1f / Scale, 1f / Scale, 1f / Scale)
        * m
        * Numerics.Matrix4x4.CreateScale(-Scale, Scale, Scale);
}
