namespace Stage;

/// <summary>
/// A part of a scene object. Hooks come in this order: created, enabled; before destruction disabled, destroyed. They
/// start when the object is first active in a scene, inside the call that made it so.
/// </summary>
public abstract class Component : StageObject
{
    private SceneObject owner = null!;
    private bool wasCreated;
    private bool hasRetired;

    /// <summary>The object that carries this component.</summary>
    public SceneObject Owner
    {
        get => owner;
        internal set => owner = value;
    }
    public SceneNode Node => owner.Node;

    /// <summary>That of its object.</summary>
    public override string Name
    {
        get => ReferenceEquals(owner, null) ? "" : owner.Name;
        set
        {
            if (owner != null)
                owner.Name = value;
        }
    }

    [NotAuthored]
    public string Tag
    {
        get => owner.Tag;
        set => owner.Tag = value;
    }

    internal bool TakesPart { get; private set; }

    /// <summary>The component's own switch, where it has one.</summary>
    private protected virtual bool WantsOn => true;

    protected virtual void WhenCreated() { }

    protected virtual void WhenEnabled() { }

    protected virtual void WhenDisabled() { }

    protected virtual void WhenDestroyed() { }

    /// <summary>The object, or one above it, was hung under another parent.</summary>
    protected internal virtual void WhenParentChanged() { }

    internal virtual void WhenObjectSwitched(bool on) => Refresh();

    /// <summary>Brings the component in step with its object and its switch.</summary>
    internal void Refresh()
    {
        if (hasRetired)
            return;
        if (owner.ActiveInHierarchy && !wasCreated)
        {
            wasCreated = true;
            Guard(static component => component.WhenCreated());
        }
        Switch(!hasRetired && owner.ActiveInHierarchy && WantsOn);
    }

    private void Switch(bool on)
    {
        if (on == TakesPart)
            return;
        TakesPart = on;
        if (on)
        {
            Guard(static component => component.WhenEnabled());
            if (TakesPart)
                Joined();
        }
        else
        {
            Left();
            Guard(static component => component.WhenDisabled());
        }
    }

    /// <summary>
    /// Takes part in frames from now on. Hooks that switch their own component make either come twice in a row.
    /// </summary>
    private protected virtual void Joined() { }

    private protected virtual void Left() { }

    private protected void Guard(Action hook) => Guard(_ => hook());

    internal void Guard(Action<Component> hook)
    {
        try
        {
            hook(this);
        }
        catch (Exception error)
        {
            DebugLog.Exception(error, this);
        }
    }

    /// <summary>Runs the last hooks, once.</summary>
    internal virtual void Retire()
    {
        if (hasRetired)
            return;
        hasRetired = true;
        Switch(false);
        if (wasCreated)
            Guard(static component => component.WhenDestroyed());
    }

    internal override void TearDown()
    {
        Retire();
        Released();
        if (owner != null)
            owner.Forget(this);
    }

    /// <summary>
    /// Gives back what lies outside managed memory. Runs even for a component that was never created.
    /// </summary>
    internal virtual void Released() { }

    // The look-ups and messages of its object.
    public T? GetComponent<T>()
        where T : class => owner.GetComponent<T>();

    public Component? GetComponent(Type type) => owner.GetComponent(type);

    public Component? GetComponent(string typeName) => owner.GetComponent(typeName);

    public T[] GetComponents<T>()
        where T : class => owner.GetComponents<T>();

    public Component[] GetComponents(Type type) => owner.GetComponents(type);

    public T? GetComponentInChildren<T>(bool includeInactive = false)
        where T : class => owner.GetComponentInChildren<T>(includeInactive);

    public Component? GetComponentInChildren(Type type, bool includeInactive = false) =>
        owner.GetComponentInChildren(type, includeInactive);

    public T[] GetComponentsInChildren<T>(bool includeInactive = false)
        where T : class => owner.GetComponentsInChildren<T>(includeInactive);

    public Component[] GetComponentsInChildren(Type type, bool includeInactive = false) =>
        owner.GetComponentsInChildren(type, includeInactive);

    public T? GetComponentInParent<T>(bool includeInactive = false)
        where T : class => owner.GetComponentInParent<T>(includeInactive);

    public Component? GetComponentInParent(Type type, bool includeInactive = false) =>
        owner.GetComponentInParent(type, includeInactive);

    public T[] GetComponentsInParent<T>(bool includeInactive = false)
        where T : class => owner.GetComponentsInParent<T>(includeInactive);

    public Component[] GetComponentsInParent(Type type, bool includeInactive = false) =>
        owner.GetComponentsInParent(type, includeInactive);

    public bool CompareTag(string tag) => owner.CompareTag(tag);

    public void SendMessage(string method, object? argument = null) => owner.SendMessage(method, argument);

    public void SendMessageUpwards(string method, object? argument = null) =>
        owner.SendMessageUpwards(method, argument);

    public void BroadcastMessage(string method, object? argument = null) => owner.BroadcastMessage(method, argument);
}
