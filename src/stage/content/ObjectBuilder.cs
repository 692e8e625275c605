/*
 * Turns a tree of ObjectContent into detached scene objects in two passes. Build makes each
 * object, hangs it under its parent, sets its placement, adds its components and notes the result
 * in built. Fill then walks built and sets the component fields, with this builder as the
 * resolver, so Resolve looks up references in that same list. Build has to run first, since Fill,
 * PrepareCopies and Resolve work only on what it has noted.
 */
namespace Stage.Content;

/// <summary>
/// Builds scene objects from their content, outside any scene. All objects are created before any field is set, so
/// references may point anywhere. An invalid field is logged and keeps its default.
/// </summary>
internal sealed class ObjectBuilder(IReferences assets) : IReferences
{
    /// <summary>
    /// An object's index here must equal its ObjectContent.Number, because Resolve finds targets by
    /// that number.
    /// </summary>
    private readonly List<(SceneObject Object, Component?[] Components, ObjectContent Content)> built = [];

    public SceneObject[] Build(List<ObjectContent> roots) => [.. roots.Select(root => Build(root, null))];

    private SceneObject Build(ObjectContent content, SceneNode? parent)
    {
        SceneObject o = SceneObject.Detached(content.Name, content.IsRect);
        if (parent != null)
            parent.Take(o.Node);
        (o.Tag, o.Layer) = (content.Tag, content.Layer);
        o.SetActive(content.Active);
        AuthoredType.SetAll(o.Node, content.Placement, this);
        if (o.Node is RectNode rect)
            rect.Layout();
        // Noting the object before its children gives depth-first order: a root is 0, its first
        // child 1, that child's first child 2. A component that could not be made stays as null,
        // so indices still match content.Components.
        built.Add((o, [.. content.Components.Select(part => Add(o, part.Type))], content));
        foreach (ObjectContent child in content.Children)
            Build(child, o.Node);
        return o;
    }

    private static Component? Add(SceneObject o, string type)
    {
        if (type == ObjectContent.Removed)
            return null;
        // SceneNode types are refused because the object already has its node, which Build has
        // placed by now.
        if (
            ContentTypes.Find(type) is not { IsAbstract: false } found
            || !found.IsAssignableTo(typeof(Component))
            || found.IsAssignableTo(typeof(SceneNode))
        )
        {
            DebugLog.Error($"{o.Name}: this program has no component {type}.");
            return null;
        }
        Component component = Cloner.Make(found);
        o.Take(component);
        return component;
    }

    public void PrepareCopies()
    {
        foreach (var (_, components, _) in built)
        foreach (Component? component in components)
            if (component != null)
                FieldCopier.Prepare(component.GetType());
    }

    public void Fill()
    {
        foreach (var (_, components, content) in built)
            for (int i = 0; i < components.Length; i++)
                if (components[i] != null)
                    AuthoredType.SetAll(components[i]!, content.Components[i].Fields, this);
    }

    public StageObject? Resolve(ContentValue value, Type type)
    {
        if (value.Data is not ObjectReference reference)
            return assets.Resolve(value, type);
        var (o, components, _) = built[reference.Target.Number];
        // A reference to a removed or unknown component gives null, from its empty slot.
        return reference.Component switch
        {
            ObjectReference.Itself => o,
            ObjectReference.Node => o.Node,
            var i => components[i],
        };
    }
}
