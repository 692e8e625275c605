using Stage.Graphics;

namespace Stage;

/// <summary>Draws a mesh deformed by blend shapes and bones.</summary>
public sealed class SkinnedRenderer : Renderer
{
    private float[] weights = [];
    private Matrix4x4[] pose = [];
    private Mesh? shaped;
    private int shapedVersion = -1;

    public Mesh? SharedMesh
    {
        get;
        set => (field, shapedVersion) = (value, -1);
    }
    public SceneNode?[] Bones
    {
        get;
        set => field = value ?? [];
    } = [];

    /// <summary>What <see cref="LocalBounds"/> moves with; none: the object itself.</summary>
    public SceneNode? RootBone { get; set; }

    /// <summary>Holds every pose. Without a size the mesh's own box counts.</summary>
    public Bounds LocalBounds { get; set; }

    public override Bounds Bounds
    {
        get
        {
            if (LocalBounds.Extents == Vector3.Zero && SharedMesh != null)
                return SharedMesh.Bounds.Transformed(Node.LocalToWorld);
            return LocalBounds.Transformed((RootBone == null ? Node : RootBone).LocalToWorld);
        }
    }

    /// <summary>Returns a blend shape's weight, from 0 to 100. It is 0 for a shape that does not exist.</summary>
    public float GetBlendShapeWeight(int shape) => (uint)shape < (uint)weights.Length ? weights[shape] : 0f;

    public void SetBlendShapeWeight(int shape, float weight)
    {
        if (SharedMesh == null || (uint)shape >= (uint)SharedMesh.BlendShapes.Length)
            return;
        if (weights.Length < SharedMesh.BlendShapes.Length)
            Array.Resize(ref weights, SharedMesh.BlendShapes.Length);
        if (weights[shape] == weight)
            return;
        weights[shape] = weight;
        shapedVersion = -1;
    }

    internal override bool Fill(ref DrawCall call, Camera? camera)
    {
        if (SharedMesh == null)
            return false;
        call.Mesh = Shaped();
        call.Matrix = Node.LocalToWorld;
        if (Bones.Length > 0 && (SharedMesh.BoneWeights.Length > 0 || !SharedMesh.IsReadable))
            call.Bones = Pose();
        return true;
    }

    /// <summary>For each bone the way from the mesh as bound into the world.</summary>
    private Matrix4x4[] Pose()
    {
        if (pose.Length != Bones.Length)
            pose = new Matrix4x4[Bones.Length];
        Matrix4x4[] binds = SharedMesh!.BindPoses;
        for (int i = 0; i < pose.Length; i++)
        {
            SceneNode? bone = Bones[i];
            Matrix4x4 now = bone == null ? Node.LocalToWorld : bone.LocalToWorld;
            pose[i] = i < binds.Length ? binds[i] * now : now;
        }
        return pose;
    }

    /// <summary>The mesh with its blend shapes, made anew when a weight changes.</summary>
    private Mesh Shaped()
    {
        Mesh mesh = SharedMesh!;
        if (!weights.AsSpan().ContainsAnyExcept(0f) || !mesh.IsReadable)
            return mesh;
        if (shaped != null && shapedVersion == mesh.Version)
            return shaped;
        if (shaped != null)
            DestroyNow(shaped);
        shaped = mesh.Copy();
        Vector3[] vertices = shaped.Vertices;
        Vector3[] normals = shaped.Normals;
        for (int shape = 0; shape < weights.Length && shape < mesh.BlendShapes.Length; shape++)
        {
            if (weights[shape] == 0f)
                continue;
            BlendShape by = mesh.BlendShapes[shape];
            float share = weights[shape] / 100f;
            for (int i = 0; i < vertices.Length && i < by.Vertices.Length; i++)
                vertices[i] += by.Vertices[i] * share;
            for (int i = 0; i < normals.Length && i < by.Normals.Length; i++)
                normals[i] = (normals[i] + by.Normals[i] * share).Normalized;
        }
        shapedVersion = mesh.Version;
        return shaped;
    }

    /// <summary>Writes the current pose as a static mesh in the object's local space.</summary>
    public void BakeMesh(Mesh into)
    {
        into.Clear();
        if (SharedMesh == null)
            return;
        Mesh source = Shaped();
        Vector3[] vertices = [.. source.Vertices];
        Vector3[] normals = [.. source.Normals];
        if (Bones.Length > 0 && source.BoneWeights.Length == vertices.Length)
        {
            Matrix4x4 back = Node.WorldToLocal;
            Matrix4x4[] toLocal = Array.ConvertAll(Pose(), m => m * back);
            for (int i = 0; i < vertices.Length; i++)
            {
                BoneWeight w = source.BoneWeights[i];
                Vector3 blend(Vector3 v, Func<Matrix4x4, Vector3, Vector3> by) =>
                    by(toLocal[w.Bone0], v) * w.Weight0
                    + by(toLocal[w.Bone1], v) * w.Weight1
                    + by(toLocal[w.Bone2], v) * w.Weight2
                    + by(toLocal[w.Bone3], v) * w.Weight3;
                vertices[i] = blend(vertices[i], static (m, v) => m.MultiplyPoint3x4(v));
                if (normals.Length > i)
                    normals[i] = blend(normals[i], static (m, v) => m.MultiplyVector(v)).Normalized;
            }
        }
        into.Vertices = vertices;
        into.Normals = normals;
        into.Tangents = [.. source.Tangents];
        into.Colors = [.. source.Colors];
        into.Uv = [.. source.Uv];
        into.Uv2 = [.. source.Uv2];
        into.SubMeshCount = source.SubMeshCount;
        for (int i = 0; i < source.SubMeshCount; i++)
            into.SetTriangles([.. source.GetTriangles(i)], i);
    }

    internal override void Released()
    {
        if (shaped != null)
            DestroyNow(shaped);
    }
}
