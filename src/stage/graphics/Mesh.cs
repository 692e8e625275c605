namespace Stage;

/// <summary>Triangles in memory, copied to the GPU when drawn. Front faces run clockwise as seen.</summary>
public sealed class Mesh : StageObject
{
    public Vector3[] Vertices { get; set; } = [];
    public Vector3[] Normals { get; set; } = [];
    public Vector4[] Tangents { get; set; } = [];
    public Color32[] Colors { get; set; } = [];
    public Vector4[] Uv { get; set; } = [];
    public Vector4[] Uv2 { get; set; } = [];
    /// <summary>The first sub-mesh.</summary>
    public int[] Triangles { get => GetTriangles(0); set => SetTriangles(value, 0); }
    public int SubMeshCount { get; set; } = 1;
    public Bounds Bounds { get; set; }

    public int[] GetTriangles(int subMesh) => throw new NotImplementedException();
    public void SetTriangles(int[] indices, int subMesh) => throw new NotImplementedException();
    public void RecalculateBounds() => throw new NotImplementedException();
    public void RecalculateNormals() => throw new NotImplementedException();
    public void Clear() => throw new NotImplementedException();
}
