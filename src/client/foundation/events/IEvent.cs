namespace VQEngine.Engine.Event.System;

/// <summary>Handles the messages of one name.</summary>
public interface IEvent
{
    void OnAddEvent();
    void OnHandle(IMessage msg);
    void OnRemove();
}
