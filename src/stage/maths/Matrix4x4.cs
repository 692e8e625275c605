/*
 * Wraps the System.Numerics matrix to build, combine and apply transformations with the Stage
 * vector types. Factories such as Trs and Perspective fill a numerics matrix, which the implicit
 * operator reinterprets as this struct. Points go through MultiplyPoint, or MultiplyPoint3x4 when
 * the matrix is affine, and directions through MultiplyVector. Since vectors are rows, a chain
 * reads left to right: model * view * projection.
 */
using System.Runtime.CompilerServices;
using Numerics = System.Numerics;

namespace Stage;

/// <summary>
/// A transformation, laid out as <see cref="System.Numerics.Matrix4x4"/>: a point is a row, the translation stands in
/// the fourth row, and <c>a * b</c> applies <c>a</c> first. OpenGL takes the memory as it is.
/// </summary>
public struct Matrix4x4 : IEquatable<Matrix4x4>
{
    /// <summary>
    /// Must stay the only instance field, because the conversion from the numerics type
    /// reinterprets the memory in place.
    /// </summary>
    private Numerics.Matrix4x4 m;

    public static readonly Matrix4x4 Identity = Numerics.Matrix4x4.Identity;

    public Matrix4x4(Vector4 row1, Vector4 row2, Vector4 row3, Vector4 row4) =>
        m = new(
            row1.X,
            row1.Y,
            row1.Z,
            row1.W,
            row2.X,
            row2.Y,
            row2.Z,
            row2.W,
            row3.X,
            row3.Y,
            row3.Z,
            row3.W,
            row4.X,
            row4.Y,
            row4.Z,
            row4.W
        );

    /// <summary>
    /// Both indices count from 0, so the translation is at [3, 0], [3, 1] and [3, 2].
    /// </summary>
    public float this[int row, int column]
    {
        readonly get => m[row, column];
        set => m[row, column] = value;
    }

    public static Matrix4x4 Translate(Vector3 by) => Numerics.Matrix4x4.CreateTranslation(by.X, by.Y, by.Z);

    public static Matrix4x4 Scale(Vector3 by) => Numerics.Matrix4x4.CreateScale(by.X, by.Y, by.Z);

    public static Matrix4x4 Rotate(Quaternion by) => Trs(Vector3.Zero, by, Vector3.One);

    /// <summary>Scales, then rotates, then moves.</summary>
    public static Matrix4x4 Trs(Vector3 position, Quaternion rotation, Vector3 scale)
    {
        // Rotating a vector by a quaternion assumes unit length; otherwise the rotation would also
        // distort the scale. A zero quaternion becomes the identity here.
        Quaternion q = rotation.Normalized;
        // Each of the first three rows is where a scaled axis ends up. With a scale of 2 and a
        // turn of 90 degrees about z, the x row is (0, 2, 0).
        Vector3 x = q * new Vector3(scale.X, 0, 0);
        Vector3 y = q * new Vector3(0, scale.Y, 0);
        Vector3 z = q * new Vector3(0, 0, scale.Z);
        return new Numerics.Matrix4x4(
            x.X,
            x.Y,
            x.Z,
            0,
            y.X,
            y.Y,
            y.Z,
            0,
            z.X,
            z.Y,
            z.Z,
            0,
            position.X,
            position.Y,
            position.Z,
            1
        );
    }

    /// <summary>The inverse, or a matrix of zeros if this one is singular.</summary>
    public readonly Matrix4x4 Inverse =>
        Numerics.Matrix4x4.Invert(m, out var inverse) ? inverse : default(Numerics.Matrix4x4);
    public readonly Matrix4x4 Transposed => Numerics.Matrix4x4.Transpose(m);
    public readonly float Determinant => m.GetDeterminant();

    public readonly Vector3 MultiplyPoint(Vector3 p)
    {
        Vector3 r = MultiplyPoint3x4(p);
        float w = p.X * m.M14 + p.Y * m.M24 + p.Z * m.M34 + m.M44;
        // An affine matrix gives w = 1 and needs no divide. With w = 0 the point has no finite
        // image, so the undivided result is returned instead of infinities.
        return w == 1f || w == 0f ? r : r / w;
    }

