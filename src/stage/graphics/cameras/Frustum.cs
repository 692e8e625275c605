using System.Runtime.Intrinsics;

namespace Stage.Graphics;

/// <summary>The six planes of a view frustum. Their normals point inwards.</summary>
internal readonly struct Frustum
{
    // One SIMD lane per plane, so that a box is tested against all six at once.
    private readonly Vector256<float> x;
    private readonly Vector256<float> y;
    private readonly Vector256<float> z;
    private readonly Vector256<float> w;

    public Frustum(Matrix4x4 worldToClip)
    {
        Vector256<float> Row(int i)
        {
            float sideways = worldToClip[i, 0];
            float up = worldToClip[i, 1];
            float depth = worldToClip[i, 2];
            float limit = worldToClip[i, 3];
            return Vector256.Create(
                limit + sideways,
                limit - sideways,
                limit + up,
                limit - up,
                limit + depth,
                limit - depth,
                0f,
                0f
            );
        }
        (x, y, z, w) = (Row(0), Row(1), Row(2), Row(3));
    }

    public bool Intersects(in Bounds box) => !Vector256.LessThanAny(Inside(box), Vector256<float>.Zero);

    /// <summary>True if the box intersects the frustum anywhere while it is swept along a vector.</summary>
    public bool Intersects(in Bounds box, Vector3 sweep) =>
        !Vector256.LessThanAny(
            Inside(box) + Vector256.Max(x * sweep.X + y * sweep.Y + z * sweep.Z, Vector256<float>.Zero),
            Vector256<float>.Zero
        );

    /// <summary>Returns, for each plane, how far the box extends to its inner side.</summary>
    private Vector256<float> Inside(in Bounds box) =>
        x * box.Center.X
        + y * box.Center.Y
        + z * box.Center.Z
        + w
        + Vector256.Abs(x) * box.Extents.X
        + Vector256.Abs(y) * box.Extents.Y
        + Vector256.Abs(z) * box.Extents.Z;

    /// <summary>The planes in the order left, right, bottom, top, near, far.</summary>
    public Plane[] Planes
    {
        get
        {
            Plane[] planes = new Plane[6];
            for (int i = 0; i < planes.Length; i++)
            {
                Vector3 normal = new(x[i], y[i], z[i]);
                planes[i] = new(normal / normal.Length, w[i] / normal.Length);
            }
            return planes;
        }
    }
}
