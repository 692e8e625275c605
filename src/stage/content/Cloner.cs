using System.Collections.Concurrent;
using System.Linq.Expressions;

namespace Stage.Content;

/// <summary>Copies objects with everything that content can say about them.</summary>
public static class Cloner
{
    private static readonly ConcurrentDictionary<Type, Func<Component>> Makers = new();

    /// <summary>References inside the original lead into the copy. Hooks run when the copy is complete and in place.</summary>
    public static T Clone<T>(T original, SceneNode? parent, bool keepWorld, Vector3? position, Quaternion? rotation) where T : StageObject
    {
        StageObject source = original;
        SceneObject? tree = source as SceneObject;
        if (source is Component component) tree = component.Owner;
        if (tree == null) return (T)CloneAsset(source);

        CopyMap map = new();
        SceneObject copy = Build(tree, map);
        Fill(tree, copy, map);
        Place(tree.Node, copy, parent, keepWorld, position, rotation);
        return map.Follow(original);
    }

    /// <summary>The same without a place in any scene, as a part of a larger template.</summary>
    internal static SceneObject CloneDetached(SceneObject original)
    {
        CopyMap map = new();
        SceneObject copy = Build(original, map);
        Fill(original, copy, map);
        return copy;
    }

    private static SceneObject Build(SceneObject original, CopyMap map)
    {
        SceneObject copy = SceneObject.Detached(original.Name, original.Node is RectNode);
        copy.SetActive(original.ActiveSelf);
        copy.Layer = original.Layer;
        copy.Tag = original.Tag;
        copy.Node.CopyPlacement(original.Node);
        map.Add(original, copy);
        map.Add(original.Node, copy.Node);
        for (int i = 0; i < original.Components.Count; i++)
        {
            Component part = Make(original.Components[i].GetType());
            copy.Take(part);
            map.Add(original.Components[i], part);
        }
        for (int i = 0; i < original.Node.ChildCount; i++) copy.Node.Take(Build(original.Node.GetChild(i).Owner, map).Node);
        return copy;
    }

    private static void Fill(SceneObject original, SceneObject copy, CopyMap map)
    {
        for (int i = 0; i < copy.Components.Count; i++) FieldCopier.Copy(original.Components[i], copy.Components[i], map);
        for (int i = 0; i < copy.Node.ChildCount; i++) Fill(original.Node.GetChild(i).Owner, copy.Node.GetChild(i).Owner, map);
    }

    internal static Component Make(Type type) =>
        Makers.GetOrAdd(type, static t => Expression.Lambda<Func<Component>>(Expression.New(t)).Compile())();

    private static void Place(SceneNode original, SceneObject copy, SceneNode? parent, bool keepWorld, Vector3? position, Quaternion? rotation)
    {
        if (position is { } at) copy.Node.LocalPosition = parent == null ? at : parent.WorldToLocal.MultiplyPoint3x4(at);
        if (rotation is { } turn) copy.Node.LocalRotation = parent == null ? turn : parent.Rotation.Inverse * turn;
        if (keepWorld && original.Parent != null)
        {
            copy.Node.LocalPosition = original.Position;
            copy.Node.LocalRotation = original.Rotation;
            copy.Node.LocalScale = original.WorldScale;
        }
        StageHost.Current.Scenes.Place(copy, parent, keepWorld);
    }

    private static StageObject CloneAsset(StageObject original)
    {
        if (original is SceneMaterial material) return new SceneMaterial(material) { Name = material.Name };
        if (original is Graphics.VolumeProfile profile) return profile.Copy();
        var copy = (StageObject)Activator.CreateInstance(original.GetType(), true)!;
        copy.Name = original.Name;
        FieldCopier.Copy(original, copy, new CopyMap());
        return copy;
    }
}
