using SDL;

namespace Stage;

/// <summary>The system's clipboard; headless a text of the host's own.</summary>
public static class Clipboard
{
    private static string own = "";

    public static string Text
    {
        get => StageHost.Current.Options.Headless ? own : SDL3.SDL_GetClipboardText() ?? "";
        set { if (StageHost.Current.Options.Headless) own = value ?? ""; else SDL3.SDL_SetClipboardText(value ?? ""); }
    }

    static Clipboard() => StageHost.HostEnded += () => own = "";
}
