namespace VQEngine.Engine.Event.System;

/// <summary>A message of the event system. Its name selects the handler, which interprets the body and type.</summary>
public interface IMessage
{
    string Name { get; }
    object? Body { get; set; }
    string Type { get; set; }
    string ToString();
}
