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

    /// <summary>The name of the object that carries this component.</summary>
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

    /// <summary>The component's own enabled flag; always true for components without one.</summary>
    private protected virtual bool WantsOn => true;

    protected virtual void WhenCreated() { }

    protected virtual void WhenEnabled() { }

    protected virtual void WhenDisabled() { }

    protected virtual void WhenDestroyed() { }

    /// <summary>Called when the object or one of its ancestors gets a new parent.</summary>
    protected internal virtual void WhenParentChanged() { }

    internal virtual void WhenObjectSwitched(bool on) => Refresh();

    /// <summary>
    /// Runs the creation, enable or disable hooks that the object's active state and the enabled flag now call for.
    /// </summary>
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
    /// Called when the component becomes active, to register it for updates. If a hook enables or disables its own
    /// component, this or <see cref="Left"/> can be called twice in a row.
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

    /// <summary>Runs the disable and destruction hooks. Later calls do nothing.</summary>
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

    /// <summary>Releases unmanaged resources. Runs even if the component's creation hook never did.</summary>
    internal virtual void Released() { }

    // These forward to the component's object.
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
