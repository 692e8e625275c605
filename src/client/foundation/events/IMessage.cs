namespace VQEngine.Engine.Event.System;

/// <summary>What the event system carries: the name chooses the handler, which knows what body and type mean.</summary>
public interface IMessage
{
    string Name { get; }
    object? Body { get; set; }
    string Type { get; set; }
    string ToString();
}
