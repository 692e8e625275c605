using Stage;

namespace Packer;

/// <summary>The copies in one square of a scatter, merged into one mesh.</summary>
internal sealed class ScatterPatch
{
    private readonly List<Vector3> vertices = [];
    private readonly List<Vector3> normals = [];
    private readonly List<Vector4> uv = [];
    private readonly List<Color32> colors = [];
    private readonly List<List<int>> subMeshes = [];
    private int copies;

    public List<(Vector3 Foot, float Radius)> Trunks { get; } = [];

    public void Add(Mesh mesh, Matrix4x4 place, float brightness)
    {
        copies++;
        int first = vertices.Count;
        for (int i = 0; i < mesh.SubMeshCount; i++)
        {
            if (i == subMeshes.Count)
                subMeshes.Add([]);
            subMeshes[i].AddRange(mesh.GetTriangles(i).Select(index => first + index));
        }
        vertices.AddRange(mesh.Vertices.Select(place.MultiplyPoint3x4));
        normals.AddRange(mesh.Normals.Select(normal => place.MultiplyVector(normal).Normalized));
        uv.AddRange(mesh.Uv);
        colors.AddRange(
            mesh.Colors.Select(color => (Color32)((Color)color * new Color(brightness, brightness, brightness)))
        );
    }

    public Mesh Build()
    {
        Mesh mesh = new()
        {
            Vertices = [.. vertices],
            Normals = [.. normals],
            Uv = [.. uv],
            Colors = [.. colors],
        };
        foreach (var (subMesh, triangles) in subMeshes.Index())
            mesh.SetTriangles([.. triangles], subMesh);
        // With tangents, a copy that stands alone needs no machine code of its own: it is drawn like all meshes that are not
        // merged. In large patches they would only make the download larger.
        if (copies == 1)
            mesh.RecalculateTangents();
        return mesh;
    }
}
