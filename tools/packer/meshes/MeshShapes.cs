using Stage;

namespace Packer;

/// <summary>The primitives that meshes are built from.</summary>
public enum ShapeKind
{
    Box,

    /// <summary>A roof: its ridge runs along z.</summary>
    Prism,
    Cylinder,
    Cone,
    Sphere,

    /// <summary>Stands upright, with the x of its size as the diameter.</summary>
    Capsule,

    /// <summary>Flat on the ground, seen from above.</summary>
    Plane,

    /// <summary>A smooth tube through a chain of bones, which bends with them.</summary>
    Limb,
}

/// <summary>One primitive of a mesh, as an author describes it.</summary>
[Serializable]
public sealed class MeshShape
{
    public ShapeKind Shape;
    public Vector3 Size = Vector3.One;

    /// <summary>The centre of the shape's base, which is also its pivot.</summary>
    public Vector3 Position;
    public Quaternion Rotation = Quaternion.Identity;
    public Color Color = Color.White;

    /// <summary>The colour at the base, if it differs from the colour at the top.</summary>
    public Color? Foot;

    /// <summary>The width of the top of a box or cylinder, relative to its base.</summary>
    public float Taper = 1f;

    /// <summary>The number of segments around a round shape.</summary>
    public int Sides = 20;

    /// <summary>Edges up to this many degrees are smoothed; 0 shows every face.</summary>
    public float Smooth = 50f;

    /// <summary>The random displacement of vertices relative to the size, for foliage and rocks.</summary>
    public float Rough;

    /// <summary>The sub-mesh, and so the renderer's material.</summary>
    public int Material;

    /// <summary>The name by which blend shapes change it.</summary>
    public string Name = "";

    /// <summary>
    /// The bone that it moves with rigidly. Its position and rotation are then relative to that bone.
    /// </summary>
    public string? Bone;

    /// <summary>Adds a copy mirrored in x, bound to the bones of the other side.</summary>
    public bool Mirror;

    /// <summary>The bones at the joints of a limb. With offsets, a bone may be named several times.</summary>
    /// <remarks>Without them, all joints belong to <see cref="Bone"/>.</remarks>
    public string[] Along = [];

    /// <summary>A limb's diameter at each joint.</summary>
    public float[] Widths = [];

    /// <summary>A limb's diameter from front to back at each joint, where that differs from the width.</summary>
    public float[]? Depths;

    /// <summary>The position of each joint of a limb relative to its bone.</summary>
    public Vector3[]? Offsets;

    /// <summary>How far the ends of a limb bulge: 1 is a half sphere and 0 is flat.</summary>
    public float Roundness = 1f;

    /// <summary>The segments of a limb from one joint to the next.</summary>
    public int Rings = 6;

    /// <summary>The direction in which a limb's depth is measured at its first joint.</summary>
    public Vector3? Front;

    /// <summary>
    /// Bones, left and right, that the shape follows more and more from their height down, as a skirt does.
    /// </summary>
    public string[] Drape = [];

    /// <summary>One texture coordinate for the whole shape, which so takes one colour of a palette or mask.</summary>
    public Vector2? Swatch;

    /// <summary>
    /// Projects the texture onto the shape's front: its left, bottom, width and height, relative to the bone. The back
    /// keeps the <see cref="Swatch"/>.
    /// </summary>
    public Vector4? Project;

    /// <summary>Deforms this shape alone, before it is mirrored.</summary>
    public SculptStroke[] Sculpt = [];

    /// <summary>The line in the source, for errors.</summary>
    internal int Line;
}

/// <summary>Generates the faces of the rigid shapes.</summary>
internal static class MeshShapes
{
    /// <summary>
    /// The placed faces, with normals smoothed over gentle edges. Those without area have zero normals.
    /// </summary>
    public static IEnumerable<Corner[]> Faces(MeshShape shape)
    {
        List<Vector3[]> faces =
        [
            .. Outline(shape)
                .Select(face => Array.ConvertAll(face, p => Vector3.Scale(Rough(p, shape.Rough), shape.Size))),
        ];
        List<Vector3> normals = [.. faces.Select(Normal)];
        ILookup<(int, int, int), int> around = faces
            .SelectMany((face, i) => face.Select(p => (Key: Place(p), i)))
            .ToLookup(x => x.Key, x => x.i);
        float gentle = MathF.Cos(shape.Smooth * Maths.DegToRad) - 0.001f;
        for (int i = 0; i < faces.Count; i++)
        {
            Vector3 own = normals[i].Normalized;
            yield return Array.ConvertAll(
                faces[i],
                p =>
                {
                    Vector3 normal = own;
                    if (shape.Smooth > 0f && own != Vector3.Zero)
                        normal = around[Place(p)]
                            .Distinct()
                            .Where(other => Vector3.Dot(normals[other].Normalized, own) >= gentle)
                            .Aggregate(Vector3.Zero, (sum, other) => sum + normals[other])
                            .Normalized;
                    Color color = shape.Foot is { } foot
                        ? Color.Lerp(foot, shape.Color, shape.Size.Y == 0f ? 1f : p.Y / shape.Size.Y)
                        : shape.Color;
                    return new Corner(shape.Position + shape.Rotation * p, shape.Rotation * normal, Uv(p, own), color);
                }
            );
        }
    }

