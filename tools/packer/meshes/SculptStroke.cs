using Stage;

namespace Packer;

/// <summary>Deforms the vertices around a point of a mesh, fully at the point and not at all at the radius.</summary>
[Serializable]
public sealed class SculptStroke
{
    private const float Probe = 0.001f;

    /// <summary>The centre, relative to the bone if there is one.</summary>
    public Vector3 At;
    public string? Bone;
    public float Radius = 0.1f;
    public Vector3 Move;

    /// <summary>Factors on the distance from the centre.</summary>
    public Vector3 Scale = Vector3.One;

    /// <summary>Also deforms the other side, mirrored in x.</summary>
    public bool Mirror;

    /// <param name="origin">The bone's position in the mesh.</param>
    internal Corner Apply(Corner corner, Vector3 origin)
    {
        if (corner.Normal == Vector3.Zero || Shift(corner.Position, origin) == Vector3.Zero)
            return corner;
        // Two points beside the vertex, in its tangent plane, give the deformed normal.
        Vector3 any = MathF.Abs(corner.Normal.Y) < 0.9f ? Vector3.Up : Vector3.Right;
        Vector3 across = Vector3.Cross(corner.Normal, any).Normalized;
        Vector3 position = Moved(corner.Position);
        Vector3 first = Moved(corner.Position + across * Probe) - position;
        Vector3 second = Moved(corner.Position + Vector3.Cross(corner.Normal, across) * Probe) - position;
        return corner with { Position = position, Normal = Vector3.Cross(first / Probe, second / Probe).Normalized };

        Vector3 Moved(Vector3 point) => point + Shift(point, origin);
    }

    private Vector3 Shift(Vector3 point, Vector3 origin)
    {
        Vector3 shift = OneSide(point);
        return Mirror ? shift + Flipped(OneSide(Flipped(point))) : shift;

        static Vector3 Flipped(Vector3 v) => v with { X = -v.X };

        Vector3 OneSide(Vector3 at)
        {
            Vector3 offset = at - origin - At;
            float nearness = Maths.Clamp01(1f - offset.Length / MathF.Max(Radius, Probe));
            return (Move + Vector3.Scale(offset, Scale) - offset) * (nearness * nearness * (3f - 2f * nearness));
        }
    }
}
