using Stage;

namespace StageAudio;

/// <summary>What can start or stop an emitter. Scripts know these by their numbers.</summary>
public enum EmitterGameEvent
{
    None,
    ObjectStart,
    ObjectDestroy,
    TriggerEnter,
    TriggerExit,
    ObjectEnable,
    ObjectDisable,
}

/// <summary>The base of components that start and stop sound when something happens to their object.</summary>
public abstract class AudioEventHandler : ScriptComponent
{
    /// <summary>If this is not empty, only colliders with this tag count as entering or leaving a trigger.</summary>
    public string? CollisionTag { get; set; } = "";

    protected abstract void HandleGameEvent(EmitterGameEvent gameEvent);

    protected internal override void WhenStarted() => HandleGameEvent(EmitterGameEvent.ObjectStart);

    protected override void WhenDestroyed() => HandleGameEvent(EmitterGameEvent.ObjectDestroy);

    protected override void WhenEnabled() => HandleGameEvent(EmitterGameEvent.ObjectEnable);

    protected override void WhenDisabled() => HandleGameEvent(EmitterGameEvent.ObjectDisable);

    protected internal override void WhenTriggerEntered(Collider other) =>
        HandleTrigger(other, EmitterGameEvent.TriggerEnter);

    protected internal override void WhenTriggerLeft(Collider other) =>
        HandleTrigger(other, EmitterGameEvent.TriggerExit);

    private void HandleTrigger(Collider other, EmitterGameEvent gameEvent)
    {
        if (string.IsNullOrEmpty(CollisionTag) || (other != null && other.CompareTag(CollisionTag)))
            HandleGameEvent(gameEvent);
    }
}
