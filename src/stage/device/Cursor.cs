namespace Stage;

public enum CursorLock
{
    None,
    Locked,
    Confined,
}

public enum CursorMode
{
    Auto,
    ForceSoftware,
}

/// <summary>The mouse cursor. The window applies these values every frame.</summary>
public partial class Cursor
{
    [PerHost]
    public static bool Visible { get; set; } = true;

    [PerHost]
    public static CursorLock LockState { get; set; }

    [PerHost]
    internal static (Texture2D? Picture, Vector2 HotSpot) Shape { get; private set; }

    /// <summary>
    /// Sets the cursor image; null restores the system's. The hot spot is in pixels from the upper left.
    /// </summary>
    public static void SetCursor(Texture2D? picture, Vector2 hotSpot, CursorMode mode) => Shape = (picture, hotSpot);
}