    /// <summary>Transforms a point by an affine matrix, skipping the perspective divide.</summary>
    public readonly Vector3 MultiplyPoint3x4(Vector3 p) =>
        new(
            p.X * m.M11 + p.Y * m.M21 + p.Z * m.M31 + m.M41,
            p.X * m.M12 + p.Y * m.M22 + p.Z * m.M32 + m.M42,
            p.X * m.M13 + p.Y * m.M23 + p.Z * m.M33 + m.M43
        );

    /// <summary>
    /// Leaves out the fourth row, so translation has no effect: use it for directions and offsets,
    /// not positions. Scale still applies, so a unit vector may not stay one.
    /// </summary>
    public readonly Vector3 MultiplyVector(Vector3 v) =>
        new(
            v.X * m.M11 + v.Y * m.M21 + v.Z * m.M31,
            v.X * m.M12 + v.Y * m.M22 + v.Z * m.M32,
            v.X * m.M13 + v.Y * m.M23 + v.Z * m.M33
        );

    /// <summary>
    /// Keeps all four components and doesn't divide by w, so the caller must do that after a
    /// projection.
    /// </summary>
    public static Vector4 operator *(Vector4 v, Matrix4x4 matrix)
    {
        var r = Numerics.Vector4.Transform(new Numerics.Vector4(v.X, v.Y, v.Z, v.W), matrix.m);
        return new(r.X, r.Y, r.Z, r.W);
    }

    /// <summary>Camera space looks along -z; depth runs from -1 at the near plane to 1 at the far one.</summary>
    public static Matrix4x4 Perspective(float fieldOfView, float aspect, float near, float far)
    {
        // The field of view is the full vertical angle in degrees, since only x is divided by the
        // aspect. At 90 degrees f is 1.
        float f = 1f / MathF.Tan(fieldOfView * Maths.DegToRad * 0.5f);
        // The -1 puts -z into w for the later divide. With near 1 and far 3, z = -1 gives -1 / 1 =
        // -1 and z = -3 gives 3 / 3 = 1.
        return new Numerics.Matrix4x4(
            f / aspect,
            0,
            0,
            0,
            0,
            f,
            0,
            0,
            0,
            0,
            (far + near) / (near - far),
            -1,
            0,
            0,
            2f * far * near / (near - far),
            0
        );
    }

    /// <summary>
    /// Maps the box to -1 to 1 on each axis and leaves w at 1. With left 0 and right 10, x = 10
    /// gives 2 - 1 = 1. Opposite limits must differ, or the divisions have a zero divisor.
    /// </summary>
    public static Matrix4x4 Orthographic(float left, float right, float bottom, float top, float near, float far) =>
        new Numerics.Matrix4x4(
            2f / (right - left),
            0,
            0,
            0,
            0,
            2f / (top - bottom),
            0,
            0,
            0,
            0,
            -2f / (far - near),
            0,
            -(right + left) / (right - left),
            -(top + bottom) / (top - bottom),
            -(far + near) / (far - near),
            1
        );

    public static Matrix4x4 operator *(Matrix4x4 a, Matrix4x4 b) => a.m * b.m;

    /// <summary>
    /// Reads the same bytes as the other type, which holds only while both structs have identical
    /// size and layout.
    /// </summary>
    public static implicit operator Matrix4x4(Numerics.Matrix4x4 matrix) =>
        Unsafe.As<Numerics.Matrix4x4, Matrix4x4>(ref matrix);

    public static implicit operator Numerics.Matrix4x4(Matrix4x4 matrix) => matrix.m;

    public static bool operator ==(Matrix4x4 a, Matrix4x4 b) => a.m == b.m;

    public static bool operator !=(Matrix4x4 a, Matrix4x4 b) => a.m != b.m;

    public readonly bool Equals(Matrix4x4 other) => m == other.m;

    public override readonly bool Equals(object? other) => other is Matrix4x4 x && m == x.m;

    public override readonly int GetHashCode() => m.GetHashCode();

    public override readonly string ToString() => m.ToString();
}
