namespace Stage.UI;

/// <summary>All canvases of a host: delivers pointer events and rebuilds, once a frame, what was marked dirty.</summary>
public sealed class UiWorld
{
    internal void RunEvents() { }
    internal void Rebuild() { }
}
