namespace Stage;

// Combining several meshes into one.
public sealed partial class Mesh
{
    /// <summary>Replaces this mesh with the combination of the given meshes.</summary>
    /// <param name="merge">All triangles go into one sub-mesh; otherwise each part keeps its own.</param>
    /// <param name="useMatrices">Moves each part by its transform.</param>
    /// <param name="hasLightmapData">Moves the second texture coordinates to each part's place in the lightmap.</param>
    public void CombineMeshes(
        MeshCombine[] parts,
        bool merge = true,
        bool useMatrices = true,
        bool hasLightmapData = false
    )
    {
        List<Vector3> vertices = [];
        List<Vector3> normals = [];
        List<Vector4> tangents = [];
        List<Vector4> uv = [];
        List<Vector4> uv2 = [];
        List<Vector4> uv3 = [];
        List<Vector4> uv4 = [];
        List<Color32> colors = [];
        List<int[]> triangles = [];
        bool Any(Func<Mesh, int> count) => Array.Exists(parts, p => p.Mesh != null && count(p.Mesh) > 0);
        bool hasNormals = Any(m => m.Normals.Length);
        bool hasTangents = Any(m => m.Tangents.Length);
        bool hasColors = Any(m => m.Colors.Length);
        bool hasUv = Any(m => m.Uv.Length);
        bool hasUv2 = Any(m => m.Uv2.Length);
        bool hasUv3 = Any(m => m.Uv3.Length);
        bool hasUv4 = Any(m => m.Uv4.Length);
        // An attribute that only some parts have is filled with a default, so that the arrays stay aligned.
        static void Add<T>(List<T> into, T[] from, int count, bool wanted, T missing, Func<T, T> change)
        {
            if (wanted)
                for (int i = 0; i < count; i++)
                    into.Add(i < from.Length ? change(from[i]) : missing);
        }
        foreach (MeshCombine part in parts)
        {
            if (part.Mesh == null)
                continue;
            Mesh mesh = part.Mesh;
            int first = vertices.Count;
            int count = mesh.VertexCount;
            Matrix4x4 to = useMatrices ? part.Transform : Matrix4x4.Identity;
            Matrix4x4 forNormals = to.Inverse.Transposed;
            Vector4 st = part.LightmapScaleOffset;
            bool isMirrored = to.Determinant < 0f;
            Vector4 Turned(Vector4 tangent)
            {
                Vector3 along = to.MultiplyVector(new(tangent.X, tangent.Y, tangent.Z)).Normalized;
                return new(along.X, along.Y, along.Z, isMirrored ? -tangent.W : tangent.W);
            }
            Add(vertices, mesh.Vertices, count, true, default, to.MultiplyPoint3x4);
            Add(normals, mesh.Normals, count, hasNormals, Vector3.Up, n => forNormals.MultiplyVector(n).Normalized);
            Add(tangents, mesh.Tangents, count, hasTangents, new(1, 0, 0, -1), Turned);
            Add(colors, mesh.Colors, count, hasColors, new(255, 255, 255, 255), c => c);
            Add(uv, mesh.Uv, count, hasUv, default, u => u);
            Add(
                uv2,
                mesh.Uv2,
                count,
                hasUv2,
                default,
                u => hasLightmapData ? new(u.X * st.X + st.Z, u.Y * st.Y + st.W, u.Z, u.W) : u
            );
            Add(uv3, mesh.Uv3, count, hasUv3, default, u => u);
            Add(uv4, mesh.Uv4, count, hasUv4, default, u => u);
            int[] indices = Array.ConvertAll(
                mesh.GetTriangles(Math.Clamp(part.SubMeshIndex, 0, mesh.SubMeshCount - 1)),
                i => i + first
            );
            if (isMirrored)
                Array.Reverse(indices); // restores the winding order of a mirrored part
            triangles.Add(indices);
        }
        Clear();
        Vertices = [.. vertices];
        Normals = [.. normals];
        Tangents = [.. tangents];
        Colors = [.. colors];
        Uv = [.. uv];
        Uv2 = [.. uv2];
        Uv3 = [.. uv3];
        Uv4 = [.. uv4];
        if (merge)
            triangles =
            [
                [.. triangles.SelectMany(t => t)],
            ];
        for (int i = 0; i < triangles.Count; i++)
            SetTriangles(triangles[i], i);
    }
}
