namespace Stage.Graphics;

/// <summary>
/// The skinning matrices of one renderer, from the mesh's bind pose to world space. They are cached until a bone
/// moves, so all sub-meshes, shadow cascades and cameras of a frame share one computation and one upload.
/// </summary>
internal sealed class SkinPose
{
    private Matrix4x4[] matrices = [];
    private (SceneNode Node, int Version)[] sources = [];
    private Matrix4x4[]? bindPoses;

    /// <summary>The generation of the device's buffer and the <see cref="Version"/> of the last upload.</summary>
    public (int Generation, int Version) Uploaded = (-1, -1);
    public int GpuOffset;

    public ReadOnlySpan<Matrix4x4> Matrices => matrices;

    /// <summary>Incremented whenever the matrices change.</summary>
    public int Version { get; private set; }

    /// <summary>Recomputes the matrices of the bones that have moved.</summary>
    /// <param name="fallback">Stands in for bones that are null or destroyed.</param>
    public void Update(SceneNode?[] bones, Matrix4x4[] binds, SceneNode fallback)
    {
        if (matrices.Length != bones.Length || bindPoses != binds)
        {
            matrices = new Matrix4x4[bones.Length];
            sources = new (SceneNode, int)[bones.Length];
            bindPoses = binds;
        }
        bool changed = false;
        for (int i = 0; i < bones.Length; i++)
        {
            SceneNode node = bones[i] == null ? fallback : bones[i]!;
            int version = node.FreshMatrixVersion();
            if (ReferenceEquals(sources[i].Node, node) && sources[i].Version == version)
                continue;
            sources[i] = (node, version);
            matrices[i] = i < binds.Length ? binds[i] * node.LocalToWorld : node.LocalToWorld;
            changed = true;
        }
        if (changed)
            Version++;
    }

    /// <summary>Returns a vertex's position and normal in world space.</summary>
    public (Vector3 Position, Vector3 Normal) Skin(in BoneWeight weights, Vector3 position, Vector3 normal)
    {
        System.Numerics.Matrix4x4 Weighted(int bone, float weight) =>
            (System.Numerics.Matrix4x4)matrices[Math.Min(bone, matrices.Length - 1)] * weight;
        Matrix4x4 blended =
            Weighted(weights.Bone0, weights.Weight0)
            + Weighted(weights.Bone1, weights.Weight1)
            + Weighted(weights.Bone2, weights.Weight2)
            + Weighted(weights.Bone3, weights.Weight3);
        return (blended.MultiplyPoint3x4(position), blended.MultiplyVector(normal).Normalized);
    }
}
