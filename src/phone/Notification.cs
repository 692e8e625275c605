namespace Phone;

/// <summary>A reminder as the client asked for it.</summary>
public sealed record Notification(long Id, string? Title, string? Content, string? SubContent, long DelaySeconds);
