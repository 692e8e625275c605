namespace Stage;

/// <summary>What a host is started with.</summary>
/// <param name="Content">Folder of packaged content.</param>
/// <param name="Data">Writable folder of this program alone.</param>
public sealed record HostOptions(string Content, string Data)
{
    public bool Headless { get; init; } = true;
    public int Width { get; init; } = 1280;
    public int Height { get; init; } = 720;

    /// <summary>Seconds that each frame advances the clock; none: real time.</summary>
    public float? Step { get; init; }
    public string Title { get; init; } = "Client";

    /// <summary>
    /// An error of the stage's own is logged like that of a hook, and the frame goes on. Tests rather want to fail.
    /// </summary>
    public bool OutlivesOwnErrors { get; init; }
}
