using System.Globalization;

namespace Stage;

/// <summary>The style of a run of characters. The size is absolute, in the text's local units.</summary>
internal record struct TextStyle(float Size, FontStyle Font, Color32 Color);

/// <summary>
/// Parses the tags &lt;b&gt;, &lt;i&gt;, &lt;size=n&gt;, &lt;color=…&gt;, &lt;material=n&gt; and &lt;quad …/&gt;.
/// Unknown tags and unmatched closing tags are literal text. An unclosed tag applies to the end of the text.
/// </summary>
internal sealed class RichText
{
    // Tags can come from other players, so the sizes that they request are limited.
    private const float MaxFontSize = 500f;
    private const float MaxQuadSize = 4096f;

    private readonly List<(string Name, TextStyle Before)> open = [];

    public TextStyle Style;

    /// <summary>The size of the most recently parsed quad tag, in the text's local units.</summary>
    public (float Width, float Height, bool IsMaterial) Quad { get; private set; }

    public enum Tag
    {
        None,
        Style,
        Quad,
    }

    /// <summary>The text without its tags.</summary>
    public static string Strip(string text)
    {
        RichText markup = new();
        System.Text.StringBuilder plain = new(text.Length);
        for (int i = 0, length; i < text.Length; i += length)
            if (markup.Next(text, i, out length) == Tag.None)
                plain.Append(text, i, length);
        return plain.ToString();
    }

    /// <summary>
    /// Returns where each character begins that the text shows. An image is one; other tags are none. A letter with its
    /// marks and an emoji are one, however many code points they have.
    /// </summary>
    public static List<int> CharactersOf(string text, bool hasTags = true)
    {
        RichText markup = new();
        List<int> starts = [];
        for (int i = 0, length; i < text.Length; i += length)
            if (markup.Next(text, i, out length, hasTags) != Tag.Style)
                starts.Add(i);
        return starts;
    }

    /// <summary>Returns at which of the shown characters words begin. An image alone is a word.</summary>
    public static List<int> WordsOf(string text, List<int> characters)
    {
        List<int> words = [];
        for (int i = 0; i < characters.Count; i++)
            if (!char.IsWhiteSpace(text[characters[i]]) && (i == 0 || char.IsWhiteSpace(text[characters[i - 1]])))
                words.Add(i);
        return words;
    }

    /// <summary>Truncates the text to at most this length, without splitting a character or a tag.</summary>
    public static string Beginning(string text, int length, bool hasTags)
    {
        if (length >= text.Length)
            return text;
        if (
            hasTags
            && length > 0
            && text.LastIndexOf('<', length - 1) is >= 0 and var open
            && text.IndexOf('>', open) >= length
        )
            length = open;
        return text[..WholeCharacter.StartBefore(text, length)];
    }

    /// <summary>
    /// Returns the lines from one character to another, with the style that they have in the whole text and without the
    /// line feed at their end.
    /// </summary>
    public static string Lines(string text, int from, int to, bool hasTags)
    {
        if (to < text.Length && to > from && text[to - 1] == '\n')
            to--; // else an empty line would follow
        if (!hasTags)
            return text[from..to];
        List<int> characters = CharactersOf(text);
        int before = characters.Count(start => start < from);
        string rest = Split(text, before).After;
        return to == text.Length ? rest : Split(rest, characters.Count(start => start < to) - before).Before;
    }

    /// <summary>Splits a text after this many shown characters. Both parts keep the style of their characters.</summary>
    public static (string Before, string After) Split(string text, int shown)
    {
        RichText markup = new();
        System.Text.StringBuilder tags = new();
        int end = 0;
        while (shown > 0 && end < text.Length)
        {
            if (markup.Next(text, end, out int length) == Tag.Style)
                tags.Append(text, end, length);
            else
                shown--;
            end += length;
        }
        string closing = string.Concat(markup.open.Select(tag => $"</{tag.Name}>").Reverse());
        return (text[..end] + closing, tags + text[end..]);
    }

    /// <summary>Reads the character or tag at this place.</summary>
    private Tag Next(string text, int at, out int length, bool hasTags = true)
    {
        if (hasTags && text[at] == '<' && Read(text.AsSpan(at), out length) is not Tag.None and var tag)
            return tag;
        length = WholeCharacter.LengthAt(text, at);
        return Tag.None;
    }

    public void Begin(TextStyle style)
    {
        Style = style;
        open.Clear();
    }

    /// <summary>Parses the tag at the start of the text, applies it to the style, and returns its length.</summary>
    public Tag Read(ReadOnlySpan<char> text, out int length)
    {
        length = text.IndexOf('>') + 1;
        if (length < 3 || text[1..length].Contains('<'))
            return Tag.None;
        ReadOnlySpan<char> tag = text[1..(length - 1)];
        if (tag[0] == '/')
            return Close(tag[1..].Trim()) ? Tag.Style : Tag.None;
        int end = tag.IndexOfAny('=', ' ');
        ReadOnlySpan<char> name = end < 0 ? tag : tag[..end];
        ReadOnlySpan<char> value = end < 0 ? default : tag[(end + 1)..].Trim().Trim('"');
        if (name is "quad")
            return ReadQuad(value) ? Tag.Quad : Tag.None;
        TextStyle before = Style;
        switch (name)
        {
            case "b" when end < 0:
                Style.Font |= FontStyle.Bold;
                break;
            case "i" when end < 0:
                Style.Font |= FontStyle.Italic;
                break;
            case "material" when end > 0:
                break;
            case "size" when TryNumber(value, out float size) && size > 0f:
                Style.Size = MathF.Min(size, MaxFontSize);
                break;
            case "color" when Color.TryParseHtml(value.ToString(), out Color color):
                Style.Color = color with
                {
                    A = color.A * (open.Count == 0 ? Style.Color.A : open[0].Before.Color.A) / 255f,
                };
                break;
            default:
                return Tag.None;
        }
        open.Add((name.ToString(), before));
        return Tag.Style;
    }

    private bool Close(ReadOnlySpan<char> name)
    {
        if (open.Count == 0 || !name.SequenceEqual(open[^1].Name))
            return false;
        Style = open[^1].Before;
        open.RemoveAt(open.Count - 1);
        return true;
    }

    private bool ReadQuad(ReadOnlySpan<char> attributes)
    {
        float size = Style.Size;
        float width = float.NaN;
        float height = float.NaN;
        bool material = false;
        foreach (Range part in attributes.TrimEnd('/').Trim().Split(' '))
        {
            ReadOnlySpan<char> pair = attributes[part].TrimEnd('/');
            int at = pair.IndexOf('=');
            if (at < 0 || !TryNumber(pair[(at + 1)..], out float value))
                continue;
            value = Math.Clamp(value, 0f, MaxQuadSize);
            switch (pair[..at])
            {
                case "size":
                    size = value;
                    break;
                case "width":
                    width = value;
                    break;
                case "height":
                    height = value;
                    break;
                case "material":
                    material = value == 1f;
                    break;
            }
        }
        Quad = (float.IsNaN(width) ? size : width, float.IsNaN(height) ? size : height, material);
        return true;
    }

    private static bool TryNumber(ReadOnlySpan<char> text, out float value) =>
        float.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out value) && float.IsFinite(value);
}
