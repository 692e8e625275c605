namespace Stage;

/// <summary>Shakes cameras, after the late-frame hooks have placed them.</summary>
internal sealed class ShakeWorld
{
    internal void Run() { }
}
