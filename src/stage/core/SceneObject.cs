using Stage.Scenes;

namespace Stage;

/// <summary>A thing in a scene: a name, a place in the hierarchy, and components. A template is the same outside any scene:
/// none of its hooks run.</summary>
public sealed class SceneObject : StageObject
{
    private readonly List<Component> components = [];
    private SceneNode node;
    private bool activeSelf = true;
    private int layer;

    /// <summary>Makes an object at the root of the active scene.</summary>
    public SceneObject(string name = "New Object", params Type[] components) : this(name, false)
    {
        if (components.Contains(typeof(RectNode))) UseRectNode();
        StageHost.Current.Scenes.Place(this, null);
        foreach (Type type in components) if (!type.IsAssignableTo(typeof(SceneNode))) AddComponent(type);
    }

    private SceneObject(string name, bool rect)
    {
        Name = name;
        node = rect ? new RectNode() : new SceneNode();
        node.Owner = this;
    }

    /// <summary>An object outside every scene, as a template has them.</summary>
    public static SceneObject Detached(string name, bool rect = false) => new(name, rect);

    public SceneNode Node => node;

    /// <summary>The object's own switch; whether it shows also depends on those above it.</summary>
    public bool ActiveSelf => activeSelf;
    public bool ActiveInHierarchy { get; private set; }

    public int Layer { get => layer; set => layer = Maths.Clamp(value, 0, 31); }
    public string Tag { get; set; } = "Untagged";

    /// <summary>The scene that holds the object; invalid for a template.</summary>
    public Scene Scene => new(SceneHandle);
    internal int SceneHandle;
    internal bool IsPlaced;

    public IReadOnlyList<Component> Components => components;

    public void SetActive(bool active)
    {
        if (activeSelf == active) return;
        activeSelf = active;
        RefreshActive();
    }

    /// <summary>Carries a change of any switch down the hierarchy: parents first when switching on, children first when off.</summary>
    internal void RefreshActive()
    {
        SceneNode? parent = node.Parent;
        bool active = IsPlaced && activeSelf && (parent == null || parent.Owner.ActiveInHierarchy);
        if (active == ActiveInHierarchy) return;
        ActiveInHierarchy = active;
        if (active) RefreshComponents();
        for (int i = 0; i < node.ChildCount; i++) node.GetChild(i).Owner.RefreshActive();
        if (!active) RefreshComponents();
        node.WhenActiveChanged();
    }

    private void RefreshComponents()
    {
        for (int i = 0; i < components.Count; i++) components[i].Refresh();
    }

    /// <summary>Swaps the plain node for a rectangle, keeping placement, parent and children.</summary>
    public RectNode UseRectNode()
    {
        if (node is RectNode rect) return rect;
        rect = new RectNode { Owner = this };
        rect.TakeOver(node);
        node = rect;
        rect.Settle();
        return rect;
    }

    public T AddComponent<T>() where T : Component => (T)AddComponent(typeof(T));

    /// <summary>Adds a component, after those it requires. On an active object its creation and enable hooks run inside this call.</summary>
    public Component AddComponent(Type type)
    {
        if (type.IsAssignableTo(typeof(SceneNode))) return type == typeof(RectNode) ? UseRectNode() : node;
        if (type.IsAbstract || !type.IsAssignableTo(typeof(Component))) throw new ArgumentException($"{type} is no component that can be added.");
        foreach (RequiresAttribute needed in type.GetCustomAttributes(typeof(RequiresAttribute), true).Cast<RequiresAttribute>())
            if (needed.Component == typeof(RectNode)) UseRectNode();
            else if (GetComponent(needed.Component) == null) AddComponent(needed.Component);
        var component = (Component)Activator.CreateInstance(type, true)!;
        component.Owner = this;
        components.Add(component);
        if (ActiveInHierarchy) component.Refresh();
        return component;
    }

    /// <summary>Takes a component as it is, for an object that content or a copy puts together; no hook runs.</summary>
    internal void Take(Component component)
    {
        component.Owner = this;
        components.Add(component);
    }

