using System.Globalization;

namespace Stage;

/// <summary>
/// What a reader takes for one character can be several code points: a letter with its marks, or an emoji with its
/// parts.
/// </summary>
internal static class WholeCharacter
{
    /// <summary>The length of the character that begins here, in UTF-16 units.</summary>
    public static int LengthAt(string text, int at)
    {
        // Nearly all characters have one unit, which is quicker to see from the next one than to ask the library.
        int next = at + 1;
        return next == text.Length || text[next] is < '\u0300' or >= '\u3400' and < '\ua000'
            ? 1
            : StringInfo.GetNextTextElementLength(text, at);
    }

    /// <summary>Returns the last place up to here at which a character begins, or the end of the text.</summary>
    public static int StartBefore(string text, int at)
    {
        if (at >= text.Length)
            return text.Length;
        // No character reaches across a line feed or a space.
        int start = at;
        while (start > 0 && text[start] is not ('\n' or ' '))
            start--;
        while (start + LengthAt(text, start) is var next && next <= at)
            start = next;
        return start;
    }
}
