using Stage.Graphics;

namespace Stage;

/// <summary>Draws a mesh deformed by blend shapes and bones.</summary>
public sealed partial class SkinnedRenderer : Renderer
{
    private float[] weights = [];
    private readonly SkinPose pose = new();
    private Mesh? shaped;
    private int shapedVersion = -1;
    private bool weightsChanged;

    public Mesh? SharedMesh
    {
        get;
        set => (field, shapedVersion) = (value, -1);
    }

    /// <summary>While this is empty, the bones are looked up by the mesh's <see cref="Mesh.BoneNames"/>.</summary>
    public SceneNode?[] Bones
    {
        get => field.Length > 0 ? field : field = FindBones();
        set => field = value ?? [];
    } = [];

    /// <summary>The node that <see cref="LocalBounds"/> moves with, or null for the object itself.</summary>
    public SceneNode? RootBone { get; set; }

    /// <summary>A box that holds every pose. If it has no size, the bounds are computed from the bones.</summary>
    public Bounds LocalBounds { get; set; }

    /// <summary>The weights of all blend shapes, for content and clones. It must be set after the mesh.</summary>
    [Authored]
    internal float[] BlendShapeWeights
    {
        get => [.. weights];
        set
        {
            for (int shape = 0; shape < value.Length; shape++)
                SetBlendShapeWeight(shape, value[shape]);
        }
    }

    public override Bounds Bounds
    {
        get
        {
            if (LocalBounds.Extents == Vector3.Zero && SharedMesh != null)
                return PosedBounds(SharedMesh);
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
        weightsChanged = true;
    }

    internal override int SubMeshCount => SharedMesh == null ? 1 : SharedMesh.SubMeshCount;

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

    /// <summary>Returns the up-to-date skinning matrices. There must be a mesh.</summary>
    internal SkinPose Pose()
    {
        pose.Update(Bones, SharedMesh!.BindPoses, Node);
        return pose;
    }

    /// <summary>
    /// Returns the mesh with its blend shapes applied. The copy is made once and then changed in place.
    /// </summary>
    internal Mesh Shaped()
    {
        Mesh mesh = SharedMesh!;
        if (!weights.AsSpan().ContainsAnyExcept(0f) || !mesh.IsReadable)
            return mesh;
        if (shaped == null || shapedVersion != mesh.Version)
        {
            DestroyNow(shaped);
            shaped = Instantiate(mesh);
            (shapedVersion, weightsChanged) = (mesh.Version, true);
        }
        if (weightsChanged)
            ApplyBlendShapes(mesh, shaped);
        weightsChanged = false;
        return shaped;
    }

    private void ApplyBlendShapes(Mesh source, Mesh target)
    {
        source.Vertices.CopyTo(target.Vertices, 0);
        source.Normals.CopyTo(target.Normals, 0);
        bool bendsNormals = false;
        for (int i = 0; i < weights.Length && i < source.BlendShapes.Length; i++)
        {
            if (weights[i] == 0f)
                continue;
            BlendShape shape = source.BlendShapes[i];
            int frame = shape.FrameAbove(weights[i], out float share);
            Add(shape.At(frame), share);
            if (frame > 0)
                Add(shape.At(frame - 1), 1f - share);
        }
        if (bendsNormals)
            foreach (ref Vector3 normal in target.Normals.AsSpan())
                normal = normal.Normalized;
        target.DeformationVersion++;

        void Add((float, Vector3[] Vertices, Vector3[] Normals) offsets, float scale)
        {
            AddScaled(target.Vertices, offsets.Vertices, scale);
            AddScaled(target.Normals, offsets.Normals, scale);
            bendsNormals |= offsets.Normals.Length > 0;
        }
    }

    private static void AddScaled(Vector3[] values, Vector3[] offsets, float scale)
    {
        for (int i = 0; i < values.Length && i < offsets.Length; i++)
            values[i] += offsets[i] * scale;
    }

    /// <summary>
    /// Writes the current pose as a static mesh in the object's local space. With <paramref name="withScale"/> the
    /// vertices include the object's scale, so that an unscaled object shows the mesh at the same size.
    /// </summary>
    public void BakeMesh(Mesh into, bool withScale = false)
    {
        into.Clear();
        if (SharedMesh == null)
            return;
        Mesh source = Shaped();
        Vector3[] vertices = [.. source.Vertices];
        Vector3[] normals = [.. source.Normals];
        Matrix4x4 back = withScale
            ? Matrix4x4.Trs(Node.Position, Node.Rotation, Vector3.One).Inverse
            : Node.WorldToLocal;
        if (Bones.Length > 0 && source.BoneWeights.Length == vertices.Length)
        {
            SkinPose current = Pose();
            for (int i = 0; i < vertices.Length; i++)
            {
                var (position, normal) = current.Skin(
                    source.BoneWeights[i],
                    vertices[i],
                    i < normals.Length ? normals[i] : default
                );
                vertices[i] = back.MultiplyPoint3x4(position);
                if (i < normals.Length)
                    normals[i] = back.MultiplyVector(normal).Normalized;
            }
        }
        else if (withScale)
            foreach (ref Vector3 vertex in vertices.AsSpan())
                vertex = back.MultiplyPoint3x4(Node.LocalToWorld.MultiplyPoint3x4(vertex));
        into.Vertices = vertices;
        into.Normals = normals;
        into.Tangents = [.. source.Tangents];
        into.Colors = [.. source.Colors];
        into.Uv = [.. source.Uv];
        into.Uv2 = [.. source.Uv2];
        into.Uv3 = [.. source.Uv3];
        into.Uv4 = [.. source.Uv4];
        into.SubMeshCount = source.SubMeshCount;
        for (int i = 0; i < source.SubMeshCount; i++)
            into.SetIndices([.. source.GetIndices(i)], source.GetTopology(i), i);
    }

    internal override void Released()
    {
        if (shaped != null)
            DestroyNow(shaped);
    }
}
