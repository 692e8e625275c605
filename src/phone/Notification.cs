namespace Phone;

/// <summary>A local notification that the client scheduled.</summary>
public sealed record Notification(long Id, string? Title, string? Content, string? SubContent, long DelaySeconds);
