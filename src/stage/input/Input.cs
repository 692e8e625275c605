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

/// <summary>The current host's keyboard, mouse and touch state. It does not change during a frame.</summary>
public static class Input
{
    private static InputState State => StageHost.Current.Input;

    private static readonly Dictionary<string, KeyCode[]> Buttons = new(StringComparer.Ordinal)
    {
        ["Jump"] = [KeyCode.Space],
        ["Submit"] = [KeyCode.Return, KeyCode.KeypadEnter],
        ["Cancel"] = [KeyCode.Escape],
        ["Fire1"] = [KeyCode.Mouse0, KeyCode.LeftControl],
        ["Fire2"] = [KeyCode.Mouse1, KeyCode.LeftAlt],
        ["Fire3"] = [KeyCode.Mouse2, KeyCode.LeftShift],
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
    /// Keys move "Horizontal" and "Vertical" gradually between -1 and 1. The mouse axes return this frame's movement.
    /// </summary>
    public static float GetAxis(string name) =>
        name is "Horizontal" or "Vertical" ? State.Axes.GetValueOrDefault(name) : GetAxisRaw(name);

    public static float GetAxisRaw(string name) =>
        name switch
        {
            "Horizontal" => Direction(KeyCode.D, KeyCode.RightArrow) - Direction(KeyCode.A, KeyCode.LeftArrow),
            "Vertical" => Direction(KeyCode.W, KeyCode.UpArrow) - Direction(KeyCode.S, KeyCode.DownArrow),
            "Mouse X" => State.MouseDelta.X * 0.05f,
            "Mouse Y" => State.MouseDelta.Y * 0.05f,
            "Mouse ScrollWheel" => State.WheelDelta.Y * 0.1f,
            _ => throw new ArgumentException($"There is no input axis \"{name}\"."),
        };

    private static float Direction(KeyCode a, KeyCode b) => State.IsHeld(a) || State.IsHeld(b) ? 1f : 0f;

    /// <summary>Treats held keys as released until they are pressed again.</summary>
    public static void ResetInputAxes() => State.ResetAxes();
}
