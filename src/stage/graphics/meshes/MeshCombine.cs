namespace Stage;

/// <summary>One input of <see cref="Mesh.CombineMeshes"/>: a sub-mesh and its transform.</summary>
public struct MeshCombine()
{
    public Mesh? Mesh { get; set; }
    public int SubMeshIndex { get; set; }
    public Matrix4x4 Transform { get; set; } = Matrix4x4.Identity;

    /// <summary>Where the part lies in the lightmap: scale in x and y, offset in z and w.</summary>
    public Vector4 LightmapScaleOffset { get; set; } = new(1, 1, 0, 0);
    public Vector4 RealtimeLightmapScaleOffset { get; set; } = new(1, 1, 0, 0);
}
