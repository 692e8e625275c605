/*
 * Collects the corners of shapes in root space and welds equal ones into the vertices of a mesh.
 * Add is called once for each shape and Build once at the end. Add gets the finished faces from
 * Faces, both for the shape and for its blend shape variants, and stores a vertex together with
 * its blended counterparts. The lists in blended therefore run parallel to corners, and Build
 * subtracts one from the other to get the offsets of the blend shapes. Bones are looked up by name
 * through FindBone, which fails if there is no skeleton.
 */
using Stage;
using Stage.Content;

namespace Packer;

/// <summary>Joins the faces of shapes into one mesh, with bone weights and blend shapes.</summary>
/// <param name="sculpt">Deforms every shape.</param>
/// <param name="blendShapes">Their names, and how each deforms the mesh beyond its variants of single shapes.</param>
internal sealed class MeshBuilder(
    Skeleton? skeleton,
    SculptStroke[] sculpt,
    (string Name, SculptStroke[] Sculpt)[] blendShapes
)
{
    private const int MaxSides = 512;

    /// <summary>The weight of the draped bones well below the hips.</summary>
    private const float DrapeWeight = 0.9f;

    /// <summary>Stands in for the bone of a limb in a mesh without a skeleton.</summary>
    private static readonly Bone NoBone = new(
        0,
        "",
        default,
        Quaternion.Identity,
        Vector3.One,
        Matrix4x4.Identity,
        null
    );

    private readonly List<Corner> corners = [];

    /// <summary>For each blend shape, the corners at its full weight.</summary>
    private readonly List<Corner>[] blended = Array.ConvertAll(blendShapes, _ => new List<Corner>());

    /// <summary>Shapes of different names share no vertices, since a blend shape may move them apart.</summary>
    private readonly Dictionary<(Corner, string), int> indices = [];
    /// <summary>
    /// Sorted by material number, so that Build sets the submeshes in ascending order whatever the
    /// order of the shapes.
    /// </summary>
    private readonly SortedDictionary<int, List<int>> subMeshes = [];

    /// <param name="variants">The shape as each blend shape has it, or null where that leaves it alone.</param>
    public void Add(MeshShape shape, MeshShape?[] variants)
    {
        List<Corner[]> faces = Faces(shape);
        // The variants must match blendShapes in number and order, since they are paired by
        // position. A shape without a variant still goes through the blend shape's own strokes.
        List<Corner[]>[] changed =
        [
            .. variants.Zip(
                blendShapes,
                (variant, blend) => Sculpted(variant is null ? faces : Faces(variant), blend.Sculpt, shape.Line)
            ),
        ];
        // Corners are paired by face and position within the face, so both counts must agree. A
        // null variant cannot fail here, because sculpting keeps the counts.
        for (int i = 0; i < variants.Length; i++)
            if (!changed[i].Select(face => face.Length).SequenceEqual(faces.Select(face => face.Length)))
                throw new ContentException("A blend shape cannot change the number of faces.", variants[i]!.Line);
        if (!subMeshes.TryGetValue(shape.Material, out List<int>? triangles))
            subMeshes[shape.Material] = triangles = [];
        for (int face = 0; face < faces.Count; face++)
        {
            // A zero normal marks a face without area, which is left out.
            if (faces[face][0].Normal == Vector3.Zero)
                continue;
            int[] at = new int[faces[face].Length];
            for (int i = 0; i < at.Length; i++)
            {
                // A blended corner is added just when its base corner is new, which keeps the
                // lists parallel. The first of several equal corners thus decides where the vertex
                // moves.
                if (indices.TryGetValue((faces[face][i], shape.Name), out at[i]))
                    continue;
                indices[(faces[face][i], shape.Name)] = at[i] = corners.Count;
                corners.Add(faces[face][i]);
                for (int blend = 0; blend < changed.Length; blend++)
                    blended[blend].Add(changed[blend][face][i]);
            }
            // Splits the face into a fan around its first corner and drops triangles whose corners
            // were welded together. Indices 5, 6, 7, 5 leave only the triangle 5, 6, 7.
            for (int i = 2; i < at.Length; i++)
                if (at[0] != at[i - 1] && at[i - 1] != at[i] && at[i] != at[0])
                    triangles.AddRange([at[0], at[i - 1], at[i]]);
        }
    }

    public Mesh Build()
    {
        Mesh mesh = new()
        {
            Vertices = [.. corners.Select(corner => corner.Position)],
            Normals = [.. corners.Select(corner => corner.Normal)],
            Uv = [.. corners.Select(corner => corner.Uv)],
            Colors = [.. corners.Select(corner => corner.Color)],
        };
        foreach (var (subMesh, triangles) in subMeshes)
            mesh.SetTriangles([.. triangles], subMesh);
        mesh.RecalculateTangents();
        if (skeleton is not null)
        {
            mesh.BoneWeights = [.. corners.Select(corner => corner.Skin.Weights)];
            // The vertices are in root space, and the inverse takes them into the space of each
            // bone at rest. The order is that of the bone indices in the weights.
            mesh.BindPoses = [.. skeleton.Bones.Select(bone => bone.ToRoot.Inverse)];
        }
        // Blend shapes are stored as differences from the base. A target corner without a normal
        // leaves the base normal as it is, instead of cancelling it.
        foreach (var ((name, _), targets) in blendShapes.Zip(blended))
            mesh.AddBlendShape(
                name,
                [.. corners.Zip(targets, (from, to) => to.Position - from.Position)],
                [
                    .. corners.Zip(
                        targets,
                        (from, to) => to.Normal == Vector3.Zero ? Vector3.Zero : to.Normal - from.Normal
                    ),
                ]
            );
        return mesh;
    }

    private List<Corner[]> Faces(MeshShape shape)
    {
        if (shape.Sides is < 3 or > MaxSides)
            throw new ContentException($"\"Sides\" lie between 3 and {MaxSides}.", shape.Line);
        // The order matters: the shape's own strokes, drape and mapping come before mirroring, so
        // the copy inherits them mirrored, with the same texture coordinates. The strokes of the
        // whole mesh come last and act on both halves where they lie.
        List<Corner[]> faces = [.. shape.Shape == ShapeKind.Limb ? LimbFaces(shape) : RigidFaces(shape)];
        faces = Sculpted(faces, shape.Sculpt, shape.Line);
        if (shape.Drape.Length > 0)
            faces = Draped(faces, shape);
        if (shape.Swatch is not null || shape.Project is not null)
            faces = faces.ConvertAll(face => Mapped(face, shape));
        if (shape.Mirror)
            faces.AddRange(Mirrored(faces, shape.Line));
        return Sculpted(faces, sculpt, shape.Line);
    }

    private IEnumerable<Corner[]> LimbFaces(MeshShape shape)
    {
        // Named bones take precedence. A limb with neither \"Along\" nor \"Bone\" in a mesh with a
        // skeleton also goes this way, so that the empty chain is reported by Limb.
        if (shape.Along.Length > 0 || (shape.Bone is null && skeleton is not null))
            return new Limb(shape, Array.ConvertAll(shape.Along, name => FindBone(name, shape.Line))).Faces();
        Bone bone = shape.Bone is null ? NoBone : FindBone(shape.Bone, shape.Line);
        // One bone is repeated for each width, so the limb is rigid and its joints differ by their
        // offsets alone.
        return new Limb(shape, Array.ConvertAll(shape.Widths, _ => bone)).Faces();
    }

    private List<Corner[]> Draped(List<Corner[]> faces, MeshShape shape)
    {
        if (Array.ConvertAll(shape.Drape, name => FindBone(name, shape.Line)) is not [var left, var right])
            throw new ContentException("\"Drape\" names a left and a right bone.", shape.Line);
        var (from, to) = (Origin(left.Name, shape.Line), Origin(right.Name, shape.Line));
        // The weights depend only on the place, so that the layers of a garment move as one.
        float gap = (to - from).Length;
        // With the left bone at height 1 and a gap of 0.2, the weight grows from 1.12 down to
        // 0.88. At height 1 it is 0.45.
        var (top, hem) = (from.Y + gap * 0.6f, from.Y - gap * 0.6f);
        return faces.ConvertAll(face => Array.ConvertAll(face, Drape));

        // Keeps just the corner's first bone, and gives the rest of the weight to the two draped
        // ones. Midway between them, a weight of 0.45 becomes 0.225 for each.
        Corner Drape(Corner corner)
        {
            float weight = DrapeWeight * Maths.InverseLerp(top, hem, corner.Position.Y);
            float split = Maths.InverseLerp(from.X, to.X, corner.Position.X);
            return corner with { Skin = new(corner.Skin.First, left.Index, weight, right.Index, split) };
        }
    }

    private Corner[] Mapped(Corner[] face, MeshShape shape)
    {
        Vector2 swatch = shape.Swatch ?? default;
        // The face is judged as a whole by the sum of its normals, so its corners never mix both
        // mappings. Faces that do not point forward take the swatch, or 0, 0 without one.
        if (shape.Project is not { } area || face.Sum(corner => corner.Normal.Z) <= 0f)
            return Array.ConvertAll(face, corner => corner with { Uv = new(swatch.X, swatch.Y, 0, 0) });
        Vector3 origin = Origin(shape.Bone, shape.Line) + new Vector3(area.X, area.Y, 0);
        return Array.ConvertAll(face, corner => corner with { Uv = Projected(corner.Position - origin) });

        // Seen from the front, x grows to the left.
        Vector4 Projected(Vector3 point) => new(1f - point.X / area.Z, point.Y / area.W, 0, 0);
    }

    private List<Corner[]> Sculpted(List<Corner[]> faces, SculptStroke[] strokes, int line)
    {
        // Each stroke works on the result of the one before. The lists and arrays are replaced and
        // not changed, as Add uses the same base faces again for several blend shapes.
        foreach (SculptStroke stroke in strokes)
        {
            Vector3 origin = Origin(stroke.Bone, line);
            faces = faces.ConvertAll(face => Array.ConvertAll(face, corner => stroke.Apply(corner, origin)));
        }
        return faces;
    }

    private Vector3 Origin(string? bone, int line) =>
        bone is null ? Vector3.Zero : FindBone(bone, line).ToRoot.MultiplyPoint3x4(Vector3.Zero);

    private IEnumerable<Corner[]> RigidFaces(MeshShape shape)
    {
        // Without a skeleton the faces are already in place. A bone named there still goes on to
        // FindBone, which reports the missing skeleton.
        if (skeleton is null && shape.Bone is null)
            return MeshShapes.Faces(shape);
        Bone bone = FindBone(
            shape.Bone
                ?? throw new ContentException("In a mesh with a skeleton this shape needs a \"Bone\".", shape.Line),
            shape.Line
        );
        return MeshShapes.Faces(shape).Select(face => Array.ConvertAll(face, Bind));

        // The bone may scale its space, so the normal is brought back to length 1.
        Corner Bind(Corner corner) =>
            corner with
            {
                Position = bone.ToRoot.MultiplyPoint3x4(corner.Position),
                Normal = bone.ToRoot.MultiplyVector(corner.Normal).Normalized,
                Skin = new(bone.Index, bone.Index, 0f),
            };
    }

    private List<Corner[]> Mirrored(List<Corner[]> faces, int line)
    {
        Dictionary<int, int> opposites = [];
        // Negating x turns the winding round, and reversing the corners restores it, so that the
        // copy faces outwards too.
        return faces.ConvertAll(face => face.Reverse().Select(Mirror).ToArray());

        // The third bone is looked up only if it has weight. Otherwise its index is a mere
        // default, and that bone need not have an opposite.
        Corner Mirror(Corner corner) =>
            corner with
            {
                Position = corner.Position with { X = -corner.Position.X },
                Normal = corner.Normal with { X = -corner.Normal.X },
                Skin = corner.Skin with
                {
                    First = Opposite(corner.Skin.First),
                    Second = Opposite(corner.Skin.Second),
                    Third = corner.Skin.Split > 0f ? Opposite(corner.Skin.Third) : 0,
                },
            };

        int Opposite(int bone) =>
            skeleton is null ? bone
            : opposites.TryGetValue(bone, out int known) ? known
            : opposites[bone] = skeleton.Find(Skeleton.Opposite(skeleton.Bones[bone].Name), line).Index;
    }

    private Bone FindBone(string name, int line) =>
        skeleton?.Find(name, line) ?? throw new ContentException("A mesh that names bones needs a \"Skeleton\".", line);
}
