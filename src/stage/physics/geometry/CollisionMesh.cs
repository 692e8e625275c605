using System.Runtime.CompilerServices;

namespace Stage.Collisions;

/// <summary>A copy of a mesh's triangles with a tree over them, shared by all colliders of that mesh.</summary>
internal sealed class CollisionMesh
{
    [PerProcess]
    private static readonly ConditionalWeakTable<Mesh, CollisionMesh> Cache = [];

    private readonly int version;
    private readonly Vector3[] vertices;
    private readonly Vector2[] uv;
    private readonly int[] indices;

    private CollisionMesh(Mesh mesh)
    {
        version = mesh.Version;
        vertices = [.. mesh.Vertices];
        uv = mesh.Uv.Length == vertices.Length ? Array.ConvertAll(mesh.Uv, v => new Vector2(v.X, v.Y)) : [];
        indices = [.. Enumerable.Range(0, mesh.SubMeshCount).SelectMany(mesh.GetTriangles)];
        List<(int, Bounds)> items = new(TriangleCount);
        for (int triangle = 0; triangle < TriangleCount; triangle++)
            if (IsValid(triangle * 3) && IsValid(triangle * 3 + 1) && IsValid(triangle * 3 + 2))
            {
                ConvexShape shape = GetTriangle(triangle, Matrix4x4.Identity);
                if (shape.FaceNormal != Vector3.Zero)
                    items.Add((triangle, shape.Bounds));
            }
        Tree = new(System.Runtime.InteropServices.CollectionsMarshal.AsSpan(items));
    }

    /// <summary>
    /// The triangles by their index in the mesh. Degenerate ones and those with bad indices are left out.
    /// </summary>
    public BoxTree Tree { get; }

    public int TriangleCount => indices.Length / 3;

    /// <summary>The mean of the distinct vertices, and the vertices relative to it.</summary>
    public (Vector3 Center, Vector3[] Points) Hull
    {
        get
        {
            if (field.Points is not null)
                return field;
            Vector3[] points = [.. vertices.Where(vertex => vertex.InRange()).Distinct()];
            Vector3 center = points.Aggregate(Vector3.Zero, (sum, point) => sum + point) / points.Length;
            return field = (center, Array.ConvertAll(points, point => point - center));
        }
    }

    public static CollisionMesh Of(Mesh mesh)
    {
        if (!Cache.TryGetValue(mesh, out CollisionMesh? cached) || cached.version != mesh.Version)
            Cache.AddOrUpdate(mesh, cached = new(mesh));
        return cached;
    }

    public ConvexShape GetTriangle(int triangle, in Matrix4x4 toWorld) =>
        ConvexShape.Triangle(
            toWorld.MultiplyPoint3x4(vertices[indices[triangle * 3]]),
            toWorld.MultiplyPoint3x4(vertices[indices[triangle * 3 + 1]]),
            toWorld.MultiplyPoint3x4(vertices[indices[triangle * 3 + 2]]),
            triangle
        );

    public Vector2 GetUv(int triangle, Vector2 barycentric) =>
        uv.Length == 0
            ? default
            : uv[indices[triangle * 3]] * (1f - barycentric.X - barycentric.Y)
                + uv[indices[triangle * 3 + 1]] * barycentric.X
                + uv[indices[triangle * 3 + 2]] * barycentric.Y;

    private bool IsValid(int corner) => (uint)indices[corner] < vertices.Length && vertices[indices[corner]].InRange();
}
