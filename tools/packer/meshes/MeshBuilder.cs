using Stage;
using Stage.Content;

namespace Packer;

/// <summary>Joins the faces of shapes into one mesh, with bone weights and blend shapes.</summary>
internal sealed class MeshBuilder(Skeleton? skeleton, string[] blendShapes)
{
    private readonly List<Corner> corners = [];

    /// <summary>For each blend shape, the corners at its full weight.</summary>
    private readonly List<Corner>[] blended = Array.ConvertAll(blendShapes, _ => new List<Corner>());

    /// <summary>Shapes of different names share no vertices, since a blend shape may move them apart.</summary>
    private readonly Dictionary<(Corner, string), int> indices = [];
    private readonly SortedDictionary<int, List<int>> subMeshes = [];

    /// <param name="variants">The shape as each blend shape has it, or null where that leaves it alone.</param>
    public void Add(MeshShape shape, MeshShape?[] variants)
    {
        List<Corner[]> faces = Faces(shape);
        List<Corner[]>[] changed = Array.ConvertAll(variants, variant => variant is null ? faces : Faces(variant));
        for (int i = 0; i < variants.Length; i++)
            if (!changed[i].Select(face => face.Length).SequenceEqual(faces.Select(face => face.Length)))
                throw new ContentException("A blend shape cannot change the number of faces.", variants[i]!.Line);
        if (!subMeshes.TryGetValue(shape.Material, out List<int>? triangles))
            subMeshes[shape.Material] = triangles = [];
        for (int face = 0; face < faces.Count; face++)
        {
            if (faces[face][0].Normal == Vector3.Zero)
                continue;
            int[] at = new int[faces[face].Length];
            for (int i = 0; i < at.Length; i++)
            {
                if (indices.TryGetValue((faces[face][i], shape.Name), out at[i]))
                    continue;
                indices[(faces[face][i], shape.Name)] = at[i] = corners.Count;
                corners.Add(faces[face][i]);
                for (int blend = 0; blend < changed.Length; blend++)
                    blended[blend].Add(changed[blend][face][i]);
            }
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
            mesh.BindPoses = [.. skeleton.Bones.Select(bone => bone.ToRoot.Inverse)];
        }
        foreach (var (name, targets) in blendShapes.Zip(blended))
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
        List<Corner[]> faces = [.. shape.Shape == ShapeKind.Limb ? LimbFaces(shape) : RigidFaces(shape)];
        if (shape.Mirror)
            faces.AddRange(Mirrored(faces, shape.Line));
        return faces;
    }

    private IEnumerable<Corner[]> LimbFaces(MeshShape shape) =>
        new Limb(shape, Array.ConvertAll(shape.Along, name => FindBone(name, shape.Line))).Faces();

    private IEnumerable<Corner[]> RigidFaces(MeshShape shape)
    {
        if (skeleton is null && shape.Bone is null)
            return MeshShapes.Faces(shape);
        Bone bone = FindBone(
            shape.Bone
                ?? throw new ContentException("In a mesh with a skeleton this shape needs a \"Bone\".", shape.Line),
            shape.Line
        );
        return MeshShapes.Faces(shape).Select(face => Array.ConvertAll(face, Bind));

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
        return faces.ConvertAll(face => face.Reverse().Select(Mirror).ToArray());

        Corner Mirror(Corner corner) =>
            corner with
            {
                Position = corner.Position with { X = -corner.Position.X },
                Normal = corner.Normal with { X = -corner.Normal.X },
                Skin = new(Opposite(corner.Skin.First), Opposite(corner.Skin.Second), corner.Skin.Blend),
            };

        int Opposite(int bone) =>
            skeleton is null ? bone
            : opposites.TryGetValue(bone, out int known) ? known
            : opposites[bone] = skeleton.Find(Skeleton.Opposite(skeleton.Bones[bone].Name), line).Index;
    }

    private Bone FindBone(string name, int line) =>
        skeleton?.Find(name, line) ?? throw new ContentException("A mesh that names bones needs a \"Skeleton\".", line);
}
