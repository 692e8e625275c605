using Stage.Graphics;

namespace Stage;

/// <summary>What the indices of a sub-mesh stand for.</summary>
public enum MeshTopology
{
    Triangles,
    Quads,

    /// <summary>Two indices a line, one pixel wide.</summary>
    Lines,
    LineStrip,

    /// <summary>Single pixels.</summary>
    Points,
}

/// <summary>
/// A triangle mesh, uploaded to the GPU when it is drawn. Front faces are clockwise. After changing an array in place,
/// assign it again so that the change is uploaded.
/// </summary>
public sealed partial class Mesh : StageObject
{
    private readonly List<int[]> subMeshes =
    [
        [],
    ];

    /// <summary>What each sub-mesh consists of, unless all are triangles.</summary>
    private MeshTopology[] topologies = [];
    private (int Version, Bounds[] Bounds) parts = (-1, []);

    public Vector3[] Vertices
    {
        get;
        set
        {
            Change(ref field, value);
            RecalculateBounds();
        }
    } = [];
    public Vector3[] Normals
    {
        get;
        set => Change(ref field, value);
    } = [];
    public Vector4[] Tangents
    {
        get;
        set => Change(ref field, value);
    } = [];
    public Color32[] Colors
    {
        get;
        set => Change(ref field, value);
    } = [];
    public Vector4[] Uv
    {
        get;
        set => Change(ref field, value);
    } = [];
    public Vector4[] Uv2
    {
        get;
        set => Change(ref field, value);
    } = [];
    public Vector4[] Uv3
    {
        get;
        set => Change(ref field, value);
    } = [];
    public Vector4[] Uv4
    {
        get;
        set => Change(ref field, value);
    } = [];

    /// <summary>Which bones move each vertex.</summary>
    public BoneWeight[] BoneWeights
    {
        get;
        set => Change(ref field, value);
    } = [];

    /// <summary>For each bone, the matrix from mesh space to bone space in the bind pose.</summary>
    public Matrix4x4[] BindPoses
    {
        get;
        set => field = value ?? [];
    } = [];
    public BlendShape[] BlendShapes
    {
        get;
        set => Change(ref field, value);
    } = [];

    [Authored]
    private int[][] SubMeshes
    {
        get => [.. subMeshes];
        set
        {
            subMeshes.Clear();
            subMeshes.AddRange(value);
            SubMeshCount = value.Length;
            SimplifyAuthored();
        }
    }

    [Authored]
    internal MeshTopology[] Topologies
    {
        get => topologies;
        set
        {
            topologies = [.. value ?? []];
            SimplifyAuthored();
            Version++;
        }
    }

    /// <summary>The indices of the first sub-mesh.</summary>
    [NotAuthored]
    public int[] Triangles
    {
        get => GetTriangles(0);
        set => SetTriangles(value, 0);
    }
    public int VertexCount => Vertices.Length;

    [NotAuthored]
    public int SubMeshCount
    {
        get => subMeshes.Count;
        set
        {
            ArgumentOutOfRangeException.ThrowIfGreaterThan(value, ushort.MaxValue);
            while (subMeshes.Count < value)
                subMeshes.Add([]);
            if (subMeshes.Count > Math.Max(1, value))
                subMeshes.RemoveRange(Math.Max(1, value), subMeshes.Count - Math.Max(1, value));
            Version++;
        }
    }

    /// <summary>The bounding box used for culling. Setting the vertices recalculates it.</summary>
    public Bounds Bounds { get; set; }

    internal int Version { get; private set; }

    /// <summary>
    /// Incremented after positions and normals were changed in place, so that only those are uploaded.
    /// </summary>
    internal int DeformationVersion;
    internal GpuCopy? OnGpu;

    private void Change<T>(ref T[] values, T[]? value)
    {
        values = value ?? [];
        Version++;
    }

    /// <summary>Sets two-component texture coordinates for one of the four sets, counted from 0.</summary>
    public void SetUv(int set, Vector2[] values)
    {
        ArgumentOutOfRangeException.ThrowIfGreaterThan((uint)set, 3u);
        Vector4[] wide = Array.ConvertAll(values, uv => new Vector4(uv.X, uv.Y, 0, 0));
        switch (set)
        {
            case 0:
                Uv = wide;
                break;
            case 1:
                Uv2 = wide;
                break;
            case 2:
                Uv3 = wide;
                break;
            default:
                Uv4 = wide;
                break;
        }
    }

