using System.Text;
using Stage;

namespace TextMesh;

/// <summary>
/// Named styles and pictures for texts: &lt;style=NAME&gt;…&lt;/style&gt; and &lt;picture=NAME&gt;. A picture is a square as
/// high as the font size.
/// </summary>
public sealed class StyleSheet : DataAsset
{
    private const string PictureTag = "<quad picture=";

    public List<NamedStyle> Styles { get; set; } = [];
    public List<NamedPicture> Pictures { get; set; } = [];

    /// <summary>
    /// Replaces the sheet's tags with those of every text. Unknown names stay as they are written. Styles can hold pictures,
    /// but no other styles.
    /// </summary>
    internal string Expand(string text, bool withStyles = true)
    {
        if (!text.Contains('<'))
            return text;
        StringBuilder expanded = new(text.Length);
        Stack<NamedStyle> open = [];
        for (int i = 0, length; i < text.Length; i += length)
        {
            length = text[i] == '<' ? text.IndexOf('>', i) - i + 1 : 1;
            string? tag = length > 1 ? Replace(text.AsSpan(i + 1, length - 2), open, withStyles) : null;
            if (tag is null)
                length = 1;
            expanded.Append(tag ?? text.AsSpan(i, 1));
        }
        return expanded.ToString();
    }

    private string? Replace(ReadOnlySpan<char> tag, Stack<NamedStyle> open, bool withStyles)
    {
        if (tag is "/style")
            return open.TryPop(out NamedStyle? last) ? Expand(last.Closing, false) : null;
        int at = tag.IndexOf('=');
        if (at < 0)
            return null;
        string name = tag[(at + 1)..].Trim().Trim('"').ToString();
        if (tag[..at] is "picture")
            return Pictures.Exists(picture => picture.Name == name) ? $"{PictureTag}{name}>" : null;
        if (!withStyles || tag[..at] is not "style" || Styles.Find(style => style.Name == name) is not { } found)
            return null;
        open.Push(found);
        return Expand(found.Opening, false);
    }

    /// <summary>Returns where the pictures of an expanded text are.</summary>
    internal List<(int Character, Sprite? Sprite)> PicturesIn(string text)
    {
        List<(int, Sprite?)> found = [];
        for (int i = 0; (i = text.IndexOf(PictureTag, i, StringComparison.Ordinal)) >= 0; i++)
        {
            int start = i + PictureTag.Length;
            string name = text[start..Math.Max(start, text.IndexOf('>', i))];
            found.Add((i, Pictures.Find(picture => picture.Name == name)?.Sprite));
        }
        return found;
    }
}

/// <summary>The tags that open and close a style.</summary>
[Serializable]
public sealed class NamedStyle
{
    public string Name { get; set; } = "";
    public string Opening { get; set; } = "";
    public string Closing { get; set; } = "";
}

[Serializable]
public sealed class NamedPicture
{
    public string Name { get; set; } = "";
    public Sprite? Sprite { get; set; }
}
