/*
 * Turns the input events of a focused field into edits. OnUpdateSelected passes typed text to
 * Append and key presses to Press, which moves the caret or changes the text through the shared
 * edit object. Append sends each code point through Insert, which asks Check, and by default
 * Validate, before it touches the text. After an edit the label is updated first and the change
 * event raised second, so handlers find the label up to date.
 */
using Stage.UIEvents;

namespace Stage.UI;

// Keyboard and text input.
public abstract partial class TextEntry
{
    public virtual void OnUpdateSelected(BaseEventData eventData)
    {
        if (!IsFocused)
            return;
        InputState input = StageHost.Current.Input;
        // The loop runs over a copy, so handling an event may change the input's own list. Once a
        // key ends editing, the remaining events are dropped.
        foreach (TypedEvent typed in input.Typed.ToArray())
        {
            if (typed.Key == KeyCode.None)
                Append(typed.Text);
            else if (!Press(typed.Key, typed.Modifiers))
                break;
        }
        eventData.Use();
        // An IME can change its composition without a typed event. Display stores what it showed
        // in shownComposition, so an unchanged composition costs no update.
        if (IsFocused && input.CompositionText != shownComposition)
            UpdateLabel();
    }

    /// <summary>The direction in the text in which the right arrow key leads.</summary>
    private int Right => Label != null && Label.GetGenerationSettings(default).RightToLeft ? -1 : 1;

    /// <summary>Handles a key press. Returns false if the key ends editing.</summary>
    private bool Press(KeyCode key, KeyModifiers modifiers)
    {
        bool extend = (modifiers & KeyModifiers.Shift) != 0;
        bool command = (modifiers & (KeyModifiers.Control | KeyModifiers.Super)) != 0;
        string before = edit.Text;
        switch (key)
        {
            case KeyCode.Backspace when !ReadOnly:
                edit.Delete(-1, command);
                break;
            case KeyCode.Delete when !ReadOnly:
                edit.Delete(1, command);
                break;
            case KeyCode.LeftArrow:
                // Right is -1 for a right-to-left label, so there the left arrow moves forward in
                // the text.
                edit.Move(-Right, extend, command);
                break;
            case KeyCode.RightArrow:
                edit.Move(Right, extend, command);
                break;
            case KeyCode.UpArrow:
                edit.MoveTo(MultiLine ? LineAway(-1) : 0, extend);
                break;
            case KeyCode.DownArrow:
                edit.MoveTo(MultiLine ? LineAway(1) : edit.Text.Length, extend);
                break;
            case KeyCode.Home:
                edit.MoveTo(MultiLine && !command ? LineEdges().First : 0, extend);
                break;
            case KeyCode.End:
                edit.MoveTo(MultiLine && !command ? LineEdges().Last : edit.Text.Length, extend);
                break;
            case KeyCode.A when command:
                edit.SelectAll();
                break;
            // A password must not be copied to the clipboard.
            case KeyCode.C or KeyCode.X when command && edit.HasSelection && inputType != InputKind.Password:
                Clipboard.Text = edit.Selected;
                if (key == KeyCode.X && !ReadOnly)
                    edit.RemoveSelection();
                break;
            case KeyCode.V when command:
                // Append updates the label and raises the event itself; leaving the switch with a
                // break would raise it twice.
                Append(Clipboard.Text);
                return true;
            case KeyCode.Return or KeyCode.KeypadEnter when lineType == LineKind.MultiLineNewline:
                Append("\n");
                return true;
            case KeyCode.Return or KeyCode.KeypadEnter:
                End(true);
                return false;
            case KeyCode.Escape:
                // Must be set before editing ends, since End reads it to decide whether to restore
                // the old text.
                WasCanceled = true;
                DeactivateInputField();
                return false;
            default:
                return true;
        }
        UpdateLabel();
        if (before != edit.Text)
            RaiseChanged(edit.Text);
        return true;
    }

