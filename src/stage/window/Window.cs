using System.Collections.Frozen;
using SDL;
using static SDL.SDL3;

namespace Stage;

/// <summary>The program's window. It forwards all user input to the host.</summary>
internal sealed unsafe class Window : GlWindow
{
    /// <summary>How many frames the system may take to report where a game pad has moved the mouse.</summary>
    private const int EchoFrames = 16;

    private readonly WindowSettings settings = new();
    private readonly GamePads pads;
    private TextRequest? textEntry;

    /// <summary>Where a game pad has lately put the mouse, until somebody moves it by hand.</summary>
    private readonly Queue<Vector2> padPlaces = new();

    public Window(string title, int width, int height)
        : base(
            title,
            width,
            height,
            SDL_WindowFlags.SDL_WINDOW_RESIZABLE | SDL_WindowFlags.SDL_WINDOW_HIGH_PIXEL_DENSITY
        ) => pads = new();

    /// <summary>Processes the window events that arrived since the last call.</summary>
    public void Pump(StageHost host)
    {
        settings.Apply(Handle);
        InputState input = host.Input;
        if (input.PadPointer is { } pointer)
            PlaceMouse(pointer);
        SDL_Event e;
        while (SDL_PollEvent(&e))
            switch (e.Type)
            {
                case SDL_EventType.SDL_EVENT_QUIT:
                    Application.Quit();
                    break;
                case SDL_EventType.SDL_EVENT_LOW_MEMORY:
                    host.RaiseLowMemory();
                    break;
                case SDL_EventType.SDL_EVENT_WINDOW_PIXEL_SIZE_CHANGED:
                    Measure();
                    break;
                case SDL_EventType.SDL_EVENT_WINDOW_FOCUS_GAINED:
                    host.SetFocus(true);
                    pads.FeedAxes(input);
                    break;
                case SDL_EventType.SDL_EVENT_WINDOW_FOCUS_LOST:
                    input.FeedRelease();
                    input.FeedComposition("");
                    host.SetFocus(false);
                    break;
                case SDL_EventType.SDL_EVENT_WINDOW_MINIMIZED:
                    host.SetPaused(true);
                    break;
                case SDL_EventType.SDL_EVENT_WINDOW_RESTORED:
                    host.SetPaused(false);
                    break;
                case SDL_EventType.SDL_EVENT_KEY_DOWN or SDL_EventType.SDL_EVENT_KEY_UP:
                    input.FeedKey(Key(e.key.key), e.key.down, Modifiers(e.key.mod));
                    break;
                case SDL_EventType.SDL_EVENT_TEXT_INPUT:
                    input.FeedText(e.text.GetText() ?? "");
                    break;
                case SDL_EventType.SDL_EVENT_TEXT_EDITING:
                    input.FeedComposition(e.edit.GetText() ?? "");
                    break;
                case SDL_EventType.SDL_EVENT_MOUSE_MOTION:
                    Vector2 moved = Pixels(e.motion.x, e.motion.y);
                    if (!IsEcho(moved))
                        input.FeedMousePosition(moved);
                    break;
                case SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN or SDL_EventType.SDL_EVENT_MOUSE_BUTTON_UP:
                    input.FeedMousePosition(Pixels(e.button.x, e.button.y));
                    input.FeedMouseButton(
                        e.button.Button switch
                        {
                            SDLButton.SDL_BUTTON_LEFT => 0,
                            SDLButton.SDL_BUTTON_RIGHT => 1,
                            SDLButton.SDL_BUTTON_MIDDLE => 2,
                            _ => e.button.button - 1,
                        },
                        e.button.down
                    );
                    break;
                case SDL_EventType.SDL_EVENT_WINDOW_MOUSE_LEAVE:
                    input.FeedMouseLeave();
                    break;
                case SDL_EventType.SDL_EVENT_MOUSE_WHEEL:
                    float turned = e.wheel.direction == SDL_MouseWheelDirection.SDL_MOUSEWHEEL_FLIPPED ? -1f : 1f;
                    input.FeedWheel(new(e.wheel.x * turned, e.wheel.y * turned));
                    break;
                case SDL_EventType.SDL_EVENT_FINGER_DOWN:
                    Touch(input, e.tfinger, TouchPhase.Began);
                    break;
                case SDL_EventType.SDL_EVENT_FINGER_MOTION:
                    Touch(input, e.tfinger, TouchPhase.Moved);
                    break;
                case SDL_EventType.SDL_EVENT_FINGER_UP:
                    Touch(input, e.tfinger, TouchPhase.Ended);
                    break;
                case SDL_EventType.SDL_EVENT_FINGER_CANCELED:
                    Touch(input, e.tfinger, TouchPhase.Canceled);
                    break;
                default:
                    pads.Handle(e, input);
                    break;
            }
        ApplyTextEntry(input);
        XServer.LogErrors();
        if (!XServer.IsGone)
            return;
        DebugLog.Error("The connection to the X server is lost, so the game ends.");
        host.WantsToEnd = true;
    }

