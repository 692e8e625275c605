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

/// <summary>The mouse pointer. The window follows these values.</summary>
public partial class Cursor
{
    [PerHost]
    public static bool Visible { get; set; } = true;

    [PerHost]
    public static CursorLock LockState { get; set; }

    [PerHost]
    internal static (Texture2D? Picture, Vector2 HotSpot) Shape { get; private set; }

    /// <summary>No picture: the system's own pointer. The hot spot counts pixels from the upper left.</summary>
    public static void SetCursor(Texture2D? picture, Vector2 hotSpot, CursorMode mode) => Shape = (picture, hotSpot);
}
