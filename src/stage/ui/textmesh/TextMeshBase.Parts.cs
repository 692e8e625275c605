using Stage;
using Stage.UI;

namespace TextMesh;

// Which part of a text shows, and the pictures in it.
public abstract partial class TextMeshBase
{
    private const string PictureName = "Inline Picture";

    private int maxWords = int.MaxValue;
    private int maxLines = int.MaxValue;
    private int firstVisible;
    private int page = 1;
    private TextMeshBase? linkedText;
    private StyleSheet? styleSheet;

    /// <summary>Hides all characters after this many, for example for a typewriter effect. Tags do not count.</summary>
    public int MaxVisibleCharacters
    {
        get => maxCharacters;
        set => Set(ref maxCharacters, Math.Max(0, value));
    }
    public int MaxVisibleWords
    {
        get => maxWords;
        set => Set(ref maxWords, Math.Max(0, value));
    }
    public int MaxVisibleLines
    {
        get => maxLines;
        set => Set(ref maxLines, Math.Max(0, value));
    }

    /// <summary>Hides the characters before this one, which keep their room.</summary>
    public int FirstVisibleCharacter
    {
        get => firstVisible;
        set => Set(ref firstVisible, Math.Max(0, value));
    }

    /// <summary>The page that shows, from 1, with <see cref="TextOverflow.Page"/>.</summary>
    public int PageToDisplay
    {
        get => page;
        set => Set(ref page, Math.Max(1, value));
    }

    /// <summary>The text that shows what does not fit here, with <see cref="TextOverflow.Linked"/>.</summary>
    public TextMeshBase? LinkedText
    {
        get => linkedText;
        set
        {
            linkedText = value;
            SetVerticesDirty();
        }
    }

    /// <summary>Styles and pictures that the text can name.</summary>
    public StyleSheet? StyleSheet
    {
        get => styleSheet;
        set
        {
            styleSheet = value;
            SetAllDirty();
        }
    }

    internal int PageCount { get; private set; } = 1;

    private string Expand(string text) => styleSheet != null && SupportRichText ? styleSheet.Expand(text) : text;

    /// <summary>Returns the part of the text that this rectangle shows, and passes the rest on to the linked text.</summary>
    private string Fit(string text, in TextSettings settings)
    {
        PageCount = 1;
        if (overflow == TextOverflow.Ellipsis)
            return Shortened(text, settings);
        if (overflow is not (TextOverflow.Page or TextOverflow.Linked))
            return text;
        List<int> pages = PagesOf(text, settings);
        PageCount = pages.Count;
        if (overflow == TextOverflow.Page)
            return Part(text, pages, Math.Min(page, pages.Count) - 1);
        if (linkedText != null && linkedText != this)
            linkedText.TextValue = pages.Count > 1 ? Part(text, [pages[1]], 0) : "";
        return Part(text, pages, 0);
    }

    /// <summary>Returns the characters at which the pages begin.</summary>
    private List<int> PagesOf(string text, in TextSettings settings)
    {
        TextGenerator measure = CachedTextGeneratorForLayout;
        measure.Generate(text, settings with { Vertical = VerticalWrap.Overflow });
        float room = settings.Extents.Y * settings.ScaleFactor + 0.5f;
        List<int> pages = [0];
        float top = measure.Lines[0].Top;
        foreach (TextLine line in measure.Lines)
        {
            if (top - line.Top + line.Height <= room || line.FirstCharacter == pages[^1])
                continue;
            pages.Add(line.FirstCharacter);
            top = line.Top;
        }
        return pages;
    }

    /// <summary>Returns the text of a page, with the style that it has in the whole text.</summary>
    private string Part(string text, List<int> pages, int index)
    {
        int from = pages[index];
        int to = index + 1 < pages.Count ? pages[index + 1] : text.Length;
        if (to < text.Length && text[to - 1] == '\n')
            to--; // else the page would end with an empty line
        if (!SupportRichText)
            return text[from..to];
        List<int> characters = RichText.CharactersOf(text);
        int before = characters.Count(start => start < from);
        string rest = RichText.Split(text, before).After;
        return to == text.Length ? rest : RichText.Split(rest, characters.Count(start => start < to) - before).Before;
    }

    /// <summary>Returns the range of characters that the limits let show.</summary>
    private (int From, int End) Visible()
    {
        if (firstVisible == 0 && maxLines == int.MaxValue && maxWords == int.MaxValue && maxCharacters >= shown.Length)
            return (0, shown.Length);
        List<int> characters = RichText.CharactersOf(shown, SupportRichText);
        int count = Math.Min(maxCharacters, characters.Count);
        for (int i = 0, words = 0; i < count; i++)
            if (!char.IsWhiteSpace(shown[characters[i]]) && (i == 0 || char.IsWhiteSpace(shown[characters[i - 1]])))
                if (++words > maxWords)
                    count = i;
        int end = count == 0 ? 0 : characters[count - 1] + 1;
        if (maxLines < CachedTextGenerator.Lines.Length)
            end = Math.Min(end, CachedTextGenerator.Lines[maxLines].FirstCharacter);
        return (firstVisible < characters.Count ? characters[firstVisible] : shown.Length, end);
    }

    /// <summary>Puts an image on each visible picture of the text. They are children, and are used again.</summary>
    private void ShowPictures(int from, int end)
    {
        if (styleSheet == null && Node.ChildCount == 0)
            return;
        List<SceneNode> images = [.. Node.Children.Where(child => child.Name == PictureName)];
        int used = 0;
        if (styleSheet != null && SupportRichText)
            foreach (var (character, sprite) in styleSheet.PicturesIn(shown))
                if (character >= from && character < Math.Min(end, CachedTextGenerator.VisibleCharacters))
                {
                    if (used == images.Count)
                        images.Add(AddPicture());
                    Place(images[used++].GetComponent<Image>()!, character, sprite);
                }
        for (int i = 0; i < images.Count; i++)
            images[i].Owner.SetActive(i < used);
    }

    private SceneNode AddPicture()
    {
        SceneObject made = new(PictureName, typeof(RectNode)) { Layer = Owner.Layer };
        made.AddComponent<LayoutElement>().IgnoreLayout = true;
        made.Node.SetParent(Node, false);
        Image image = made.AddComponent<Image>();
        (image.RaycastTarget, image.PreserveAspect) = (false, true);
        return made.Node;
    }

    private void Place(Image image, int character, Sprite? sprite)
    {
        ReadOnlySpan<Stage.Graphics.UiVertex> corners = CachedTextGenerator.Vertices.Slice(character * 4, 4);
        Vector2 min = (Vector2)corners[3].Position / PixelsPerUnit + LayoutOrigin;
        Vector2 max = (Vector2)corners[1].Position / PixelsPerUnit + LayoutOrigin;
        image.Sprite = sprite;
        image.Color = Color.White.WithAlpha(Color.A);
        RectNode rect = image.RectNode!;
        rect.AnchorMin = rect.AnchorMax = RectNode!.Pivot;
        rect.SizeDelta = max - min;
        rect.AnchoredPosition = (min + max) / 2f;
    }
}
