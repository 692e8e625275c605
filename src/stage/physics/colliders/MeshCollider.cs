using Stage.Collisions;

namespace Stage;

/// <summary>
/// The triangles of a mesh, or its convex hull. Triangles are a surface with a front and no inside, and a body that has
/// only these collides with nothing by itself.
/// </summary>
public sealed class MeshCollider : Collider
{
    private CollisionMesh? triangles;
    private Matrix4x4 toWorld;
    private Matrix4x4 toLocal;
    private bool isMirrored;

    /// <summary>
    /// The mesh is read when it is assigned and when the collider is enabled: assign it again after changing it. A
    /// collider that is created without one takes that of the object's <see cref="MeshFilter"/>.
    /// </summary>
    public Mesh? SharedMesh
    {
        get;
        set
        {
            Change(ref field, value);
            if (TakesPart)
                ReadMesh();
        }
    }

    public bool Convex
    {
        get;
        set => Change(ref field, value);
    }

    /// <summary>Stored for scripts. Every mesh is prepared in the same way, whatever this says.</summary>
    public MeshCooking CookingOptions { get; set; } = MeshCooking.Everything;

    protected override void WhenCreated()
    {
        if (SharedMesh == null && Owner.TryGetComponent(out MeshFilter? filter))
            SharedMesh = filter.SharedMesh;
    }

    protected override void WhenEnabled() => ReadMesh();

    private void ReadMesh() => triangles = SharedMesh != null ? CollisionMesh.Of(SharedMesh) : null;

    internal override bool Place(ColliderProxy proxy)
    {
        toWorld = ToWorld;
        if (triangles is null || triangles.Tree.IsEmpty || !(MathF.Abs(toWorld.Determinant) > 1e-15f))
            return false;
        if (Convex)
            return proxy.SetShape(
                new(
                    ShapeKind.Hull,
                    toWorld.MultiplyPoint3x4(triangles.Hull.Center),
                    toWorld.MultiplyVector(Vector3.Right),
                    toWorld.MultiplyVector(Vector3.Up),
                    toWorld.MultiplyVector(Vector3.Forward),
                    Points: triangles.Hull.Points
                )
            );
        toLocal = toWorld.Inverse;
        isMirrored = toWorld.Determinant < 0f;
        return proxy.SetTriangles(triangles.Tree.Bounds.Transformed(toWorld));
    }

    internal override void CollectTriangles(in SweptBox volume, List<ConvexShape> into)
    {
        SweptBox local = volume.Transformed(toLocal);
        for (int cursor = 0; triangles!.Tree.FindNext(local, ref cursor, out int index); )
        {
            ConvexShape triangle = triangles.GetTriangle(index, toWorld);
            into.Add(isMirrored ? triangle with { U = triangle.V, V = triangle.U } : triangle);
        }
    }

    internal override Vector2 GetTextureCoord(int triangle, Vector3 point) =>
        triangles!.GetUv(triangle, triangles.GetTriangle(triangle, toWorld).Barycentric(point));
}

/// <summary>The steps with which a mesh is prepared for collision.</summary>
[Flags]
public enum MeshCooking
{
    None = 0,
    BuildTree = 2,
    DropDegenerateTriangles = 4,
    WeldVertices = 8,
    Everything = BuildTree | DropDegenerateTriangles | WeldVertices,
}