    private void PlaceMouse(Vector2 pixels)
    {
        SDL_WarpMouseInWindow(Handle, pixels.X / Density, (Height - pixels.Y) / Density);
        padPlaces.Enqueue(pixels);
        if (padPlaces.Count > EchoFrames)
            padPlaces.Dequeue();
    }

    /// <summary>The system reports a game pad's movements as the mouse's, late and in whole pixels.</summary>
    private bool IsEcho(Vector2 moved)
    {
        float tolerance = 2f * Density;
        if (padPlaces.Any(place => Vector2.Distance(place, moved) < tolerance))
            return true;
        padPlaces.Clear();
        return false;
    }

    private void Touch(InputState input, SDL_TouchFingerEvent finger, TouchPhase phase) =>
        input.FeedTouch((int)(ulong)finger.fingerID, new(finger.x * Width, (1f - finger.y) * Height), phase);

    /// <summary>Converts window coordinates, whose origin is at the top, to pixels from the lower left.</summary>
    private Vector2 Pixels(float x, float y)
    {
        float density = Density;
        return new(x * density, Height - y * density);
    }

    private void ApplyTextEntry(InputState input)
    {
        if (input.TextEntry is not null)
        {
            Rect area = input.TextArea;
            float density = Density;
            SDL_Rect place = new()
            {
                x = (int)(area.X / density),
                y = (int)((Height - area.YMax) / density),
                w = (int)(area.Width / density),
                h = (int)(area.Height / density),
            };
            SDL_SetTextInputArea(Handle, &place, 0);
        }
        if (textEntry == input.TextEntry)
            return;
        if (textEntry is not null)
            SDL_StopTextInput(Handle);
        textEntry = input.TextEntry;
        if (textEntry is not { } wanted)
            return;
        SDL_PropertiesID properties = SDL_CreateProperties();
        SDL_SetNumberProperty(properties, "SDL.textinput.type", (long)KindOf(wanted));
        SDL_StartTextInputWithProperties(Handle, properties);
        SDL_DestroyProperties(properties);
    }

    private static SDL_TextInputType KindOf(TextRequest entry) =>
        entry switch
        {
            { IsSecret: true } => SDL_TextInputType.SDL_TEXTINPUT_TYPE_TEXT_PASSWORD_HIDDEN,
            {
                Keyboard: ScreenKeyboardType.NumberPad or ScreenKeyboardType.DecimalPad or ScreenKeyboardType.PhonePad
            } => SDL_TextInputType.SDL_TEXTINPUT_TYPE_NUMBER,
            { Keyboard: ScreenKeyboardType.EmailAddress } => SDL_TextInputType.SDL_TEXTINPUT_TYPE_TEXT_EMAIL,
            _ => SDL_TextInputType.SDL_TEXTINPUT_TYPE_TEXT,
        };

    private static KeyModifiers Modifiers(SDL_Keymod mod) =>
        (mod.HasFlag(SDL_Keymod.SDL_KMOD_LSHIFT) || mod.HasFlag(SDL_Keymod.SDL_KMOD_RSHIFT) ? KeyModifiers.Shift : 0)
        | (mod.HasFlag(SDL_Keymod.SDL_KMOD_LCTRL) || mod.HasFlag(SDL_Keymod.SDL_KMOD_RCTRL) ? KeyModifiers.Control : 0)
        | (mod.HasFlag(SDL_Keymod.SDL_KMOD_LALT) || mod.HasFlag(SDL_Keymod.SDL_KMOD_RALT) ? KeyModifiers.Alt : 0)
        | (mod.HasFlag(SDL_Keymod.SDL_KMOD_LGUI) || mod.HasFlag(SDL_Keymod.SDL_KMOD_RGUI) ? KeyModifiers.Super : 0);

