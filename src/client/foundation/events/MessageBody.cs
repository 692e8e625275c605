using System.Text.Json;
using VQEngine.Engine.Event.System;

namespace VQEngine.Engine.Event.Command;

/// <summary>Reads what a message carries as JSON text.</summary>
internal static class MessageBody
{
    /// <summary>Returns null if the body is not valid JSON for this type.</summary>
    public static T? Read<T>(IMessage msg)
        where T : class
    {
        try
        {
            return msg.Body is string json ? JsonFields.Read<T>(json) : null;
        }
        catch (JsonException)
        {
            return null;
        }
    }
}
