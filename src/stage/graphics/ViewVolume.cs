/*
 * Derives six planes from a world-to-clip matrix and tests boxes against them.
 */
namespace Stage.Graphics;

/// <summary>The six planes around what a camera sees; their normals point inwards.</summary>
internal readonly struct ViewVolume
{
    private readonly Vector4[] planes;

    public ViewVolume(Matrix4x4 worldToClip)
    {
        Vector4 column(int i) => new(worldToClip[0, i], worldToClip[1, i], worldToClip[2, i], worldToClip[3, i]);
        Vector4 x = column(0), y = column(1), z = column(2), w = column(3);
        // A visible point has x, y and z between -w and w, so each sum or difference is at least
        // zero inside. Lengths are not normalised, as Touches needs only the sign.
        planes = [w + x, w - x, w + y, w - y, w + z, w - z];
    }

    public bool Touches(in Bounds box)
    {
        foreach (Vector4 p in planes)
        {
            // The value at the box's corner farthest inwards; if even that is negative, the whole
            // box is outside.
            float nearest = p.X * box.Center.X + p.Y * box.Center.Y + p.Z * box.Center.Z + p.W
                + MathF.Abs(p.X) * box.Extents.X + MathF.Abs(p.Y) * box.Extents.Y + MathF.Abs(p.Z) * box.Extents.Z;
            if (nearest < 0f) return false;
        }
        return true;
    }

    /// <summary>Left, right, bottom, top, near, far.</summary>
    public Plane[] Planes => Array.ConvertAll(planes, p => new Vector3(p.X, p.Y, p.Z) is var normal && normal.Length is var length ? new Plane(normal / length, p.W / length) : default);
}
