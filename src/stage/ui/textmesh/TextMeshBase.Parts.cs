/*
 * Decides which part of a text shows and places its pictures. LayOut hands the expanded text to
 * Fit, which shortens it or cuts it into pages, and stores the result in shown. When the mesh is
 * built, Visible turns the limits on characters, words and lines into a range of that string, and
 * ShowPictures then puts child images over the picture tags inside it. Fit measures with the
 * layout generator, whereas Visible and Place read CachedTextGenerator, so they need a LayOut of
 * the same shown text first.
 */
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
    /// <summary>
    /// The rest last handed to the linked text, kept so that TakeBack can tell whether that text
    /// still shows it.
    /// </summary>
    private string passedOn = "";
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
            // This must run before the assignment, because TakeBack clears the text that the field
            // still points to.
            if (linkedText != value)
                TakeBack();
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

    internal override string Expand(string text) =>
        styleSheet != null && SupportRichText ? styleSheet.Expand(text) : text;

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
            return Part(Math.Min(page, pages.Count) - 1);
        // An empty rest is passed on too, which clears the linked text once everything fits here.
        PassOn(pages.Count > 1 ? RichText.Lines(text, pages[1], text.Length, SupportRichText) : "");
        return Part(0);

        string Part(int index) =>
            RichText.Lines(
                text,
                pages[index],
                index + 1 < pages.Count ? pages[index + 1] : text.Length,
                SupportRichText
            );
    }

    /// <summary>Returns the characters at which the pages begin.</summary>
    private List<int> PagesOf(string text, in TextSettings settings)
    {
        TextGenerator measure = CachedTextGeneratorForLayout;
        // Vertical overflow keeps the lines below the rectangle in the result; with truncation
        // there would be no further pages to find.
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

    private void PassOn(string rest)
    {
        if (linkedText == null || linkedText == this)
            return;
        linkedText.TextValue = passedOn = rest;
        // Picture tags in the rest are still looked up by name, so the linked text needs a sheet;
        // one of its own is kept.
        if (linkedText.StyleSheet == null)
            linkedText.StyleSheet = styleSheet;
    }

    /// <summary>Takes the rest back from the linked text, unless that shows something else by now.</summary>
    private void TakeBack()
    {
        if (linkedText != null && passedOn.Length > 0 && linkedText.TextValue == passedOn)
            linkedText.TextValue = "";
        passedOn = "";
    }

    /// <summary>Returns the range of characters that the limits let show.</summary>
    private (int From, int End) Visible()
    {
        // Without limits the tags need no parsing. Comparing with the string's length is enough,
        // as there are never more countable characters than that.
        if (firstVisible == 0 && maxLines == int.MaxValue && maxWords == int.MaxValue && maxCharacters >= shown.Length)
            return (0, shown.Length);
        List<int> characters = RichText.CharactersOf(shown, SupportRichText);
        int count = Math.Min(maxCharacters, characters.Count);
        if (RichText.WordsOf(shown, characters) is var words && maxWords < words.Count)
            count = Math.Min(count, words[maxWords]);
        // Turns a count into an index in the string, which includes tags: in "<b>Hi</b>" a count
        // of 1 gives the character at 3, so the end is 4.
        int end = count == 0 ? 0 : characters[count - 1] + 1;
        if (maxLines < CachedTextGenerator.Lines.Length)
            end = Math.Min(end, CachedTextGenerator.Lines[maxLines].FirstCharacter);
        // A first character beyond the last gives the string's length, so nothing shows. From can
        // exceed end here; OnPopulateMesh clamps the range.
        return (firstVisible < characters.Count ? characters[firstVisible] : shown.Length, end);
    }

    /// <summary>The images of the pictures in the text. They are children, and are used again.</summary>
    private IEnumerable<SceneNode> Pictures =>
        Node.ChildCount == 0 ? [] : Node.Children.Where(child => child.Name == PictureName);

    protected override void WhenDisabled()
    {
        base.WhenDisabled();
        // If the whole object went inactive, its child images are hidden along with it.
        if (Owner.ActiveInHierarchy)
            HidePictures(0);
    }

    private void HidePictures(int after)
    {
        foreach (SceneNode picture in Pictures.Skip(after).ToArray())
            picture.Owner.SetActive(false);
    }

    protected override void SetTint(Color tint)
    {
        base.SetTint(tint);
        // Only the alpha is taken over, so pictures fade with the text but keep their own colours.
        foreach (SceneNode picture in Pictures)
            picture.GetComponent<Image>()!.Renderer.Tint = Color.White.WithAlpha(tint.A);
    }

    /// <summary>Puts an image on each visible picture of the text.</summary>
    private void ShowPictures(int from, int end)
    {
        // A list of its own, because AddPicture also adds to the children that the query walks.
        List<SceneNode> images = [.. Pictures];
        int used = 0;
        if (styleSheet != null && SupportRichText)
            foreach (var (character, sprite) in styleSheet.PicturesIn(shown))
                if (character >= from && character < Math.Min(end, CachedTextGenerator.VisibleCharacters))
                {
                    if (used == images.Count)
                        images.Add(AddPicture());
                    images[used].Owner.SetActive(true);
                    Place(images[used++].GetComponent<Image>()!, character, sprite);
                }
        HidePictures(used);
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
        // Each character of the string has four vertices, so character 5 starts at vertex 20.
        // Corner 3 is the bottom left and corner 1 the top right.
        ReadOnlySpan<Stage.Graphics.UiVertex> corners = CachedTextGenerator.Vertices.Slice(character * 4, 4);
        Vector2 min = (Vector2)corners[3].Position / PixelsPerUnit + LayoutOrigin;
        Vector2 max = (Vector2)corners[1].Position / PixelsPerUnit + LayoutOrigin;
        image.Sprite = sprite;
        image.Color = Color.White.WithAlpha(Color.A);
        image.Renderer.Tint = Color.White.WithAlpha(Renderer.Tint.A);
        RectNode rect = image.RectNode!;
        // With both anchors on this text's pivot, the position counts from that pivot and the size
        // delta is the full size.
        rect.AnchorMin = rect.AnchorMax = RectNode!.Pivot;
        rect.SizeDelta = max - min;
        rect.AnchoredPosition = (min + max) / 2f;
    }
}