    /// <summary>Sets four bone indices and four weights per vertex, the largest weight first.</summary>
    public void SetBoneWeights(int[] bones, float[] shares)
    {
        if (bones.Length != VertexCount * 4 || shares.Length != bones.Length)
            throw new ArgumentException($"{Name} needs four bones and shares for each of {VertexCount} vertices.");
        BoneWeights =
        [
            .. bones
                .Chunk(4)
                .Zip(
                    shares.Chunk(4),
                    (bone, share) =>
                        new BoneWeight
                        {
                            Bone0 = (ushort)bone[0],
                            Bone1 = (ushort)bone[1],
                            Bone2 = (ushort)bone[2],
                            Bone3 = (ushort)bone[3],
                            Weight0 = share[0],
                            Weight1 = share[1],
                            Weight2 = share[2],
                            Weight3 = share[3],
                        }
                ),
        ];
    }

    /// <summary>Returns the indices of a sub-mesh, or none if it consists of lines or points.</summary>
    public int[] GetTriangles(int subMesh) => GetTopology(subMesh) == MeshTopology.Triangles ? subMeshes[subMesh] : [];

    public void SetTriangles(int[] indices, int subMesh) => SetIndices(indices, MeshTopology.Triangles, subMesh);

    /// <summary>Returns the indices of a sub-mesh, as its topology reads them.</summary>
    public int[] GetIndices(int subMesh) => subMeshes[subMesh];

    /// <summary>Returns triangles for a sub-mesh that was set from quads, and lines for one set from strips.</summary>
    public MeshTopology GetTopology(int subMesh) =>
        subMesh < topologies.Length ? topologies[subMesh] : MeshTopology.Triangles;

    /// <summary>Sets what a sub-mesh consists of.</summary>
    /// <param name="firstVertex">Is added to each index, for parts whose own vertices are counted from 0.</param>
    /// <param name="start">The first of the indices to take.</param>
    /// <param name="count">How many to take; a negative number means all that follow.</param>
    public void SetIndices(
        int[] indices,
        MeshTopology topology,
        int subMesh,
        int firstVertex = 0,
        int start = 0,
        int count = -1
    )
    {
        if (firstVertex != 0 || start != 0 || count >= 0)
            indices = Array.ConvertAll(
                indices[start..(count < 0 ? indices.Length : start + count)],
                index => index + firstVertex
            );
        foreach (int index in indices)
            if ((uint)index >= (uint)Vertices.Length)
                throw new ArgumentException($"{Name}: index {index} for {Vertices.Length} vertices.");
        if (subMesh >= subMeshes.Count)
            SubMeshCount = subMesh + 1;
        (subMeshes[subMesh], topology) = Simplify(indices, topology);
        if (topology != GetTopology(subMesh))
        {
            Array.Resize(ref topologies, Math.Max(topologies.Length, subMesh + 1));
            topologies[subMesh] = topology;
        }
        Version++;
    }

    /// <summary>Content may name the topologies before the sub-meshes, or after them.</summary>
    private void SimplifyAuthored()
    {
        for (int i = 0; i < Math.Min(topologies.Length, subMeshes.Count); i++)
            if (subMeshes[i].Length > 0)
                (subMeshes[i], topologies[i]) = Simplify(subMeshes[i], topologies[i]);
    }

    /// <summary>Turns quads into triangles, and a strip into single lines.</summary>
    private static (int[], MeshTopology) Simplify(int[] indices, MeshTopology topology) =>
        topology switch
        {
            MeshTopology.Quads => (
                [
                    .. indices
                        .Chunk(4)
                        .Where(quad => quad.Length == 4)
                        .SelectMany(quad => new[] { quad[0], quad[1], quad[2], quad[0], quad[2], quad[3] }),
                ],
                MeshTopology.Triangles
            ),
            MeshTopology.LineStrip => (
                [.. indices.Skip(1).SelectMany((end, i) => new[] { indices[i], end })],
                MeshTopology.Lines
            ),
            _ => (indices, topology),
        };

