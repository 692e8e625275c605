using System.Collections.Concurrent;
using System.Reflection;
using Stage.Scenes;

namespace Stage;

/// <summary>
/// An object in a scene, with a name, a place in the hierarchy, and components. A template is a scene object that
/// belongs to no scene; its hooks never run.
/// </summary>
public sealed partial class SceneObject : StageObject
{
    [PerProcess]
    private static readonly ConcurrentDictionary<Type, Type[]> Requirements = new();

    private readonly List<Component> components = [];
    private SceneNode node;
    private bool activeSelf = true;
    private int layer;

    /// <summary>Makes an object at the root of the active scene.</summary>
    public SceneObject(string name = "New Object", params Type[] components)
        : this(name, new SceneNode())
    {
        foreach (Type type in components)
            if (type.IsAssignableTo(typeof(SceneNode)))
                UseNode(type);
        StageHost.Current.Scenes.Place(this);
        Activation.Refresh(this);
        foreach (Type type in components)
            if (!type.IsAssignableTo(typeof(SceneNode)))
                AddComponent(type);
    }

    private SceneObject(string name, SceneNode node)
    {
        Name = name;
        this.node = node;
        node.Owner = this;
    }

    public SceneNode Node => node;

    /// <summary>
    /// The object's own active flag. The object is active in the hierarchy only if its ancestors are too.
    /// </summary>
    public bool ActiveSelf => activeSelf;
    public bool ActiveInHierarchy { get; internal set; }

    public int Layer
    {
        get => layer;
        set
        {
            layer = Maths.Clamp(value, 0, 31);
            PlacementChanged?.Invoke();
        }
    }
    public string Tag { get; set; } = "Untagged";

    /// <summary>The scene that holds the object; invalid for a template.</summary>
    public Scene Scene => new(Home);
    internal LoadedScene? Home;

    /// <summary>
    /// Raised when the layer is set, and when the node's cached world matrix becomes invalid. Further moves raise
    /// nothing until that matrix has been read.
    /// </summary>
    internal Action? PlacementChanged;

    /// <summary>The rigid body of this object that takes part in the simulation.</summary>
    internal RigidBody? ActiveBody;

    public IReadOnlyList<Component> Components => components;

    /// <summary>The same list, for loops that must not allocate an enumerator. Callers must not change it.</summary>
    internal List<Component> ComponentList => components;

    public void SetActive(bool active)
    {
        if (activeSelf == active)
            return;
        activeSelf = active;
        Activation.Refresh(this);
    }

    /// <summary>Replaces the node with one of a derived class, keeping placement, parent and children.</summary>
    private SceneNode UseNode(Type type)
    {
        if (type.IsInstanceOfType(node))
            return node;
        var replacement = (SceneNode)Content.Cloner.Make(type);
        replacement.Owner = this;
        replacement.TakeOver(node);
        node = replacement;
        replacement.AfterTakeOver();
        return replacement;
    }

    public T AddComponent<T>()
        where T : Component => (T)AddComponent(typeof(T));

    /// <summary>
    /// Adds a component, after those it requires. On an active object its creation and enable hooks run inside this
    /// call.
    /// </summary>
    public Component AddComponent(Type type)
    {
        if (IsDestroyed)
            throw new InvalidOperationException($"{Name} is destroyed and takes no component.");
        if (type.IsAssignableTo(typeof(SceneNode)))
            return UseNode(type);
        if (type.IsAbstract || !type.IsAssignableTo(typeof(Component)))
            throw new ArgumentException($"{type} is no component that can be added.");
        foreach (
            Type needed in Requirements.GetOrAdd(
                type,
                static t => [.. t.GetCustomAttributes<RequiresAttribute>(true).Select(r => r.Component)]
            )
        )
            GetOrAddComponent(needed);
        Component component = Content.Cloner.Make(type);
        Take(component);
        component.Refresh();
        return component;
    }

    public T GetOrAddComponent<T>()
        where T : Component => (T)GetOrAddComponent(typeof(T));

    public Component GetOrAddComponent(Type type)
    {
        Component? found = GetComponent(type);
        return found != null ? found : AddComponent(type);
    }

    /// <summary>Attaches a component without running hooks, while an object is being loaded or cloned.</summary>
    internal void Take(Component component)
    {
        component.Owner = this;
        components.Add(component);
    }

    internal void Forget(Component component) => components.RemoveSame(component);

    public bool CompareTag(string tag) => Tag == tag;

    /// <summary>
    /// Calls the method of that name on every component that has one, with the argument if it takes one.
    /// </summary>
    public void SendMessage(string method, object? argument = null) =>
        Messages.Send(this, GetComponents<Component>(), method, argument);

    /// <summary>Sends a message to this object and all its active ancestors.</summary>
    public void SendMessageUpwards(string method, object? argument = null) =>
        Messages.Send(this, GetComponentsInParent<Component>(), method, argument);

    /// <summary>Sends a message to this object and all its active descendants.</summary>
    public void BroadcastMessage(string method, object? argument = null) =>
        Messages.Send(this, GetComponentsInChildren<Component>(), method, argument);

    /// <summary>
    /// The disable and destruction hooks of the whole tree run before anything is removed, so they can still reach the
    /// other objects.
    /// </summary>
    internal override void TearDown()
    {
        List<SceneObject> retired = [];
        Activation.Refresh(this);
        Retire(retired);
        for (int i = retired.Count - 1; i >= 0; i--)
            retired[i].Release();
    }

    /// <summary>Runs the hooks parents first, so a child that they reparent elsewhere survives.</summary>
    private void Retire(List<SceneObject> retired)
    {
        retired.Add(this);
        foreach (Component component in components.ToArray())
            component.Retire();
        if (node.ChildCount == 0)
            return;
        foreach (SceneObject child in node.Children.Select(below => below.Owner).ToArray()) // a hook may replace a node
            if (child.Node.Parent == node && child.BeginEnd())
                child.Retire(retired);
    }

    private void Release()
    {
        while (components.Count > 0)
        {
            Component last = components[^1];
            components.RemoveAt(components.Count - 1);
            last.End();
        }
        node.Unlink();
        node.MarkDestroyed();
        (activeSelf, Home) = (false, null);
        MarkDestroyed();
    }
}
