namespace Stage.Graphics;

/// <summary>What drawing needs of a window: its size in pixels and its OpenGL context.</summary>
internal interface IDisplay
{
    int Width { get; }
    int Height { get; }

    /// <summary>What the display can show full-screen, in pixels, the smallest first.</summary>
    Vector2[] Resolutions { get; }

    /// <summary>
    /// False under Wayland, where a software driver damages the memory if it draws straight into a window that changes its
    /// size.
    /// </summary>
    bool CanBeDrawnInto { get; }

    void Resize(int width, int height);
    nint GetProcAddress(string name);

    /// <summary>Makes each swap wait for this many refreshes of the display; 0 turns vertical sync off.</summary>
    void SetSwapInterval(int refreshes);
    void Swap();
}