    /// <summary>Returns the bounding box of a sub-mesh. An index beyond the last sub-mesh means the last.</summary>
    internal Bounds BoundsOf(int subMesh)
    {
        if (subMeshes.Count == 1 || !IsReadable)
            return Bounds;
        if (parts.Version != Version)
            parts = (Version, [.. subMeshes.Select(Around)]);
        return parts.Bounds[Math.Min(subMesh, subMeshes.Count - 1)];
    }

    private Bounds Around(int[] indices)
    {
        Vector3 min = Bounds.Max;
        Vector3 max = Bounds.Min;
        foreach (int index in indices)
            if ((uint)index < (uint)Vertices.Length)
                (min, max) = (Vector3.Min(min, Vertices[index]), Vector3.Max(max, Vertices[index]));
        return Bounds.MinMax(min, max);
    }

    public void RecalculateBounds()
    {
        if (Vertices.Length == 0)
        {
            Bounds = default;
            return;
        }
        Vector3 min = Vertices[0];
        Vector3 max = min;
        foreach (Vector3 vertex in Vertices)
            (min, max) = (Vector3.Min(min, vertex), Vector3.Max(max, vertex));
        Bounds = Bounds.MinMax(min, max);
    }

    /// <summary>Computes normals from the triangles, averaged at shared vertices.</summary>
    public void RecalculateNormals()
    {
        Vector3[] normals = new Vector3[Vertices.Length];
        foreach (int[] indices in Enumerable.Range(0, SubMeshCount).Select(GetTriangles))
            for (int i = 0; i + 2 < indices.Length; i += 3)
            {
                var (a, b, c) = (indices[i], indices[i + 1], indices[i + 2]);
                Vector3 face = Vector3.Cross(Vertices[b] - Vertices[a], Vertices[c] - Vertices[a]); // weighted by area
                normals[a] += face;
                normals[b] += face;
                normals[c] += face;
            }
        for (int i = 0; i < normals.Length; i++)
            normals[i] = normals[i].Normalized;
        Normals = normals;
    }

    /// <summary>Computes tangents along the texture's u direction; w is the sign of the bitangent.</summary>
    public void RecalculateTangents()
    {
        Vector3[] along = new Vector3[Vertices.Length];
        Vector3[] across = new Vector3[Vertices.Length];
        foreach (int[] indices in Enumerable.Range(0, SubMeshCount).Select(GetTriangles))
            for (int i = 0; i + 2 < indices.Length; i += 3)
            {
                var (a, b, c) = (indices[i], indices[i + 1], indices[i + 2]);
                Vector3 e1 = Vertices[b] - Vertices[a];
                Vector3 e2 = Vertices[c] - Vertices[a];
                Vector4 u1 = Uv[b] - Uv[a];
                Vector4 u2 = Uv[c] - Uv[a];
                float area = u1.X * u2.Y - u2.X * u1.Y;
                if (area == 0f)
                    continue;
                Vector3 u = (e1 * u2.Y - e2 * u1.Y) / area;
                Vector3 v = (e2 * u1.X - e1 * u2.X) / area;
                foreach (int corner in (ReadOnlySpan<int>)[a, b, c])
                {
                    along[corner] += u;
                    across[corner] += v;
                }
            }
        Vector4[] tangents = new Vector4[Vertices.Length];
        for (int i = 0; i < tangents.Length; i++)
        {
            Vector3 t = Vector3.ProjectOnPlane(along[i], Normals[i]).Normalized;
            tangents[i] = new(t.X, t.Y, t.Z, Vector3.Dot(Vector3.Cross(Normals[i], t), across[i]) < 0f ? -1f : 1f);
        }
        Tangents = tangents;
    }

    public int BlendShapeCount => BlendShapes.Length;

    /// <summary>Returns -1 if there is no blend shape of that name.</summary>
    public int GetBlendShapeIndex(string name) => Array.FindIndex(BlendShapes, shape => shape.Name == name);

    public string GetBlendShapeName(int shape) => BlendShapes[shape].Name;

