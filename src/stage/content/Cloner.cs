/*
 * Copies a tree of scene objects in two passes that share one CopyMap. Build makes the copies and
 * enters every object, node and component in the map; Fill then copies the components' fields, so
 * a reference to an object later in the tree already finds its copy. Clone places and links the
 * finished tree before it triggers activation, and returns the counterpart of what it was given.
 */
using System.Reflection;
using System.Runtime.ExceptionServices;

namespace Stage.Content;

/// <summary>Clones objects with all their authored fields. Assets copy themselves.</summary>
internal static class Cloner
{
    /// <summary>
    /// References within the original are remapped to the clone. Lifecycle hooks run once the clone is complete and
    /// placed.
    /// </summary>
    internal static T Clone<T>(
        T original,
        SceneNode? parent,
        bool keepWorld,
        (Vector3 Position, Quaternion Rotation)? place
    )
        where T : StageObject
    {
        StageObject source = original;
        if (source == null)
            throw new ArgumentNullException(nameof(original), "What is to be copied is missing or destroyed.");
        // A component stands for its owner: the owner is copied with all its children, not the
        // component alone.
        SceneObject? tree = source is Component component ? component.Owner : source as SceneObject;
        if (tree == null)
            return (T)source.Copy();

        CopyMap map = new();
        SceneObject copy = Build(tree, map);
        Fill(tree, copy, map);
        if (keepWorld && tree.Node.Parent != null)
        {
            // The copy is still detached, so its local values are its world values. Taking the
            // original's world placement keeps it where the original stands.
            copy.Node.LocalPosition = tree.Node.Position;
            copy.Node.LocalRotation = tree.Node.Rotation;
            copy.Node.LocalScale = tree.Node.WorldScale;
        }
        StageHost.Current.Scenes.Place(copy);
        if (parent != null)
            copy.Node.Link(parent, keepWorld);
        // An explicit place is applied after linking, so it overrides the position and rotation
        // that keepWorld preserved.
        if (place is var (position, rotation))
            copy.Node.SetPositionAndRotation(position, rotation);
        if (parent != null)
            copy.Node.NotifyReparented();
        else
            Activation.Refresh(copy);
        return map.Remap(original);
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
        // Parts are added in the original's order, because Fill pairs originals and copies by
        // index.
        for (int i = 0; i < original.Components.Count; i++)
        {
            Component part = Make(original.Components[i].GetType());
            copy.Take(part);
            map.Add(original.Components[i], part);
        }
        for (int i = 0; i < original.Node.ChildCount; i++)
            copy.Node.Take(Build(original.Node.GetChild(i).Owner, map).Node);
        return copy;
    }

    private static void Fill(SceneObject original, SceneObject copy, CopyMap map)
    {
        for (int i = 0; i < copy.Components.Count; i++)
            FieldCopier.Copy(original.Components[i], copy.Components[i], map);
        for (int i = 0; i < copy.Node.ChildCount; i++)
            Fill(original.Node.GetChild(i).Owner, copy.Node.GetChild(i).Owner, map);
    }

    /// <summary>
    /// Also accepts a non-public constructor, and lets the caller see the constructor's own
    /// exception instead of the reflection wrapper.
    /// </summary>
    internal static Component Make(Type type)
    {
        // The overload that does not wrap exceptions takes ten times as long, and allocates.
        try
        {
            return (Component)Activator.CreateInstance(type, true)!;
        }
        catch (TargetInvocationException error)
        {
            ExceptionDispatchInfo.Throw(error.InnerException!);
            throw;
        }
    }
}
