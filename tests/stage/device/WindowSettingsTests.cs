using static SDL.SDL3;

namespace Stage.Tests;

public sealed class WindowSettingsTests : DrawnTest
{
    [Fact]
    public unsafe void The_system_hears_what_is_asked_of_screen_and_cursor()
    {
        Frames(1);
        Assert.True(SDL_CursorVisible() && SDL_ScreenSaverEnabled());
        (Screen.SleepTimeout, Cursor.Visible) = (SleepTimeout.NeverSleep, false);
        Texture2D picture = new(8, 8);
        Cursor.SetCursor(picture, default, CursorMode.Auto);
        Screen.SetResolution(400, 200, false);
        Frames(1);
        Assert.False(SDL_CursorVisible() || SDL_ScreenSaverEnabled() || SDL_GetCursor() == SDL_GetDefaultCursor());
        Assert.Equal((400, 200), (Screen.Width, Screen.Height));
        StageObject.Destroy(picture);
        Frames(1);
        Cursor.SetCursor(null, default, CursorMode.Auto);
        Frames(1);
        Assert.True(SDL_GetCursor() == SDL_GetDefaultCursor());
    }
}
