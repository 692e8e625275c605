using SDL;

namespace Stage;

/// <summary>The system clipboard. A headless host keeps the text itself.</summary>
public static partial class Clipboard
{
    [PerHost]
    private static string own = "";

    public static string Text
    {
        get => StageHost.Current.Options.Headless ? own : SDL3.SDL_GetClipboardText() ?? "";
        set
        {
            if (StageHost.Current.Options.Headless)
                own = value ?? "";
            else
                SDL3.SDL_SetClipboardText(value ?? "");
        }
    }
}