    /// <summary>Adds a blend shape from the position and normal offsets at full weight.</summary>
    public void AddBlendShape(string name, Vector3[] vertices, Vector3[]? normals = null) =>
        BlendShapes = [
            .. BlendShapes,
            new()
            {
                Name = name,
                Vertices = ForEachVertex(name, vertices),
                Normals = normals is null or [] ? [] : ForEachVertex(name, normals),
            },
        ];

    private Vector3[] ForEachVertex(string shape, Vector3[] offsets) =>
        offsets.Length == Vertices.Length
            ? [.. offsets]
            : throw new ArgumentException($"{shape}: {offsets.Length} offsets for {Vertices.Length} vertices.");

    /// <summary>
    /// Adds what a blend shape looks like at one weight. The first call for a name creates the shape; further ones need
    /// higher weights. In between, the shape blends from one frame to the next.
    /// </summary>
    public void AddBlendShapeFrame(string name, float weight, Vector3[] vertices, Vector3[]? normals = null)
    {
        int index = GetBlendShapeIndex(name);
        BlendShape? old = index < 0 ? null : BlendShapes[index];
        if (!(weight > (old?.FullWeight ?? 0f)))
            throw new ArgumentException($"{name}: the weight of a frame must be higher than {old?.FullWeight ?? 0f}.");
        BlendShape shape = new()
        {
            Name = name,
            FullWeight = weight,
            Vertices = ForEachVertex(name, vertices),
            Normals = normals is null or [] ? [] : ForEachVertex(name, normals),
            Frames = old is null ? [] : [.. old.Frames, LastFrame(old)],
        };
        BlendShapes = old is null
            ? [.. BlendShapes, shape]
            : [.. BlendShapes[..index], shape, .. BlendShapes[(index + 1)..]];
    }

    public int GetBlendShapeFrameCount(int shape) => BlendShapes[shape].Frames.Length + 1;

    /// <summary>Returns one frame of a blend shape. The last one is the shape at full weight.</summary>
    public BlendShapeFrame GetBlendShapeFrame(int shape, int frame) =>
        frame < BlendShapes[shape].Frames.Length ? BlendShapes[shape].Frames[frame] : LastFrame(BlendShapes[shape]);

    private static BlendShapeFrame LastFrame(BlendShape shape) =>
        new()
        {
            Weight = shape.FullWeight,
            Vertices = shape.Vertices,
            Normals = shape.Normals,
        };

    public void ClearBlendShapes() => BlendShapes = [];

    /// <summary>False after <see cref="Upload"/> has discarded the CPU copy of the data.</summary>
    public bool IsReadable { get; private set; } = true;

    /// <summary>Uploads the mesh now instead of when it is first drawn.</summary>
    /// <param name="forget">Discards the CPU copy. The mesh can then be drawn, but not read or partly changed.</param>
    public void Upload(bool forget = false)
    {
        StageHost.Current.Graphics.Device.Upload(this);
        if (!forget)
            return;
        _ = BoneBounds; // They are cached, and cannot be computed once the vertices are gone.
        var (version, bounds, count, poses, kinds) = (Version, Bounds, SubMeshCount, BindPoses, topologies);
        Clear();
        SubMeshCount = count;
        topologies = kinds;
        Bounds = bounds;
        BindPoses = poses;
        Version = version;
        IsReadable = false;
    }

    /// <summary>The copy shares the blend shapes, which are large and do not change.</summary>
    internal override Mesh Copy()
    {
        Mesh copy = new()
        {
            Name = Name,
            Vertices = [.. Vertices],
            Normals = [.. Normals],
            Tangents = [.. Tangents],
            Colors = [.. Colors],
            Uv = [.. Uv],
            Uv2 = [.. Uv2],
            Uv3 = [.. Uv3],
            Uv4 = [.. Uv4],
            BoneWeights = [.. BoneWeights],
            BindPoses = [.. BindPoses],
            BoneNames = [.. BoneNames],
            BlendShapes = [.. BlendShapes],
            SubMeshCount = SubMeshCount,
        };
        for (int i = 0; i < SubMeshCount; i++)
            copy.subMeshes[i] = [.. subMeshes[i]];
        copy.topologies = [.. topologies];
        copy.Bounds = Bounds;
        return copy;
    }