    /// <summary>
    /// The keys that are not printable. Printable keys have the same codes in SDL and in <see cref="KeyCode"/>.
    /// </summary>
    private static readonly FrozenDictionary<SDL_Keycode, KeyCode> Keys = new Dictionary<SDL_Keycode, KeyCode>
    {
        [SDL_Keycode.SDLK_UP] = KeyCode.UpArrow,
        [SDL_Keycode.SDLK_DOWN] = KeyCode.DownArrow,
        [SDL_Keycode.SDLK_LEFT] = KeyCode.LeftArrow,
        [SDL_Keycode.SDLK_RIGHT] = KeyCode.RightArrow,
        [SDL_Keycode.SDLK_INSERT] = KeyCode.Insert,
        [SDL_Keycode.SDLK_HOME] = KeyCode.Home,
        [SDL_Keycode.SDLK_END] = KeyCode.End,
        [SDL_Keycode.SDLK_PAGEUP] = KeyCode.PageUp,
        [SDL_Keycode.SDLK_PAGEDOWN] = KeyCode.PageDown,
        [SDL_Keycode.SDLK_PAUSE] = KeyCode.Pause,
        [SDL_Keycode.SDLK_NUMLOCKCLEAR] = KeyCode.NumLock,
        [SDL_Keycode.SDLK_CAPSLOCK] = KeyCode.CapsLock,
        [SDL_Keycode.SDLK_SCROLLLOCK] = KeyCode.ScrollLock,
        [SDL_Keycode.SDLK_LSHIFT] = KeyCode.LeftShift,
        [SDL_Keycode.SDLK_RSHIFT] = KeyCode.RightShift,
        [SDL_Keycode.SDLK_LCTRL] = KeyCode.LeftControl,
        [SDL_Keycode.SDLK_RCTRL] = KeyCode.RightControl,
        [SDL_Keycode.SDLK_LALT] = KeyCode.LeftAlt,
        [SDL_Keycode.SDLK_RALT] = KeyCode.RightAlt,
        [SDL_Keycode.SDLK_LGUI] = KeyCode.LeftSuper,
        [SDL_Keycode.SDLK_RGUI] = KeyCode.RightSuper,
        [SDL_Keycode.SDLK_MODE] = KeyCode.AltGr,
        [SDL_Keycode.SDLK_HELP] = KeyCode.Help,
        [SDL_Keycode.SDLK_PRINTSCREEN] = KeyCode.Print,
        [SDL_Keycode.SDLK_SYSREQ] = KeyCode.SysReq,
        [SDL_Keycode.SDLK_APPLICATION] = KeyCode.Menu,
        [SDL_Keycode.SDLK_KP_0] = KeyCode.Keypad0,
        [SDL_Keycode.SDLK_KP_PERIOD] = KeyCode.KeypadPeriod,
        [SDL_Keycode.SDLK_KP_DIVIDE] = KeyCode.KeypadDivide,
        [SDL_Keycode.SDLK_KP_MULTIPLY] = KeyCode.KeypadMultiply,
        [SDL_Keycode.SDLK_KP_MINUS] = KeyCode.KeypadMinus,
        [SDL_Keycode.SDLK_KP_PLUS] = KeyCode.KeypadPlus,
        [SDL_Keycode.SDLK_KP_ENTER] = KeyCode.KeypadEnter,
        [SDL_Keycode.SDLK_KP_EQUALS] = KeyCode.KeypadEquals,
        // The phone's back button is reported as this key.
        [SDL_Keycode.SDLK_AC_BACK] = KeyCode.Escape,
    }.ToFrozenDictionary();

    private static KeyCode Key(SDL_Keycode key)
    {
        if ((uint)key < 128)
            return (KeyCode)key;
        if (Keys.TryGetValue(key, out KeyCode found))
            return found;
        if (key is >= SDL_Keycode.SDLK_F1 and <= SDL_Keycode.SDLK_F12)
            return KeyCode.F1 + (int)(key - SDL_Keycode.SDLK_F1);
        if (key is >= SDL_Keycode.SDLK_F13 and <= SDL_Keycode.SDLK_F15)
            return KeyCode.F13 + (int)(key - SDL_Keycode.SDLK_F13);
        if (key is >= SDL_Keycode.SDLK_KP_1 and <= SDL_Keycode.SDLK_KP_9)
            return KeyCode.Keypad1 + (int)(key - SDL_Keycode.SDLK_KP_1);
        return KeyCode.None;
    }

    public override void Dispose()
    {
        pads?.Dispose();
        base.Dispose();
    }
}
