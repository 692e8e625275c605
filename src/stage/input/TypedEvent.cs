namespace Stage;

[Flags]
public enum KeyModifiers
{
    None = 0,
    Shift = 1,
    Control = 2,
    Alt = 4,
    Super = 8,
}

/// <summary>Either a key press (including repeats) or a piece of committed text. The other field is empty.</summary>
public readonly record struct TypedEvent(KeyCode Key, string Text, KeyModifiers Modifiers);

/// <summary>What kind of text a control asks the window for.</summary>
/// <param name="Number">
/// Each request has its own, so that what is half typed in one field does not go on in the next.
/// </param>
public readonly record struct TextRequest(ScreenKeyboardType Keyboard, bool IsSecret, int Number);
