namespace Stage.UI;

/// <summary>
/// The editing state of a text field: its text, its caret, and the selection between caret and anchor.
/// </summary>
internal sealed class TextEdit
{
    private int caret;
    private int anchor;

    public string Text { get; private set; } = "";
    public int Caret
    {
        get => caret;
        set => (caret, EndsLine) = (OnBoundary(Math.Clamp(value, 0, Text.Length)), false);
    }

    /// <summary>Whether the caret shows at the end of a wrapped line instead of at the start of the next.</summary>
    public bool EndsLine { get; private set; }
    public int Anchor
    {
        get => anchor;
        set => anchor = OnBoundary(Math.Clamp(value, 0, Text.Length));
    }
    public int Start => Math.Min(caret, anchor);
    public int End => Math.Max(caret, anchor);
    public bool HasSelection => caret != anchor;
    public string Selected => Text[Start..End];

    public void Reset(string text)
    {
        Text = text;
        (Caret, Anchor) = (caret, anchor);
    }

    /// <summary>Moves a position that is inside a surrogate pair to the start of the pair.</summary>
    private int OnBoundary(int place) =>
        place > 0 && place < Text.Length && char.IsLowSurrogate(Text[place]) && char.IsHighSurrogate(Text[place - 1])
            ? place - 1
            : place;

    public void MoveTo(CaretPlace place, bool extend)
    {
        (Caret, EndsLine) = (place.Character, place.EndsLine);
        if (!extend)
            Anchor = Caret;
    }

    /// <summary>Moves the caret by one character, or to the next word boundary.</summary>
    public void Move(int direction, bool extend, bool word)
    {
        if (HasSelection && !extend && !word)
        {
            MoveTo(direction < 0 ? Start : End, false);
            return;
        }
        MoveTo(Step(direction, word), extend);
    }

    private int Step(int direction, bool word)
    {
        int place = caret;
        int next = place + direction;
        if (!word)
            return next < 0 || next > Text.Length ? place
                : direction < 0 ? WholeCharacter.StartBefore(Text, next)
                : place + WholeCharacter.LengthAt(Text, place);
        if (direction < 0)
        {
            while (place > 0 && char.IsWhiteSpace(Text[place - 1]))
                place--;
            while (place > 0 && !char.IsWhiteSpace(Text[place - 1]))
                place--;
        }
        else
        {
            while (place < Text.Length && !char.IsWhiteSpace(Text[place]))
                place++;
            while (place < Text.Length && char.IsWhiteSpace(Text[place]))
                place++;
        }
        return place;
    }

    /// <summary>Selects the word that the caret is in or at the edge of.</summary>
    public void SelectWord()
    {
        int start = caret;
        int end = caret;
        while (start > 0 && !char.IsWhiteSpace(Text[start - 1]))
            start--;
        while (end < Text.Length && !char.IsWhiteSpace(Text[end]))
            end++;
        (Anchor, Caret) = (start, end);
    }

    public void SelectAll() => (Anchor, Caret) = (0, Text.Length);

    /// <summary>Removes the selection; without one, the character or word on that side.</summary>
    public bool Delete(int direction, bool word)
    {
        if (!HasSelection)
        {
            int next = Step(direction, word);
            // Backspace takes the marks of a letter back one by one, as they were typed.
            bool isMark = direction < 0 && !word && caret - next > 1 && char.IsLetter(Text, next);
            Caret = isMark ? caret - 1 : next;
        }
        return RemoveSelection();
    }

    public bool RemoveSelection()
    {
        if (!HasSelection)
            return false;
        int start = Start;
        Text = Text.Remove(start, End - start);
        Caret = Anchor = start;
        return true;
    }

    public void Insert(string more)
    {
        Text = Text.Insert(caret, more);
        Caret = Anchor = caret + more.Length;
    }
}

/// <summary>
/// A place for the caret, before a character. Where a line wraps without a space, the end of the line and the start of
/// the next are before the same character.
/// </summary>
internal readonly record struct CaretPlace(int Character, bool EndsLine = false)
{
    public static implicit operator CaretPlace(int character) => new(character);
}
