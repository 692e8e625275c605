/*
 * Searches an object, its descendants or its ancestors for components, and the scenes for objects.
 * The object's node is kept apart from the components list, so each component lookup has to
 * include it, and does so first. Single lookups return null when nothing matches, and those for
 * several return an empty array. The generic methods do the walking; the overloads that take a
 * Type mostly filter the generic results through Only.
 */
namespace Stage;

// Finding components and objects.
public sealed partial class SceneObject
{
    /// <summary>The first component that is, derives from or implements the type.</summary>
    public T? GetComponent<T>()
        where T : class
    {
        if (node is T own)
            return own;
        foreach (Component component in components)
            if (component is T wanted)
                return wanted;
        return null;
    }

    public Component? GetComponent(Type type)
    {
        if (type.IsInstanceOfType(node))
            return node;
        foreach (Component component in components)
            if (type.IsInstanceOfType(component))
                return component;
        return null;
    }

    /// <summary>By the class's name, with or without its namespace, base classes included.</summary>
    public Component? GetComponent(string typeName)
    {
        // Tries each component's whole class chain before the next component, up to but not
        // including StageObject. Since the node comes first, the name "Component" returns the
        // node.
        foreach (Component component in components.Prepend(node))
            for (
                Type? type = component.GetType();
                type != typeof(StageObject) && type is not null;
                type = type.BaseType
            )
                if (type.Name == typeName || type.FullName == typeName)
                    return component;
        return null;
    }

    /// <summary>
    /// The out value is null exactly when the result is false.
    /// </summary>
    public bool TryGetComponent<T>([System.Diagnostics.CodeAnalysis.NotNullWhen(true)] out T? component)
        where T : class => (component = GetComponent<T>()) is not null;

    public T[] GetComponents<T>()
        where T : class => components.Prepend(node).OfType<T>().ToArray();

    /// <summary>Depth first, this object first, children in order.</summary>
    public T? GetComponentInChildren<T>(bool includeInactive = false)
        where T : class
    {
        // An inactive object has no active descendants, so the whole branch can be left out.
        if (!includeInactive && !ActiveInHierarchy)
            return null;
        T? found = GetComponent<T>();
        // Stops at the first match, so later children are not visited.
        for (int i = 0; found is null && i < node.ChildCount; i++)
            found = node.GetChild(i).Owner.GetComponentInChildren<T>(includeInactive);
        return found;
    }

    public T[] GetComponentsInChildren<T>(bool includeInactive = false)
        where T : class
    {
        List<T> found = [];
        CollectInChildren(found, includeInactive);
        return [.. found];
    }

    /// <summary>
    /// Appends to the caller's list, so the recursion fills one list instead of joining an array
    /// per level. The order is the node, the other components, then each child's branch.
    /// </summary>
    internal void CollectInChildren<T>(List<T> found, bool includeInactive)
        where T : class
    {
        if (!includeInactive && !ActiveInHierarchy)
            return;
        if (node is T own)
            found.Add(own);
        foreach (Component component in components)
            if (component is T wanted)
                found.Add(wanted);
        for (int i = 0; i < node.ChildCount; i++)
            node.GetChild(i).Owner.CollectInChildren(found, includeInactive);
    }

    /// <summary>This object first, then upwards.</summary>
    public T? GetComponentInParent<T>(bool includeInactive = false)
        where T : class
    {
        // Inactive objects are skipped but the climb goes on, because an ancestor above an
        // inactive one can still be active. With A active, B inactive below it and C below B, a
        // search from C can still find a component on A.
        for (SceneNode? at = node; at != null; at = at.Parent)
            if ((includeInactive || at.Owner.ActiveInHierarchy) && at.Owner.GetComponent<T>() is { } found)
                return found;
        return null;
    }

    public T[] GetComponentsInParent<T>(bool includeInactive = false)
        where T : class
    {
        List<T> found = [];
        // Nearest objects come first, and within each the order of GetComponents.
        for (SceneNode? at = node; at != null; at = at.Parent)
            if (includeInactive || at.Owner.ActiveInHierarchy)
                found.AddRange(at.Owner.GetComponents<T>());
        return [.. found];
    }

    // These overloads are for scripts, which pass a class as a value.
    public Component[] GetComponents(Type type) => Only(type, GetComponents<Component>());

    /// <summary>
    /// Collects the whole subtree before taking the first match, in the same order as the generic
    /// version, which stops early.
    /// </summary>
    public Component? GetComponentInChildren(Type type, bool includeInactive = false) =>
        GetComponentsInChildren(type, includeInactive).FirstOrDefault();

    public Component[] GetComponentsInChildren(Type type, bool includeInactive = false) =>
        Only(type, GetComponentsInChildren<Component>(includeInactive));

    /// <summary>
    /// Climbs to the root before taking the nearest match.
    /// </summary>
    public Component? GetComponentInParent(Type type, bool includeInactive = false) =>
        GetComponentsInParent(type, includeInactive).FirstOrDefault();

    public Component[] GetComponentsInParent(Type type, bool includeInactive = false) =>
        Only(type, GetComponentsInParent<Component>(includeInactive));

    /// <summary>
    /// Keeps the order and accepts derived classes and implementations of an interface.
    /// </summary>
    private static Component[] Only(Type type, Component[] all) => Array.FindAll(all, type.IsInstanceOfType);

    /// <summary>An active object by its exact name, or by a path "a/b/c" from anywhere.</summary>
    public static SceneObject? Find(string name) => StageHost.Current.Scenes.Find(name);

    /// <summary>
    /// Gathers all matches and returns the first, or null if there is none.
    /// </summary>
    public static SceneObject? FindWithTag(string tag) => FindAllWithTag(tag).FirstOrDefault();

    /// <summary>
    /// Searches by node because an object has one, so its other components do not make it appear
    /// again. The tag must match exactly, including case.
    /// </summary>
    public static SceneObject[] FindAllWithTag(string tag) =>
        [.. FindAll<SceneNode>().Select(found => found.Owner).Where(o => o.Tag == tag)];
}
