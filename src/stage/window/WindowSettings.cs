using SDL;
using static SDL.SDL3;

namespace Stage;

/// <summary>
/// Applies the settings of <see cref="Screen"/> and <see cref="Cursor"/> to the window, calling SDL only when they
/// change.
/// </summary>
internal sealed unsafe class WindowSettings
{
    private (bool FullScreen, bool NeverSleep, bool CursorVisible, CursorLock Lock)? applied;
    private (Texture2D? Picture, Vector2 HotSpot) shape;
    private SDL_Cursor* cursor;

    public void Apply(SDL_Window* window)
    {
        // A picture that was destroyed equals null, but the cursor still shows it.
        if (!ReferenceEquals(shape.Picture, Cursor.Shape.Picture) || shape.HotSpot != Cursor.Shape.HotSpot)
            ReplaceCursor();
        var wanted = (
            Screen.FullScreen,
            NeverSleep: Screen.SleepTimeout == SleepTimeout.NeverSleep,
            Cursor.Visible,
            Cursor.LockState
        );
        if (applied == wanted)
            return;
        if (wanted.FullScreen != (applied?.FullScreen == true))
            SDL_SetWindowFullscreen(window, wanted.FullScreen);
        _ = wanted.NeverSleep ? SDL_DisableScreenSaver() : SDL_EnableScreenSaver();
        _ = wanted.Visible ? SDL_ShowCursor() : SDL_HideCursor();
        SDL_SetWindowRelativeMouseMode(window, wanted.LockState == CursorLock.Locked);
        SDL_SetWindowMouseGrab(window, wanted.LockState == CursorLock.Confined);
        applied = wanted;
    }

    /// <summary>Replaces the cursor image. The last cursor is freed when SDL shuts down.</summary>
    private void ReplaceCursor()
    {
        shape = Cursor.Shape;
        SDL_Cursor* old = cursor;
        cursor = shape.Picture != null && shape.Picture.IsReadable ? Make(shape.Picture, shape.HotSpot) : null;
        SDL_SetCursor(cursor is null ? SDL_GetDefaultCursor() : cursor);
        if (old is not null)
            SDL_DestroyCursor(old);
    }

    private static SDL_Cursor* Make(Texture2D picture, Vector2 hotSpot)
    {
        Color32[] topRowFirst = [.. picture.GetPixels32().Chunk(picture.Width).Reverse().SelectMany(row => row)];
        fixed (Color32* pixels = topRowFirst)
        {
            SDL_Surface* surface = SDL_CreateSurfaceFrom(
                picture.Width,
                picture.Height,
                SDL_PixelFormat.SDL_PIXELFORMAT_ABGR8888,
                (nint)pixels,
                picture.Width * 4
            );
            SDL_Cursor* made = SDL_CreateColorCursor(surface, (int)hotSpot.X, (int)hotSpot.Y);
            SDL_DestroySurface(surface);
            return made;
        }
    }
}
