namespace Stage;

/// <summary>
/// Auto accepts text while a field has the focus and On always does. Off hides the input method's composition text.
/// </summary>
public enum ImeMode
{
    Auto,
    On,
    Off,
}

/// <summary>
/// The current host's keyboard, mouse, touches and game pads. Their state does not change during a frame.
/// </summary>
public static class Input
{
    private static InputState State => StageHost.Current.Input;

    private static readonly Dictionary<string, KeyCode[]> Buttons = new(StringComparer.Ordinal)
    {
        ["Jump"] = [KeyCode.Space, KeyCode.PadNorth],
        ["Submit"] = [KeyCode.Return, KeyCode.KeypadEnter, KeyCode.PadSouth],
        ["Cancel"] = [KeyCode.Escape, KeyCode.PadEast],
        ["Fire1"] = [KeyCode.Mouse0, KeyCode.LeftControl, KeyCode.PadSouth],
        ["Fire2"] = [KeyCode.Mouse1, KeyCode.LeftAlt, KeyCode.PadEast],
        ["Fire3"] = [KeyCode.Mouse2, KeyCode.LeftShift, KeyCode.PadWest],
    };

    public static Vector3 MousePosition => State.MousePosition;
    public static Vector2 MouseScrollDelta => State.WheelDelta;
    public static int TouchCount => State.Touches.Count;
    public static Touch[] Touches => [.. State.Touches];

    public static Touch GetTouch(int index) => State.Touches[index];

    public static bool MultiTouchEnabled
    {
        get => State.MultiTouch;
        set => State.MultiTouch = value;
    }
    public static bool TouchSupported => true;

    /// <summary>
    /// Whether the mouse with its left button held is also one of the touches, and so makes gestures. The user interface
    /// hears it in any case.
    /// </summary>
    public static bool MouseAsTouch
    {
        get => State.MouseAsTouch;
        set => State.MouseAsTouch = value;
    }

    /// <summary>
    /// The names of the connected game pads. The first one's buttons are the keys from <see cref="KeyCode.Pad1South"/>.
    /// An unplugged pad has the name "" while one with a higher number is connected.
    /// </summary>
    public static string[] PadNames => State.Pads.Names;

    /// <summary>
    /// A game pad also moves the mouse with its left stick, clicks with the lower button of the four and turns the wheel
    /// with its right stick, so that screens can be used that know nothing of game pads. Switch this off while the
    /// sticks move somebody.
    /// </summary>
    public static bool PadAsMouse
    {
        get => State.PadAsMouse;
        set => State.PadAsMouse = value;
    }
    public static Vector3 Acceleration => State.Acceleration;
    public static bool AnyKey => State.AnyHeld;

    /// <summary>A key or mouse button went down in this frame.</summary>
    public static bool AnyKeyDown => State.AnyWentDown;

    /// <summary>The text typed in this frame; "\b" for backspace, "\n" for return.</summary>
    public static string InputString =>
        string.Concat(
            State.Typed.Select(t =>
                t.Key switch
                {
                    KeyCode.None => t.Text,
                    KeyCode.Backspace => "\b",
                    KeyCode.Return or KeyCode.KeypadEnter => "\n",
                    _ => "",
                }
            )
        );

    /// <summary>The unfinished text that an input method (IME) is composing.</summary>
    public static string CompositionString => State.CompositionText;
    public static Vector2 CompositionCursorPosition
    {
        get => State.TextArea.Position;
        set => State.TextArea = new(value, State.TextArea.Size);
    }
    public static ImeMode ImeCompositionMode
    {
        get => State.ImeMode;
        set => State.ImeMode = value;
    }

    public static bool GetKey(KeyCode key) => State.IsHeld(key);

    public static bool GetKeyDown(KeyCode key) => State.WentDown(key);

    public static bool GetKeyUp(KeyCode key) => State.WentUp(key);

    /// <summary>The buttons are 0 left, 1 right and 2 middle. A touch counts as the left button.</summary>
    public static bool GetMouseButton(int button) => State.IsHeld(KeyCode.Mouse0 + button);

    public static bool GetMouseButtonDown(int button) => State.WentDown(KeyCode.Mouse0 + button);

    public static bool GetMouseButtonUp(int button) => State.WentUp(KeyCode.Mouse0 + button);

    public static bool GetButton(string name) => Array.Exists(Keys(name), State.IsHeld);

    public static bool GetButtonDown(string name) => Array.Exists(Keys(name), State.WentDown);

    public static bool GetButtonUp(string name) => Array.Exists(Keys(name), State.WentUp);

    private static KeyCode[] Keys(string button) =>
        Buttons.TryGetValue(button, out var keys)
            ? keys
            : throw new ArgumentException($"There is no input button \"{button}\".");

    /// <summary>
    /// Keys move "Horizontal" and "Vertical" gradually between -1 and 1, and a game pad's left stick at once. "Mouse X",
    /// "Mouse Y" and "Mouse ScrollWheel" return this frame's movement. "Pad Left X", "Pad Left Y", "Pad Left Trigger" and
    /// the same on the right read whichever game pad is deflected most; "Pad 2 Left X" reads only the second one.
    /// </summary>
    public static float GetAxis(string name) =>
        name is "Horizontal" or "Vertical"
            ? Stronger(State.Axes.GetValueOrDefault(name), StickAxis(name))
            : GetAxisRaw(name);

    /// <summary>The same, but a key moves its axis at once.</summary>
    public static float GetAxisRaw(string name) =>
        name switch
        {
            "Horizontal" or "Vertical" => Stronger(KeyAxis(name), StickAxis(name)),
            "Mouse X" => State.MouseDelta.X * 0.05f,
            "Mouse Y" => State.MouseDelta.Y * 0.05f,
            "Mouse ScrollWheel" => State.WheelDelta.Y * 0.1f,
            _ => State.Pads.TryRead(name, out float value)
                ? value
                : throw new ArgumentException($"There is no input axis \"{name}\"."),
        };

    internal static float KeyAxis(string name) =>
        name == "Horizontal"
            ? Direction(KeyCode.D, KeyCode.RightArrow) - Direction(KeyCode.A, KeyCode.LeftArrow)
            : Direction(KeyCode.W, KeyCode.UpArrow) - Direction(KeyCode.S, KeyCode.DownArrow);

    private static float StickAxis(string name) =>
        State.Pads.Read(PadState.AnyPad, name == "Horizontal" ? PadAxis.LeftX : PadAxis.LeftY);

    private static float Stronger(float keys, float stick) => MathF.Abs(stick) > MathF.Abs(keys) ? stick : keys;

    private static float Direction(KeyCode a, KeyCode b) => State.IsHeld(a) || State.IsHeld(b) ? 1f : 0f;

    /// <summary>Treats held keys as released until they are pressed again.</summary>
    public static void ResetInputAxes() => State.ResetAxes();
}
