namespace Phone;

/// <summary>An asynchronous response to a scene object.</summary>
/// <param name="To">A scene object's name, or null for the class's listener.</param>
/// <param name="Delay">Milliseconds of the host's clock.</param>
internal sealed record Message(string Method, string? Text = "", string? To = null, int Delay = 0);
