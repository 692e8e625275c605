namespace Stage.UIEvents;

/// <summary>The base class of event arguments. A handler can mark an event as used.</summary>
public abstract class EventData
{
    public bool Used { get; private set; }

    public virtual void Reset() => Used = false;

    public virtual void Use() => Used = true;
}