    private static (int, int, int) Place(Vector3 p) =>
        ((int)MathF.Round(p.X * 4096f), (int)MathF.Round(p.Y * 4096f), (int)MathF.Round(p.Z * 4096f));

    /// <summary>Returns the face's normal, with a length proportional to its area.</summary>
    private static Vector3 Normal(Vector3[] face)
    {
        Vector3 sum = Vector3.Zero;
        for (int i = 2; i < face.Length; i++)
            sum += Vector3.Cross(face[i - 1] - face[0], face[i] - face[0]);
        return sum * 10_000f; // In square centimetres, since a very short vector normalizes to zero.
    }

    /// <summary>A texture covers one unit, upright on walls.</summary>
    private static Vector4 Uv(Vector3 p, Vector3 normal)
    {
        float x = MathF.Abs(normal.X);
        float y = MathF.Abs(normal.Y);
        float z = MathF.Abs(normal.Z);
        if (y >= x && y >= z)
            return new(p.X, p.Z, 0, 0);
        return x >= z ? new(p.Z * MathF.Sign(normal.X), p.Y, 0, 0) : new(-p.X * MathF.Sign(normal.Z), p.Y, 0, 0);
    }

    /// <summary>Equal points get the same displacement, so that faces stay joined.</summary>
    private static Vector3 Rough(Vector3 p, float amount)
    {
        if (amount == 0f)
            return p;
        var (x, y, z) = Place(p);
        float Wander(int seed)
        {
            uint h = (uint)(x * 73856093 ^ y * 19349663 ^ z * 83492791 ^ seed * 668265263);
            h = (h ^ h >> 15) * 2246822519u;
            return ((h ^ h >> 13) & 0xffff) / 32767.5f - 1f;
        }
        return p + new Vector3(Wander(1), Wander(2), Wander(3)) * (amount * 0.5f);
    }

    /// <summary>
    /// The faces of a shape one unit wide and high that stands on the origin, clockwise as seen from outside.
    /// </summary>
    private static IEnumerable<Vector3[]> Outline(MeshShape shape)
    {
        float top = shape.Taper * 0.5f;
        int rings = Math.Max(4, shape.Sides / 2);
        return shape.Shape switch
        {
            ShapeKind.Plane =>
            [
                [new(-0.5f, 0, -0.5f), new(-0.5f, 0, 0.5f), new(0.5f, 0, 0.5f), new(0.5f, 0, -0.5f)],
            ],
            ShapeKind.Box => Hull(top, top),
            ShapeKind.Prism => Hull(0f, 0.5f),
            ShapeKind.Cylinder => Turned(shape.Sides, [new(0, 0), new(0.5f, 0), new(top, 1), new(0, 1)]),
            ShapeKind.Cone => Turned(shape.Sides, [new(0, 0), new(0.5f, 0), new(0, 1)]),
            ShapeKind.Sphere => Turned(shape.Sides, Arc(rings, 0f, 180f, 0.5f, 0.5f)),
            _ => Turned(shape.Sides, Capsule(rings / 2 + 1, shape.Size)),
        };
    }

    /// <summary>A square foot with a top of another size. Faces without area are left out later.</summary>
    private static IEnumerable<Vector3[]> Hull(float x, float z)
    {
        Vector3[] low = [new(-0.5f, 0, -0.5f), new(-0.5f, 0, 0.5f), new(0.5f, 0, 0.5f), new(0.5f, 0, -0.5f)];
        Vector3[] high = [new(-x, 1, -z), new(-x, 1, z), new(x, 1, z), new(x, 1, -z)];
        yield return [low[3], low[2], low[1], low[0]];
        yield return high;
        for (int i = 0; i < 4; i++)
            yield return [low[(i + 1) % 4], high[(i + 1) % 4], high[i], low[i]];
    }

    /// <summary>
    /// Revolves a profile of (radius, height) points, ordered from the lowest up, around the y axis.
    /// </summary>
    private static IEnumerable<Vector3[]> Turned(int sides, Vector2[] line)
    {
        Vector3 At(Vector2 p, int side)
        {
            float angle = side % sides * 2f * MathF.PI / sides;
            return new(MathF.Cos(angle) * p.X, p.Y, MathF.Sin(angle) * p.X);
        }
        for (int i = 1; i < line.Length; i++)
        for (int side = 0; side < sides; side++)
            yield return [At(line[i - 1], side), At(line[i], side), At(line[i], side + 1), At(line[i - 1], side + 1)];
    }

    private static Vector2[] Arc(int steps, float from, float to, float middle, float height) =>
        [
            .. Enumerable
                .Range(0, steps + 1)
                .Select(i =>
                {
                    float angle = (from + (to - from) * i / steps) * Maths.DegToRad;
                    return new Vector2(MathF.Max(0f, MathF.Sin(angle)) * 0.5f, middle - MathF.Cos(angle) * height);
                }),
        ];

    private static Vector2[] Capsule(int steps, Vector3 size)
    {
        float end = MathF.Min(0.5f, size.X * 0.5f / size.Y);
        return [.. Arc(steps, 0f, 90f, end, end), .. Arc(steps, 90f, 180f, 1f - end, end)];
    }
}
