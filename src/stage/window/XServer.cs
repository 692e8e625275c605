using System.Collections.Concurrent;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Stage;

/// <summary>
/// Keeps errors of the X server from ending the program, as Xlib does by default. Another program can cause one: it asks
/// for the clipboard and closes its window before the answer comes.
/// </summary>
internal static unsafe partial class XServer
{
    private const string Library = "libX11.so.6";

    [PerProcess]
    private static readonly ConcurrentQueue<string> errors = new();

    /// <summary>True once the connection is lost, after which nothing can be shown and no input arrives.</summary>
    [PerProcess]
    public static bool IsGone { get; private set; }

    /// <summary>Call this after SDL has opened the window, because it installs a handler of its own.</summary>
    public static void Outlive(SDL_Window* window)
    {
        nint display = SDL_GetPointerProperty(SDL_GetWindowProperties(window), "SDL.window.x11.display", 0);
        if (display == 0)
            return; // another window system
        XSetErrorHandler(&Keep);
        XSetIOErrorHandler(&NoteLoss);
        // Xlib has this since 2020. Without it, a lost connection still ends the program at once.
        if (NativeLibrary.TryGetExport(NativeLibrary.Load(Library), "XSetIOErrorExitHandler", out nint set))
            ((delegate* unmanaged[Cdecl]<nint, delegate* unmanaged[Cdecl]<nint, nint, void>, nint, void>)set)(
                display,
                &GoOn,
                0
            );
    }

    /// <summary>
    /// Logs the errors since the last call. The handler cannot do that, since a listener might call the X server.
    /// </summary>
    public static void LogErrors()
    {
        while (errors.TryDequeue(out string? error))
            DebugLog.Warn(error);
    }

    /// <summary>Runs on the thread whose call reads the error, which may be any.</summary>
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static int Keep(nint display, Error* error)
    {
        errors.Enqueue($"The X server refuses request {error->Request}.{error->Minor} with error {error->Code}.");
        return 0;
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static int NoteLoss(nint display)
    {
        IsGone = true;
        return 0;
    }

    /// <summary>Xlib ignores all further calls for the display.</summary>
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static void GoOn(nint display, nint data) { }

    [LibraryImport(Library)]
    private static partial nint XSetErrorHandler(delegate* unmanaged[Cdecl]<nint, Error*, int> handler);

    [LibraryImport(Library)]
    private static partial nint XSetIOErrorHandler(delegate* unmanaged[Cdecl]<nint, int> handler);

    /// <summary>Xlib's XErrorEvent.</summary>
    [StructLayout(LayoutKind.Sequential)]
    private readonly struct Error
    {
        private readonly int type;
        private readonly nint display;
        private readonly nint resource;
        private readonly nint serial;
        public readonly byte Code;
        public readonly byte Request;
        public readonly byte Minor;
    }
}
