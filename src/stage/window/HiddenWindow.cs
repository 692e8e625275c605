using SDL;
using static SDL.SDL3;

namespace Stage;

/// <summary>
/// A window that never shows, for drawing on another thread. Its context shares nothing with others. The main thread
/// creates and disposes it; the other calls <see cref="MakeCurrent"/> first and <see cref="Release"/> last.
/// </summary>
internal sealed unsafe class HiddenWindow : Graphics.IDisplay, IDisposable
{
    private readonly SDL_Window* window = SDL_CreateWindow(
        "",
        64,
        64,
        SDL_WindowFlags.SDL_WINDOW_OPENGL | SDL_WindowFlags.SDL_WINDOW_HIDDEN
    );
    private readonly SDL_GLContextState* context;

    public HiddenWindow() => context = window is null ? null : SDL_GL_CreateContext(window);

    /// <summary>False if the system has refused it.</summary>
    public bool IsUsable => context is not null;
    public int Width => 64;
    public int Height => 64;
    public Vector2[] Resolutions => [];

    public void MakeCurrent() => SDL_GL_MakeCurrent(window, context);

    public void Release() => SDL_GL_MakeCurrent(window, null);

    public nint GetProcAddress(string name) => SDL_GL_GetProcAddress(name);

    public HiddenWindow? CreateHidden() => null;

    public void Resize(int width, int height) { }

    public void SetSwapInterval(int refreshes) { }

    public void Swap() { }

    public void Dispose()
    {
        if (context is not null)
            SDL_GL_DestroyContext(context);
        if (window is not null)
            SDL_DestroyWindow(window);
    }
}
