using VQEngine.Engine.Event.System;

namespace VQEngine.Engine.Event.Command;

/// <summary>Reports an event, by its id (the type) and detail (the body), to the publisher's analytics.</summary>
public class VQ_Command_LogCustomEventDot : IEvent
{
    public virtual void OnAddEvent() { }

    public virtual void OnHandle(IMessage msg) =>
        ZRBaseSDKManager.GetInstance().LogCustomEventDot(msg.Type, (string)msg.Body!);

    public virtual void OnRemove() { }
}
