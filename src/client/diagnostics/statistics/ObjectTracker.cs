/// <summary>Tells a callback when its object is enabled, disabled or destroyed.</summary>
public partial class ObjectTracker : ScriptComponent
{
    /// <summary>
    /// Hears the trackers that have no <see cref="OnEvent"/>, and so each tracker's first "OnEnable".
    /// </summary>
    [PerHost]
    public static Action<string, ObjectTracker>? OnGlobalEvent { get; set; }

    /// <summary>Called with "OnEnable", "OnDisable" or "OnDestroy".</summary>
    [NotAuthored]
    public Action<string, ObjectTracker>? OnEvent { get; set; }

    /// <summary>The name that the object had when the tracker was first enabled.</summary>
    public string DebugName { get; private set; } = "";

    /// <summary>Returns the object's tracker, adding one if needed. Returns null for a destroyed object.</summary>
    public static ObjectTracker? Track(SceneObject? target) =>
        target == null ? null : (ObjectTracker)target.GetOrAddComponent(typeof(ObjectTracker));

    protected override void WhenEnabled()
    {
        if (DebugName.Length == 0)
            DebugName = Name;
        DispatchEvent("OnEnable");
    }

    protected override void WhenDisabled() => DispatchEvent("OnDisable");

    protected override void WhenDestroyed()
    {
        DispatchEvent("OnDestroy");
        OnEvent = null;
    }

    private void DispatchEvent(string eventName) => (OnEvent ?? OnGlobalEvent)?.Invoke(eventName, this);
}