    internal override long MemoryBytes =>
        base.MemoryBytes
        + SizeOf(Vertices)
        + SizeOf(Normals)
        + SizeOf(Tangents)
        + SizeOf(Colors)
        + SizeOf(Uv)
        + SizeOf(Uv2)
        + SizeOf(Uv3)
        + SizeOf(Uv4)
        + SizeOf(BoneWeights)
        + subMeshes.Sum(SizeOf);

    public void Clear()
    {
        Vertices = [];
        Normals = [];
        Tangents = [];
        Colors = [];
        Uv = [];
        Uv2 = [];
        Uv3 = [];
        Uv4 = [];
        BoneWeights = [];
        BindPoses = [];
        BlendShapes = [];
        subMeshes.Clear();
        subMeshes.Add([]);
        topologies = [];
        (Bounds, IsReadable) = (default, true);
    }

    internal override void TearDown()
    {
        OnGpu?.Dispose();
        OnGpu = null;
    }

    /// <summary>A rectangle around the origin that faces -z, with its texture upright.</summary>
    public static Mesh Quad(float width = 1f, float height = 1f)
    {
        float x = width / 2f;
        float y = height / 2f;
        Vector3 back = -Vector3.Forward;
        return new()
        {
            Name = "Quad",
            Vertices = [new(-x, -y, 0), new(-x, y, 0), new(x, y, 0), new(x, -y, 0)],
            Normals = [back, back, back, back],
            Tangents = [new(1, 0, 0, -1), new(1, 0, 0, -1), new(1, 0, 0, -1), new(1, 0, 0, -1)],
            Uv = [new(0, 0, 0, 0), new(0, 1, 0, 0), new(1, 1, 0, 0), new(1, 0, 0, 0)],
            Triangles = [0, 1, 2, 0, 2, 3],
        };
    }

    [Assets.AssetLoader]
    private static Mesh Load(string name, byte[] bytes) => Assets.MeshFile.Read(name, bytes);
}

/// <summary>Up to four bones of a vertex with their weights, largest first. The weights add up to 1.</summary>
public struct BoneWeight
{
    public ushort Bone0;
    public ushort Bone1;
    public ushort Bone2;
    public ushort Bone3;
    public float Weight0;
    public float Weight1;
    public float Weight2;
    public float Weight3;
}

/// <summary>A morph target, stored as offsets from the base mesh at full weight.</summary>
[Serializable]
public sealed class BlendShape
{
    public string Name = "";
    public Vector3[] Vertices = [];

    /// <summary>The normal offsets. The array may be empty.</summary>
    public Vector3[] Normals = [];

    /// <summary>The renderer's weight at which the offsets apply in full.</summary>
    public float FullWeight = 100f;

    /// <summary>How the shape looks at lower weights, the lowest first, if it does not just grow evenly.</summary>
    public BlendShapeFrame[] Frames = [];

    /// <summary>Returns one of the frames, the last of which is the shape at full weight, or the base mesh for -1.</summary>
    internal (float Weight, Vector3[] Vertices, Vector3[] Normals) At(int frame) =>
        frame < 0 ? (0f, [], [])
        : frame == Frames.Length ? (FullWeight, Vertices, Normals)
        : (Frames[frame].Weight, Frames[frame].Vertices, Frames[frame].Normals);

    /// <summary>Finds the frame up to which the shape grows at a weight. The last one goes on beyond its own weight.</summary>
    /// <param name="share">How far it has grown from the frame before, from 0 to 1.</param>
    internal int FrameAbove(float weight, out float share)
    {
        int frame = 0;
        while (frame < Frames.Length && weight > Frames[frame].Weight)
            frame++;
        float from = At(frame - 1).Weight;
        share = (weight - from) / (At(frame).Weight - from);
        return frame;
    }
}

/// <summary>The offsets of a blend shape at one weight.</summary>
[Serializable]
public sealed class BlendShapeFrame
{
    public float Weight;
    public Vector3[] Vertices = [];
    public Vector3[] Normals = [];
}
