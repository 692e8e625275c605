using System.Text.RegularExpressions;
using Stage.UI;
using Stage.UIEvents;

namespace VQ.UI;

/// <summary>
/// A text field that accepts only characters that match a pattern. The default pattern accepts everything.
/// </summary>
public class VQ_InputField : InputField
{
    /// <summary>Whether typed characters are checked against <see cref="canInputRange"/>.</summary>
    public bool ignoreEmoji { get; set; } = true;

    /// <summary>A regular expression for one UTF-16 unit.</summary>
    public string canInputRange { get; set; } = @"[\S\s]+";

    protected override void WhenCreated() => OnValidateInput += Filter;

    private char Filter(string text, int position, char added)
    {
        char valid = Validate(text, position, added);
        if (!ignoreEmoji || Regex.IsMatch(valid.ToString(), canInputRange))
            return valid;
        DebugLog.Info("addedChar is emoji.");
        return '\0';
    }

    public override void OnPointerClick(PointerEventData eventData)
    {
        base.OnPointerClick(eventData);
        EventSystem? system = EventSystem.Current;
        // Losing the selection would end the edit that is under way.
        if (system == null || IsFocused)
            return;
        system.SetSelected(null);
        system.SetSelected(Owner);
    }
}
