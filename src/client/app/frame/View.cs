using VQEngine.Engine.Event.System;

namespace AppFrame;

/// <summary>A component that handles messages. Register it with the event system under the message's name.</summary>
public abstract class View : FrameComponent, IEvent
{
    public abstract void OnMessage(IMessage message);

    void IEvent.OnAddEvent() { }

    void IEvent.OnRemove() { }

    void IEvent.OnHandle(IMessage msg)
    {
        if (this != null)
            OnMessage(msg);
    }
}
