using System.Text;
using Unit = Stage.TextBlock.Unit;

namespace Stage;

/// <summary>What runs from left to right within a line that is read from right to left: numbers and Latin words.</summary>
internal static class ReadingOrder
{
    private const string Brackets = "()[]{}<>«»‹›";

    /// <summary>
    /// Returns where the number or the words end that begin with this unit. Returns that unit itself if neither does.
    /// </summary>
    public static int EndOfForward(ReadOnlySpan<Unit> units, int first, int lineEnd)
    {
        int end = first;
        if (units[first].Kind == TextBlock.Kind.Hidden)
            return end;
        bool hasLetter = false;
        for (int i = first; i < lineEnd; i++)
        {
            ref readonly Unit unit = ref units[i];
            if (unit.Kind == TextBlock.Kind.Hidden)
                continue;
            bool isDigit = IsDigit(unit.CodePoint);
            if (isDigit || IsForwardLetter(unit.CodePoint))
            {
                hasLetter |= !isDigit;
                end = i + 1;
            }
            else if (i == first ? !IsSign(units, first) : IsBackward(unit.CodePoint) || IsSpace(unit) && !hasLetter)
                break;
            else if (end == i && unit.CodePoint is '%' or '°')
                end = i + 1;
        }
        return end;
    }

    /// <summary>Brackets open towards the text that they enclose, in either direction.</summary>
    public static Unit Mirrored(Unit unit)
    {
        if (unit.Glyph <= char.MaxValue && Brackets.IndexOf((char)unit.Glyph) is >= 0 and var at)
            unit.Glyph = Brackets[at ^ 1];
        return unit;
    }

    private static bool IsSpace(in Unit unit) => unit.Kind == TextBlock.Kind.Space;

    /// <summary>A hyphen between a letter and a number is none.</summary>
    private static bool IsSign(ReadOnlySpan<Unit> units, int at) =>
        units[at].CodePoint is '-' or '+' or '−' or '$' or '€' or '£' or '¥' or '₪' or '#'
        && IsDigit(units[at + 1].CodePoint)
        && (at == 0 || units[at - 1].Kind != TextBlock.Kind.Glyph);

    private static bool IsDigit(int c) => c <= char.MaxValue && char.IsDigit((char)c);

    private static bool IsForwardLetter(int c) => Rune.IsValid(c) && Rune.IsLetter(new Rune(c)) && !IsBackward(c);

    /// <summary>Hebrew, Arabic and other scripts that are read from right to left.</summary>
    private static bool IsBackward(int c) =>
        c >= 0x590 && (c < 0x900 || c is >= 0xfb1d and < 0xfe00 || c is >= 0xfe70 and < 0xff00 || IsBeyondBmp(c));

    private static bool IsBeyondBmp(int c) => c is >= 0x10800 and < 0x11000 || c is >= 0x1e800 and < 0x1f000;
}
