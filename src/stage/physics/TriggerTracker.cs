namespace Stage.Collisions;

/// <summary>
/// Finds what overlaps each trigger and calls the trigger hooks. One of the two colliders must have a body or be a
/// character controller. A collider that is disabled or destroyed inside a trigger leaves it without a call.
/// </summary>
internal sealed class TriggerTracker(CollisionScene scene)
{
    private HashSet<(ColliderProxy, ColliderProxy)> previous = [];
    private HashSet<(ColliderProxy, ColliderProxy)> current = [];
    private readonly List<ScriptComponent> listeners = [];

    public void Run()
    {
        (previous, current) = (current, previous);
        current.Clear();
        scene.Refresh();
        foreach (ColliderProxy trigger in scene.Triggers)
        foreach (
            ColliderProxy other in scene.FindCandidates(new(trigger.Bounds), new(Physics.AllLayers, true, trigger))
        )
        {
            var pair = trigger.Id < other.Id ? (trigger, other) : (other, trigger);
            if ((IsMover(trigger) || IsMover(other)) && !current.Contains(pair) && Overlap(trigger, other))
                current.Add(pair);
        }

        // Hooks may change the scene, so they run only after all pairs are known.
        foreach (var pair in previous)
            if (!current.Contains(pair))
                Raise(pair, static (listener, other) => listener.WhenTriggerLeft(other));
        foreach (var pair in current)
            if (previous.Contains(pair))
                Raise(pair, static (listener, other) => listener.WhenTriggerStayed(other));
            else
                Raise(pair, static (listener, other) => listener.WhenTriggerEntered(other));
    }

    private static bool IsMover(ColliderProxy proxy) => proxy.Body != null || proxy.Collider is CharacterController;

    private bool Overlap(ColliderProxy a, ColliderProxy b) =>
        a.IsConvex ? scene.Overlaps(a.Shape, b) : b.IsConvex && scene.Overlaps(b.Shape, a);

    private void Raise((ColliderProxy A, ColliderProxy B) pair, Action<ScriptComponent, Collider> hook)
    {
        if (!pair.A.IsPlaced || !pair.B.IsPlaced)
            return;
        Raise(pair.A, pair.B.Collider, hook);
        Raise(pair.B, pair.A.Collider, hook);
    }

    /// <summary>Calls the enabled components of the collider's object, and of its body's object.</summary>
    private void Raise(ColliderProxy own, Collider other, Action<ScriptComponent, Collider> hook)
    {
        listeners.Clear();
        AddListeners(own.Collider.Owner);
        if (own.Body != null && own.Body.Owner != own.Collider.Owner)
            AddListeners(own.Body.Owner);
        foreach (ScriptComponent listener in listeners)
            try
            {
                if (listener.IsActiveAndEnabled && other != null)
                    hook(listener, other);
            }
            catch (Exception error)
            {
                DebugLog.Exception(error, listener);
            }
    }

    private void AddListeners(SceneObject owner)
    {
        for (int i = 0; i < owner.Components.Count; i++)
            if (owner.Components[i] is ScriptComponent listener)
                listeners.Add(listener);
    }
}
