namespace Stage;

/// <summary>What a host is started with.</summary>
/// <param name="Content">Folder of packaged content.</param>
/// <param name="Data">Writable folder of this program alone.</param>
public sealed record HostOptions(string Content, string Data)
{
    public bool Headless { get; init; } = true;
    public int Width { get; init; } = 1280;
    public int Height { get; init; } = 720;

    /// <summary>The seconds by which each frame advances the clock, or null for real time.</summary>
    public float? Step { get; init; }
    public string Title { get; init; } = "Client";

    /// <summary>The text of the key that the packaged resources are encrypted with, if they are.</summary>
    public string? ContentKey { get; init; }

    /// <summary>
    /// When true, an exception in the stage itself is logged and the frame continues. Tests leave it off so that they
    /// fail.
    /// </summary>
    public bool OutlivesOwnErrors { get; init; }
}
