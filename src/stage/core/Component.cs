namespace Stage;

/// <summary>A part of a scene object. Hooks come in this order: created, enabled; before destruction disabled, destroyed.
/// They start when the object is first active in a scene, inside the call that made it so.</summary>
public abstract class Component : StageObject
{
    private SceneObject owner = null!;

    /// <summary>The object that carries this component.</summary>
    public SceneObject Owner { get => owner; internal set => owner = value; }
    public SceneNode Node => owner.Node;

    public override string Name { get => owner != null ? owner.Name : base.Name; set { if (owner != null) owner.Name = value; else base.Name = value; } }

    [NotAuthored] public string Tag { get => owner.Tag; set => owner.Tag = value; }

    internal bool WasCreated { get; private set; }
    internal bool TakesPart { get; private set; }

    /// <summary>The component's own switch, where it has one.</summary>
    private protected virtual bool WantsOn => true;

    protected virtual void WhenCreated() { }
    protected virtual void WhenEnabled() { }
    protected virtual void WhenDisabled() { }
    protected virtual void WhenDestroyed() { }

    /// <summary>The object, or one above it, was hung under another parent.</summary>
    protected internal virtual void WhenParentChanged() { }

    /// <summary>Brings the component in step with its object and its switch.</summary>
    internal void Refresh()
    {
        bool active = owner.ActiveInHierarchy;
        if (active && !WasCreated)
        {
            WasCreated = true;
            Guard(WhenCreated);
            active = !IsDestroyed && owner.ActiveInHierarchy;
        }
        bool on = active && WantsOn;
        if (on == TakesPart) return;
        TakesPart = on;
        if (on) { Guard(WhenEnabled); if (TakesPart) Joined(); }
        else { Left(); Guard(WhenDisabled); }
    }

    /// <summary>Takes part in frames from now on.</summary>
    private protected virtual void Joined() { }
    private protected virtual void Left() { }

    private protected void Guard(Action hook)
    {
        try { hook(); }
        catch (Exception error) { DebugLog.Exception(error, this); }
    }

    internal override void TearDown()
    {
        if (TakesPart) { TakesPart = false; Left(); Guard(WhenDisabled); }
        if (WasCreated) Guard(WhenDestroyed);
        Released();
        if (owner != null) owner.Forget(this);
    }

    /// <summary>Gives back what lies outside managed memory. Runs even for a component that was never created.</summary>
    internal virtual void Released() { }

    public T? GetComponent<T>() where T : class => owner.GetComponent<T>();
    public Component? GetComponent(Type type) => owner.GetComponent(type);
    public Component? GetComponent(string typeName) => owner.GetComponent(typeName);
    public T[] GetComponents<T>() where T : class => owner.GetComponents<T>();
    public T? GetComponentInChildren<T>(bool includeInactive = false) where T : class => owner.GetComponentInChildren<T>(includeInactive);
    public T[] GetComponentsInChildren<T>(bool includeInactive = false) where T : class => owner.GetComponentsInChildren<T>(includeInactive);
    public T? GetComponentInParent<T>(bool includeInactive = false) where T : class => owner.GetComponentInParent<T>(includeInactive);
    public T[] GetComponentsInParent<T>(bool includeInactive = false) where T : class => owner.GetComponentsInParent<T>(includeInactive);
    public bool CompareTag(string tag) => owner.CompareTag(tag);
    public void SendMessage(string method, object? argument = null) => owner.SendMessage(method, argument);
}

/// <summary>A component that can be switched off by itself.</summary>
public abstract class Behaviour : Component
{
    private bool enabled = true;

    public bool Enabled
    {
        get => enabled;
        set { enabled = value; if (Owner != null) Refresh(); }
    }

    public bool IsActiveAndEnabled => TakesPart;

    private protected override bool WantsOn => enabled;
}