    /// <summary>Replaces the selection with the text, subject to validation and the character limit.</summary>
    protected virtual void Append(string typed)
    {
        if (ReadOnly)
            return;
        string before = edit.Text;
        // Runes keep a surrogate pair together, and a line break of two characters counts as one.
        // Characters below the space are dropped, except line breaks and tabs in a field of
        // several lines.
        foreach (System.Text.Rune character in typed.ReplaceLineEndings("\n").EnumerateRunes())
            if (character.Value >= ' ' || (character.Value is '\n' or '\t' && MultiLine))
                if (!Insert(character.ToString()))
                    break;
        if (edit.Text == before)
            return;
        UpdateLabel();
        RaiseChanged(edit.Text);
    }

    /// <summary>
    /// Inserts a whole code point or nothing. A rejected character leaves the selection unchanged. Returns false if the
    /// field is full, so that the rest of a pasted text does not follow either.
    /// </summary>
    private bool Insert(string halves)
    {
        // The checks run on a copy without the selection, so a refusal leaves the field untouched.
        // With b and c selected in "abcd", a typed x is checked against "ad" at position 1.
        string rest = edit.Text.Remove(edit.Start, edit.End - edit.Start);
        string accepted = "";
        foreach (char half in halves)
        {
            char added = Check(rest.Insert(edit.Start, accepted), edit.Start + accepted.Length, half);
            // A refused character is skipped, but not the rest: pasting "1a2" into an integer
            // field gives "12".
            if (added == 0)
                return true;
            accepted += added;
        }
        // The limit counts UTF-16 units, so a character stored as a surrogate pair needs two free
        // places.
        if (characterLimit > 0 && rest.Length + accepted.Length > characterLimit)
            return false;
        if (!HasRoomFor(rest, edit.Start, accepted))
            return false;
        edit.RemoveSelection();
        edit.Insert(accepted);
        return true;
    }

    private protected virtual bool HasRoomFor(string text, int position, string added) => true;

    /// <summary>Checks one character against <see cref="CharacterValidation"/>; 0 refuses it.</summary>
    protected virtual char Validate(string text, int position, char added)
    {
        char before = position > 0 ? text[position - 1] : '\0';
        char after = position < text.Length ? text[position] : '\0';
        switch (CharacterValidation)
        {
            case ValidationKind.None:
                return added;
            case ValidationKind.Integer or ValidationKind.Decimal:
                // Nothing may go in front of a leading minus sign, so in "-1" a digit is refused
                // at position 0.
                if (position == 0 && after == '-')
                    return '\0';
                bool fits =
                    char.IsAsciiDigit(added)
                    || added == '-' && position == 0
                    || added == '.' && CharacterValidation == ValidationKind.Decimal && !text.Contains('.');
                return fits ? added : '\0';
            case ValidationKind.Alphanumeric:
                return char.IsAsciiLetterOrDigit(added) ? added : '\0';
            case ValidationKind.Name:
                // A letter becomes upper case at the start of a word and lower case elsewhere, but
                // stays as typed after an apostrophe: "o'Brien" becomes "O'Brien".
                if (char.IsLetter(added))
                    return before is '\0' or ' ' or '-' ? char.ToUpperInvariant(added)
                        : before == '\'' ? added
                        : char.ToLowerInvariant(added);
                if (added == '\'')
                    return text.Contains('\'') || before is ' ' or '\'' || after is ' ' or '\'' ? '\0' : added;
                return
                    added is ' ' or '-'
                    && position > 0
                    && before is not (' ' or '\'' or '-')
                    && after is not (' ' or '\'' or '-')
                    ? added
                    : '\0';
            // EmailAddress ends up here. Characters are judged one by one, so a second @ or a dot
            // beside a dot is refused, while an unfinished "a@" passes.
            default:
                if (char.IsAsciiLetterOrDigit(added))
                    return added;
                if (added == '@')
                    return text.Contains('@') ? '\0' : added;
                if (added == '.')
                    return before == '.' || after == '.' ? '\0' : added;
                return "!#$%&'*+-/=?^_`{|}~".Contains(added) ? added : '\0';
        }
    }
}
