namespace Phone;

/// <summary>An answer that comes later.</summary>
/// <param name="To">A scene object's name; none: the listener that the class was told.</param>
/// <param name="Delay">Milliseconds of the host's clock.</param>
internal sealed record Message(string Method, string? Text = "", string? To = null, int Delay = 0);
