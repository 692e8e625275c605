namespace Stage.UIEvents;

/// <summary>What a handler is told. A handler that has dealt with an event may mark it as used.</summary>
public abstract class EventData
{
    public bool Used { get; private set; }

    public virtual void Reset() => Used = false;

    public virtual void Use() => Used = true;
}
