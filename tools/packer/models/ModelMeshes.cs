/*
 * Turns the triangle primitives of a glTF mesh into one engine mesh. The public Convert builds a
 * partial mesh for each primitive, joins their vertex attributes, shifts their triangle indices
 * and then adds the blend shapes. The order given by Surfaces runs through all of it: it fixes the
 * sub-mesh numbers and where a primitive's vertices lie in the joined arrays. Positions, normals,
 * tangents and face winding are mirrored together, so a change to one of them has to be matched in
 * the others.
 */
using System.Text.Json.Nodes;
using Stage;
using Stage.Content;
using Gltf = SharpGLTF.Schema2;
using Numerics = System.Numerics;

namespace Packer;

/// <summary>Converts a glTF mesh. Each primitive becomes a sub-mesh; points and lines are left out.</summary>
internal static class ModelMeshes
{
    /// <summary>
    /// Strips and fans pass as well, since their enum values follow TRIANGLES. Sub-mesh i of the
    /// converted mesh comes from element i here, so whatever is paired with sub-meshes must keep
    /// this order.
    /// </summary>
    public static Gltf.MeshPrimitive[] Surfaces(Gltf.Mesh mesh) =>
        [
            .. mesh.Primitives.Where(primitive =>
                primitive.DrawPrimitiveType >= Gltf.PrimitiveType.TRIANGLES
                && primitive.GetVertexAccessor("POSITION") is not null
            ),
        ];

    /// <summary>
    /// Entry i names morph target i, up to the largest count in any primitive. A missing or blank
    /// name becomes "Shape0", "Shape1" and so on; "Smile" followed by "smile" gives "Smile" and
    /// "smile_2".
    /// </summary>
    public static string[] BlendShapeNames(Gltf.Mesh mesh)
    {
        JsonNode?[] given = [.. (mesh.Extras as JsonObject)?["targetNames"] as JsonArray ?? []];
        UniqueNames names = new();
        return
        [
            .. Enumerable
                .Range(0, mesh.Primitives.Max(primitive => primitive.MorphTargetsCount))
                .Select(i => names.Take(given.ElementAtOrDefault(i)?.ToString(), $"Shape{i}")),
        ];
    }

    public static Mesh Convert(Gltf.Mesh source, Gltf.Skin? skin, ModelSpace space)
    {
        Gltf.MeshPrimitive[] primitives = Surfaces(source);
        Mesh[] parts = Array.ConvertAll(primitives, primitive => Convert(primitive, skin, space));
        Mesh mesh = new()
        {
            Vertices = Join(parts, part => part.Vertices, default),
            Normals = Join(parts, part => part.Normals, default),
            Tangents = Join(parts, part => part.Tangents, new(1, 0, 0, 1)),
            Uv = Join(parts, part => part.Uv, default),
            Uv2 = Join(parts, part => part.Uv2, default),
            Uv3 = Join(parts, part => part.Uv3, default),
            Uv4 = Join(parts, part => part.Uv4, default),
            Colors = Join(parts, part => part.Colors, (Color32)Color.White),
            BoneWeights = Join(parts, part => part.BoneWeights, new() { Weight0 = 1f }),
        };
        // Bind poses follow the joint order of the skin, which is also what JOINTS_0 counts by, so
        // bone numbers need no remapping.
        if (skin is not null)
            mesh.BindPoses =
            [
                .. Enumerable.Range(0, skin.JointsCount).Select(i => space.Matrix(skin.GetJoint(i).InverseBindMatrix)),
            ];
        // The variable first is the number of vertices in the parts before i. With parts of 100
        // and 50 vertices, index 3 of the second part becomes 103.
        for (int i = 0, first = 0; i < parts.Length; first += parts[i++].VertexCount)
            mesh.SetTriangles([.. parts[i].Triangles.Select(index => index + first)], i);
        // Deltas are chained in the order of the primitives, so that entry n belongs to joined
        // vertex n. Position deltas are lengths and take the scale; normal deltas are just
        // mirrored.
        foreach (var (index, name) in BlendShapeNames(source).Index())
            mesh.AddBlendShape(
                name,
                [.. primitives.SelectMany(primitive => Deltas(primitive, index, "POSITION")).Select(space.Point)],
                [.. primitives.SelectMany(primitive => Deltas(primitive, index, "NORMAL")).Select(ModelSpace.Direction)]
            );
        return mesh;
    }

