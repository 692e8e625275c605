namespace Stage.Audio;

/// <summary>Plays and mixes the host's sounds, after the late-frame hooks.</summary>
public sealed class AudioWorld : IDisposable
{
    internal void Run() { }

    public void Dispose() { }
}
