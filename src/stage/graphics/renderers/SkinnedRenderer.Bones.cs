using Stage.Animation;

namespace Stage;

// Finding the bones by name, and the box around their present pose.
public sealed partial class SkinnedRenderer
{
    /// <summary>
    /// Searches below this object and then below each ancestor in turn, but not above the object that animates it, so
    /// that a part never binds to another character.
    /// </summary>
    private SceneNode?[] FindBones()
    {
        if (SharedMesh == null || SharedMesh.BoneNames is not [var first, ..] names || Owner == null)
            return [];
        for (SceneNode? above = Node; above != null; above = above.Parent)
        {
            SceneNode root = above;
            if (root.FindBelow(first) != null)
                return Array.ConvertAll(names, root.FindBelow);
            if (root.GetComponent<AnimatingBehaviour>() != null)
                break;
        }
        return [];
    }

    /// <summary>A skinned vertex is a weighted mean of points in its bones' boxes, so their union contains it.</summary>
    private Bounds PosedBounds(Mesh mesh)
    {
        Bounds?[] boxes = mesh.BoneBounds;
        Matrix4x4[] matrices = boxes.Length > 0 && Bones.Length > 0 ? Pose() : [];
        Bounds? all = null;
        for (int bone = 0; bone < boxes.Length && bone < matrices.Length; bone++)
        {
            if (boxes[bone] is not { } box)
                continue;
            box = box.Transformed(matrices[bone]);
            box.Encapsulate(all ?? box);
            all = box;
        }
        return all ?? mesh.Bounds.Transformed(Node.LocalToWorld);
    }
}