    private static Mesh Convert(Gltf.MeshPrimitive primitive, Gltf.Skin? skin, ModelSpace space)
    {
        // Indices and arrays start from zero for this primitive alone. A tangent's w is negated
        // along with its x because mirroring reverses the handedness that w stores.
        Mesh mesh = new()
        {
            Vertices = Read("POSITION", accessor => accessor.AsVector3Array().Select(space.Point)),
            Normals = Read("NORMAL", accessor => accessor.AsVector3Array().Select(ModelSpace.Direction)),
            Tangents = Read(
                "TANGENT",
                accessor => accessor.AsVector4Array().Select(t => new Vector4(-t.X, t.Y, t.Z, -t.W))
            ),
            Uv = Read("TEXCOORD_0", Uvs),
            Uv2 = Read("TEXCOORD_1", Uvs),
            Uv3 = Read("TEXCOORD_2", Uvs),
            Uv4 = Read("TEXCOORD_3", Uvs),
            Colors = Read("COLOR_0", accessor => accessor.AsColorArray().Select(c => (Color32)ModelSpace.Color(c))),
        };
        // One squared length covers three coordinates: NaN or infinity in any of them carries
        // through. Finite coordinates so large that their square overflows are refused too.
        if (!Array.TrueForAll(mesh.Vertices, vertex => float.IsFinite(vertex.SqrLength)))
            throw new ContentException("The model has a vertex that is not finite.");
        // Mirroring turns the faces inside out unless two corners are swapped.
        mesh.Triangles = [.. primitive.GetTriangleIndices().SelectMany(face => new[] { face.A, face.C, face.B })];
        // Needs the triangles set above, and comes before the tangents, which build on normals and
        // texture coordinates.
        if (mesh.Normals.Length == 0)
            mesh.RecalculateNormals();
        if (mesh.Tangents.Length == 0 && mesh.Uv.Length > 0)
            mesh.RecalculateTangents();
        // Zip ends with the shorter input, so a primitive lacking joints or weights gets no bone
        // weights. If another part has them, Join ties these vertices fully to bone 0.
        if (skin is not null)
            mesh.BoneWeights =
            [
                .. Read("JOINTS_0", accessor => accessor.AsVector4Array())
                    .Zip(
                        Read("WEIGHTS_0", accessor => accessor.AsVector4Array()),
                        (joints, weights) => Sorted(joints, weights, skin)
                    ),
            ];
        return mesh;

        T[] Read<T>(string name, Func<Gltf.Accessor, IEnumerable<T>> convert) =>
            primitive.GetVertexAccessor(name) is { } accessor ? [.. convert(accessor)] : [];
    }

    /// <summary>
    /// Image rows count from the other end here, so v is flipped: 0.25 becomes 0.75.
    /// </summary>
    private static IEnumerable<Vector4> Uvs(Gltf.Accessor accessor) =>
        accessor.AsVector2Array().Select(uv => new Vector4(uv.X, 1f - uv.Y, 0, 0));

    /// <summary>
    /// Scales the weights to a sum of 1 and puts the largest first. Weights 0.2 and 0.6 on joints 4
    /// and 7 become bone 7 at 0.75 and bone 4 at 0.25.
    /// </summary>
    private static BoneWeight Sorted(Numerics.Vector4 joints, Numerics.Vector4 weights, Gltf.Skin skin)
    {
        float total = Numerics.Vector4.Sum(weights);
        // False for a sum that is zero, subnormal, infinite or NaN, by which the weights cannot
        // sensibly be divided. Such a vertex follows bone 0 alone.
        if (!float.IsNormal(total))
            return new() { Weight0 = 1f };
        (ushort Bone, float Weight)[] four =
        [
            .. Enumerable
                .Range(0, 4)
                .Select(i => (Bone: (ushort)(weights[i] > 0f ? joints[i] : 0f), Weight: weights[i] / total))
                .OrderByDescending(pair => pair.Weight),
        ];
        // Slots without a positive weight were set to bone 0 above, so a stray joint number in an
        // unused slot does not fail here.
        if (Array.Exists(four, pair => pair.Bone >= skin.JointsCount))
            throw new ContentException("A vertex names a joint that its skin does not have.");
        BoneWeight sorted = default;
        ((sorted.Bone0, sorted.Weight0), (sorted.Bone1, sorted.Weight1)) = (four[0], four[1]);
        ((sorted.Bone2, sorted.Weight2), (sorted.Bone3, sorted.Weight3)) = (four[2], four[3]);
        return sorted;
    }

    /// <summary>
    /// A primitive without this target or attribute gives one zero per vertex, which keeps the
    /// deltas of later primitives aligned with their vertices.
    /// </summary>
    private static IEnumerable<Numerics.Vector3> Deltas(Gltf.MeshPrimitive primitive, int target, string name) =>
        target < primitive.MorphTargetsCount
        && primitive.GetMorphTargetAccessors(target).TryGetValue(name, out var accessor)
            ? accessor.AsVector3Array()
            : new Numerics.Vector3[primitive.GetVertexAccessor("POSITION").Count];

    /// <summary>Concatenates one attribute of all parts, with a default for the parts that lack it.</summary>
    private static T[] Join<T>(Mesh[] parts, Func<Mesh, T[]> attribute, T fallback) =>
        Array.TrueForAll(parts, part => attribute(part).Length == 0)
            ? []
            :
            [
                .. parts.SelectMany(part =>
                    attribute(part).Length == part.VertexCount
                        ? attribute(part)
                        : Enumerable.Repeat(fallback, part.VertexCount)
                ),
            ];
}
