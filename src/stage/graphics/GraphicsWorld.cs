namespace Stage.Graphics;

/// <summary>Window, cameras and the picture of a host. Headless there is neither window nor driver, and everything else still works.</summary>
public sealed class GraphicsWorld(HostOptions options) : IDisposable
{
    public int Width { get; private set; } = options.Width;
    public int Height { get; private set; } = options.Height;

    /// <summary>What the UI toolkit shows. Taken out, a canvas gives its memory on the GPU back.</summary>
    public List<UiDrawing> Canvases { get; } = [];

    /// <summary>Takes in what the window reports: input, size, focus, closing.</summary>
    internal void PumpWindow(StageHost host) { }
    internal void Render() { }

    /// <summary>The last frame as it was shown.</summary>
    public Texture2D Capture() => throw new NotImplementedException();

    public void Dispose() { }
}

internal static class BuiltIn
{
    public static Texture2D White => throw new NotImplementedException();
    public static Texture2D Black => throw new NotImplementedException();
    public static Texture2D LinearGray => throw new NotImplementedException();
}