    internal void Forget(Component component) => components.Remove(component);

    /// <summary>The first component that is, derives from or implements the type.</summary>
    public T? GetComponent<T>() where T : class
    {
        if (node is T own) return own;
        foreach (Component component in components) if (component is T wanted) return wanted;
        return null;
    }

    public Component? GetComponent(Type type)
    {
        if (type.IsInstanceOfType(node)) return node;
        foreach (Component component in components) if (type.IsInstanceOfType(component)) return component;
        return null;
    }

    /// <summary>By the class's name, with or without its namespace, base classes included.</summary>
    public Component? GetComponent(string typeName)
    {
        foreach (Component component in components.Prepend(node))
            for (Type? type = component.GetType(); type != typeof(StageObject) && type is not null; type = type.BaseType)
                if (type.Name == typeName || type.FullName == typeName) return component;
        return null;
    }

    public bool TryGetComponent<T>([System.Diagnostics.CodeAnalysis.NotNullWhen(true)] out T? component) where T : class =>
        (component = GetComponent<T>()) is not null;

    public T[] GetComponents<T>() where T : class => components.Prepend(node).OfType<T>().ToArray();

    /// <summary>Depth first, this object first, children in order.</summary>
    public T? GetComponentInChildren<T>(bool includeInactive = false) where T : class
    {
        if (!includeInactive && !ActiveInHierarchy) return null;
        T? found = GetComponent<T>();
        for (int i = 0; found is null && i < node.ChildCount; i++) found = node.GetChild(i).Owner.GetComponentInChildren<T>(includeInactive);
        return found;
    }

    public T[] GetComponentsInChildren<T>(bool includeInactive = false) where T : class
    {
        List<T> found = [];
        CollectInChildren(found, includeInactive);
        return [.. found];
    }

    internal void CollectInChildren<T>(List<T> found, bool includeInactive) where T : class
    {
        if (!includeInactive && !ActiveInHierarchy) return;
        if (node is T own) found.Add(own);
        foreach (Component component in components) if (component is T wanted) found.Add(wanted);
        for (int i = 0; i < node.ChildCount; i++) node.GetChild(i).Owner.CollectInChildren(found, includeInactive);
    }

    /// <summary>This object first, then upwards.</summary>
    public T? GetComponentInParent<T>(bool includeInactive = false) where T : class => GetComponentsInParent<T>(includeInactive).FirstOrDefault();

    public T[] GetComponentsInParent<T>(bool includeInactive = false) where T : class
    {
        List<T> found = [];
        for (SceneNode? at = node; at != null; at = at.Parent)
            if (includeInactive || at.Owner.ActiveInHierarchy) found.AddRange(at.Owner.GetComponents<T>());
        return [.. found];
    }

    public bool CompareTag(string tag) => Tag == tag;

    /// <summary>Calls the method of that name on every component that has one, with the argument if it takes one.</summary>
    public void SendMessage(string method, object? argument = null) => Messages.Send(this, method, argument);

    /// <summary>An active object by its exact name, or by a path "a/b/c" from anywhere.</summary>
    public static SceneObject? Find(string name) => StageHost.Current.Scenes.Find(name);
    public static SceneObject? FindWithTag(string tag) => StageHost.Current.Scenes.Active().FirstOrDefault(o => o.Tag == tag);
    public static SceneObject[] FindAllWithTag(string tag) => StageHost.Current.Scenes.Active().Where(o => o.Tag == tag).ToArray();

    internal override void TearDown()
    {
        if (activeSelf) { activeSelf = false; RefreshActive(); }
        node.TearDownTree();
    }

    /// <summary>Second half of a destruction, when nothing in the tree is active any more.</summary>
    internal void TearDownComponents()
    {
        while (components.Count > 0)
        {
            Component last = components[^1];
            last.IsDoomed = true;
            last.TearDown();
            last.MarkDestroyed();
        }
    }
}
