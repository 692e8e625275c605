/*
 * Turns random numbers into positions and normals on a mesh, moved by a skin pose if one is given.
 * OnSurface has Measure rebuild the area table when the mesh or its version changes, picks a
 * triangle from it and blends the corners that AtVertex returns. Areas come from the unposed
 * vertices, so a pose does not change how often a triangle is picked.
 */
using Stage.Graphics;

namespace Stage.Particles;

/// <summary>
/// Picks random points on a mesh. It caches the triangles' areas, so that large ones are picked more often.
/// </summary>
internal sealed class MeshSampler
{
    private readonly List<(int A, int B, int C)> triangles = [];
    /// <summary>
    /// Running totals, index for index with the triangles, so they ascend as the binary search
    /// requires.
    /// </summary>
    private readonly List<float> cumulativeAreas = [];
    private Mesh? measured;
    private int version;

    public static (Vector3 Position, Vector3 Normal) AtVertex(Mesh mesh, SkinPose? pose, int index)
    {
        Vector3 position = mesh.Vertices[index];
        Vector3 normal = index < mesh.Normals.Length ? mesh.Normals[index] : position.Normalized;
        return pose is null ? (position, normal) : pose.Skin(mesh.BoneWeights[index], position, normal);
    }

    public (Vector3 Position, Vector3 Normal) OnSurface(Mesh mesh, SkinPose? pose, ref ParticleRandom random)
    {
        if (measured != mesh || version != mesh.Version)
            Measure(mesh);
        if (triangles.Count == 0)
            return AtVertex(mesh, pose, random.Next(mesh.VertexCount));

        // With totals 2 and 5, a draw of 0.6 seeks 3; the complement of the failed search is 1,
        // the second triangle.
        int found = cumulativeAreas.BinarySearch(random.Next() * cumulativeAreas[^1]);
        var triangle = triangles[Math.Min(found < 0 ? ~found : found, triangles.Count - 1)];
        var a = AtVertex(mesh, pose, triangle.A);
        var b = AtVertex(mesh, pose, triangle.B);
        var c = AtVertex(mesh, pose, triangle.C);
        var (u, v) = (random.Next(), random.Next());
        // Mirrors pairs beyond the diagonal back into the triangle, which keeps the spread even:
        // 0.9 and 0.4 become 0.1 and 0.6.
        if (u + v > 1f)
            (u, v) = (1f - u, 1f - v);
        float w = 1f - u - v;
        return (
            a.Position * w + b.Position * u + c.Position * v,
            (a.Normal * w + b.Normal * u + c.Normal * v).Normalized
        );
    }

    private void Measure(Mesh mesh)
    {
        (measured, version) = (mesh, mesh.Version);
        triangles.Clear();
        cumulativeAreas.Clear();
        Vector3[] vertices = mesh.Vertices;
        float total = 0f;
        for (int subMesh = 0; subMesh < mesh.SubMeshCount; subMesh++)
        {
            int[] indices = mesh.GetTriangles(subMesh);
            // One index outside the vertices excludes the whole submesh; if no triangles remain,
            // OnSurface picks vertices.
            if (indices.AsSpan().ContainsAnyExceptInRange(0, vertices.Length - 1))
                continue;
            for (int i = 0; i + 2 < indices.Length; i += 3)
            {
                var (a, b, c) = (indices[i], indices[i + 1], indices[i + 2]);
                // The cross product's length is twice the area, which is enough because only
                // proportions matter.
                total += Vector3.Cross(vertices[b] - vertices[a], vertices[c] - vertices[a]).Length;
                triangles.Add((a, b, c));
                cumulativeAreas.Add(total);
            }
        }
    }
}
