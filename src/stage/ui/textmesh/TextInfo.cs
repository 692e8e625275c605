using Stage;

namespace TextMesh;

/// <summary>A snapshot of a text's layout.</summary>
public sealed class TextInfo
{
    internal TextInfo(TextMeshBase text, string shown, TextGenerator layout)
    {
        TextComponent = text;
        PageCount = text.PageCount;
        Characters = layout.Characters[..Math.Min(shown.Length, layout.Characters.Length)].ToArray();
        Lines = layout.Lines.ToArray();
        List<int> characters = RichText.CharactersOf(shown, text.SupportRichText);
        CharacterCount = characters.Count(start => start < layout.VisibleCharacters);
        WordCount = RichText.WordsOf(shown, characters).Count;
    }

    public TextMeshBase TextComponent { get; }

    /// <summary>
    /// The number of visible characters, as <see cref="TextMeshBase.MaxVisibleCharacters"/> counts them. The arrays also
    /// have the characters of tags.
    /// </summary>
    public int CharacterCount { get; }

    /// <summary>The number of words, as <see cref="TextMeshBase.MaxVisibleWords"/> counts them.</summary>
    public int WordCount { get; }

    /// <summary>The number of pages, with <see cref="TextOverflow.Page"/>.</summary>
    public int PageCount { get; }
    public int LineCount => Lines.Length;
    public TextCharacter[] Characters { get; }
    public TextLine[] Lines { get; }
}
