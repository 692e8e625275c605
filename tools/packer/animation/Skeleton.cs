using Stage;
using Stage.Content;

namespace Packer;

/// <summary>One node of a skeleton in its rest pose.</summary>
/// <param name="ToRoot">From the bone's space to that of the template's root.</param>
internal sealed record Bone(
    int Index,
    string Name,
    Vector3 Position,
    Quaternion Rotation,
    Vector3 Scale,
    Matrix4x4 ToRoot,
    Bone? Parent
);

/// <summary>The nodes below the root of a template, as the bones that meshes and clips name.</summary>
internal sealed class Skeleton
{
    private readonly string name;
    private readonly List<Bone> bones = [];

    private Skeleton(string name, ObjectContent root)
    {
        this.name = name;
        AddChildren(root, null);
    }

    /// <summary>Depth first.</summary>
    public IReadOnlyList<Bone> Bones => bones;

    /// <summary>Opens the template that the field "Skeleton" names. Returns null if there is no such field.</summary>
    public static Skeleton? Of(AssetCompiler compiler, ContentRecord fields)
    {
        if (fields.Find("Skeleton") is not { } value)
            return null;
        string name = ObjectSource.Text(value);
        return new(name, compiler.Objects.OpenTemplate(name, value.Line).Root);
    }

    /// <summary>Returns the name of the same bone on the other side of the body, or the name itself.</summary>
    public static string Opposite(string bone) =>
        bone.Contains(" L ") ? bone.Replace(" L ", " R ") : bone.Replace(" R ", " L ");

    /// <summary>Finds a bone by its name, or else by the last words of its name: "L Foot" for "Bip01 L Foot".</summary>
    public Bone Find(string bone, int line) =>
        Named(bone) switch
        {
            [var only] => only,
            [] => throw new ContentException($"The skeleton \"{name}\" has no bone \"{bone}\".", line),
            _ => throw new ContentException($"The skeleton \"{name}\" has several bones named \"{bone}\".", line),
        };

    private List<Bone> Named(string bone) =>
        bones.FindAll(candidate => candidate.Name == bone) is { Count: > 0 } exact
            ? exact
            : bones.FindAll(candidate => candidate.Name.EndsWith(" " + bone, StringComparison.Ordinal));

    private void AddChildren(ObjectContent parent, Bone? above)
    {
        foreach (ObjectContent node in parent.Children)
        {
            Vector3 position = Read(node, nameof(SceneNode.LocalPosition), Vector3.Zero);
            Quaternion rotation = Read(node, nameof(SceneNode.LocalRotation), Quaternion.Identity);
            Vector3 scale = Read(node, nameof(SceneNode.LocalScale), Vector3.One);
            Matrix4x4 toRoot = Matrix4x4.Trs(position, rotation, scale) * (above?.ToRoot ?? Matrix4x4.Identity);
            bones.Add(new(bones.Count, node.Name, position, rotation, scale, toRoot, above));
            AddChildren(node, bones[^1]);
        }
    }

    private static T Read<T>(ObjectContent node, string field, T fallback) =>
        node.Placement.Find(field) is { } value ? AssetCompiler.Read<T>(value) : fallback;
}
