namespace Stage;

/// <summary>The keys that a phone's keyboard should offer for a text field.</summary>
public enum ScreenKeyboardType
{
    Default,
    AsciiCapable,
    NumbersAndPunctuation,
    Url,
    NumberPad,
    PhonePad,
    NamePhonePad,
    EmailAddress,
    Social,
    Search,
    DecimalPad,
    OneTimeCode,
}
