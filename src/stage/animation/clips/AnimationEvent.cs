namespace Stage;

/// <summary>A method that is called on the animated object's components when a clip plays past a time.</summary>
/// <param name="Argument">A string, a double or null. It is passed if the method has a parameter.</param>
public sealed record AnimationEvent(float Time, string Method, object? Argument = null);
