using Stage.UIEvents;

namespace Stage.UI;

// Which part of the text shows, and where the caret stands in it.
public abstract partial class TextEntry
{
    private bool IsCaretOn => CaretBlinkRate <= 0f || (Time.Unscaled - caretShownSince) * CaretBlinkRate % 1f < 0.5f;

    /// <summary>Returns the displayed text, including the IME composition at the caret.</summary>
    private string Display(out int caret)
    {
        shownComposition = IsFocused ? StageHost.Current.Input.CompositionText : "";
        caret = edit.Caret + shownComposition.Length;
        string text = edit.Text.Insert(edit.Caret, shownComposition);
        return inputType == InputKind.Password ? new string(asterisk, text.Length)
            : HidesTags && Label != null ? Label.Expand(text)
            : text;
    }

    private TextSettings Unbounded(TextGraphic label)
    {
        TextSettings settings = label.GetGenerationSettings(new(MultiLine ? label.Area.Width : 0f, 0f));
        return settings with
        {
            Vertical = VerticalWrap.Overflow,
            Horizontal = MultiLine ? HorizontalWrap.Wrap : HorizontalWrap.Overflow,
            Anchor = TextAnchor.UpperLeft,
            Pivot = new(0f, 1f),
            RichText = HidesTags,
            RightToLeft = false, // so that the cursor's position grows along the text
        };
    }

    /// <summary>Whether tags style the text instead of being shown. Whoever edits it must see them.</summary>
    private bool HidesTags => SupportsRichText && !IsFocused;

    private protected virtual bool SupportsRichText => false;

    /// <summary>In a field of several lines: the first one in view, how many are in view, and how many there are.</summary>
    private protected (int First, int Count, int All) LinesInView { get; private set; }

    /// <summary>Called after the label, the caret and the selection were updated.</summary>
    private protected virtual void WhenShown() { }

    /// <summary>Returns how many lines a text would take in this field.</summary>
    private protected int CountLines(string text)
    {
        if (Label == null || Label.Font == null)
            return text.Count('\n') + 1;
        measuring.Generate(text, Unbounded(Label));
        return measuring.Lines.Length;
    }

    /// <summary>Shows the part of the text around the caret.</summary>
    protected virtual void UpdateLabel() => ShowPart(false);

    private void ShowPart(bool isScrolled)
    {
        if (Label == null || !IsInScene)
            return;
        Label.SupportRichText = HidesTags;
        string text = Display(out int caret);
        if (placeholder != null)
            placeholder.Enabled = text.Length == 0;
        Label.HorizontalOverflow = MultiLine ? HorizontalWrap.Wrap : HorizontalWrap.Overflow;
        caretShownSince = Time.Unscaled;
        if (Label.Font == null || text.Length == 0)
        {
            firstShown = 0;
            LinesInView = (0, 1, 1);
            Label.TextValue = text;
        }
        else
        {
            measuring.Generate(text, Unbounded(Label));
            Vector2 room = Label.Area.Size * Label.PixelsPerUnit;
            (firstShown, int end) = MultiLine
                ? Lines(IsFocused && !isScrolled ? caret - (edit.EndsLine ? 1 : 0) : firstShown, room.Y, text.Length)
                : Span(caret, room.X, text);
            Label.TextValue = RichText.Lines(text, firstShown, end, HidesTags);
            int first = LineOf(measuring.Lines, firstShown);
            int last = LineOf(measuring.Lines, end - 1);
            LinesInView = (first, last - first + 1, measuring.Lines.Length);
        }
        ShowCaret();
        WhenShown();
    }

    /// <summary>Scrolls by lines without moving the caret. Returns false for a field that shows its whole text.</summary>
    private protected bool ScrollLines(int count)
    {
        if (!MultiLine || Label == null || Label.Font == null || LinesInView.Count >= LinesInView.All)
            return false;
        measuring.Generate(Display(out _), Unbounded(Label));
        ReadOnlySpan<TextLine> lines = measuring.Lines;
        firstShown = lines[Math.Clamp(LineOf(lines, firstShown) + count, 0, lines.Length - 1)].FirstCharacter;
        ShowPart(true);
        return true;
    }

    private (int First, int End) Span(int caret, float room, string text)
    {
        int length = text.Length;
        ReadOnlySpan<TextCharacter> at = measuring.Characters;
        if (!IsFocused)
            caret = 0; // a text that nobody edits shows its beginning
        int first = Math.Min(firstShown, caret);
        while (first < caret && at[caret].Cursor.X - at[first].Cursor.X > room)
            first++;
        // After a deletion, scroll back so that the field stays filled.
        while (first > 0 && at[length].Cursor.X - at[first - 1].Cursor.X <= room)
            first--;
        while (first < caret && at[first].IsHidden) // it belongs to the character before
            first++;
        int end = Math.Max(caret, first);
        while (end < length && at[end + 1].Cursor.X - at[first].Cursor.X <= room)
            end++;
        return (first, end);
    }

    private (int First, int End) Lines(int caret, float room, int length)
    {
        ReadOnlySpan<TextLine> lines = measuring.Lines;
        int line = LineOf(lines, caret);
        int first = Math.Min(LineOf(lines, firstShown), line);
        while (first < line && lines[first].Top - lines[line].Top + lines[line].Height > room)
            first++;
        while (first > 0 && lines[first - 1].Top - lines[^1].Top + lines[^1].Height <= room)
            first--;
        int last = Math.Max(line, first);
        while (last + 1 < lines.Length && lines[first].Top - lines[last + 1].Top + lines[last + 1].Height <= room)
            last++;
        return (lines[first].FirstCharacter, last + 1 < lines.Length ? lines[last + 1].FirstCharacter : length);
    }

    private static int LineOf(ReadOnlySpan<TextLine> lines, int character)
    {
        int line = 0;
        while (line + 1 < lines.Length && lines[line + 1].FirstCharacter <= character)
            line++;
        return line;
    }

    /// <summary>The character before or behind the caret, whichever is in the same line.</summary>
    private int CharacterInLine => edit.EndsLine ? edit.Caret - 1 : edit.Caret;

    private CaretPlace LineAway(int direction)
    {
        if (Label == null || Label.Font == null || edit.Text.Length == 0)
            return 0;
        measuring.Generate(Display(out _), Unbounded(Label));
        int own = LineOf(measuring.Lines, CharacterInLine);
        int line = own + direction;
        return line < 0 ? 0
            : line >= measuring.Lines.Length ? edit.Text.Length
            : Nearest(measuring, line, CaretX(measuring, own, edit.Caret));
    }

    /// <summary>Returns the first and last caret positions of the line that the caret is in.</summary>
    private (CaretPlace First, CaretPlace Last) LineEdges()
    {
        if (Label == null || Label.Font == null || edit.Text.Length == 0)
            return (0, edit.Text.Length);
        measuring.Generate(Display(out _), Unbounded(Label));
        int line = LineOf(measuring.Lines, CharacterInLine);
        (int first, int last) = PlacesOf(measuring, line);
        return (first, new(last, IsNextLine(measuring, line, last)));
    }

    /// <summary>Returns the first and last caret positions of a line.</summary>
    private static (int First, int Last) PlacesOf(TextGenerator layout, int line)
    {
        int first = layout.Lines[line].FirstCharacter;
        if (line + 1 == layout.Lines.Length)
            return (first, layout.Characters.Length - 1);
        int next = layout.Lines[line + 1].FirstCharacter;
        return (first, layout.IsSpace(next - 1) ? next - 1 : next);
    }

    private static bool IsNextLine(TextGenerator layout, int line, int place) =>
        line + 1 < layout.Lines.Length && place >= layout.Lines[line + 1].FirstCharacter;

    /// <summary>Returns where the caret shows in a line, which may end at its place.</summary>
    private static float CaretX(TextGenerator layout, int line, int place)
    {
        if (!IsNextLine(layout, line, place))
            return layout.Characters[place].Cursor.X;
        int last = place - 1;
        while (last > layout.Lines[line].FirstCharacter && layout.Characters[last].IsHidden) // a mark of the last letter
            last--;
        return EndOf(layout.Characters[last]);
    }

    private static float EndOf(in TextCharacter character) =>
        character.Cursor.X + (character.IsRightToLeft ? -character.Width : character.Width);

    private static CaretPlace Nearest(TextGenerator layout, int line, float x)
    {
        (int first, int end) = PlacesOf(layout, line);
        int nearest = end;
        for (int i = end - 1; i >= first; i--)
            if (!layout.Characters[i].IsHidden && Distance(i) < Distance(nearest))
                nearest = i;
        return new(nearest, IsNextLine(layout, line, nearest));

        float Distance(int place) => MathF.Abs(x - CaretX(layout, line, place));
    }

    /// <summary>The layout of what is shown.</summary>
    private TextGenerator Shown(TextGraphic label)
    {
        label.CachedTextGenerator.Generate(label.TextValue, label.GetGenerationSettings(label.Area.Size));
        return label.CachedTextGenerator;
    }

    private CaretPlace PlaceAt(PointerEventData eventData, Vector2 point)
    {
        if (Label == null || Label.Font == null || Label.TextValue.Length == 0)
            return 0;
        if (
            !RectNodeUtility.ScreenPointToLocalPoint(
                Label.RectNode!,
                point,
                eventData.PressEventCamera,
                out Vector2 local
            )
        )
            return edit.Caret;
        TextGenerator layout = Shown(Label);
        local = (local - Label.LayoutOrigin) * Label.PixelsPerUnit;
        int line = 0;
        while (line + 1 < layout.Lines.Length && local.Y < layout.Lines[line].Top - layout.Lines[line].Height)
            line++;
        CaretPlace place = Nearest(layout, line, local.X);
        if (!HidesTags)
            return place with { Character = firstShown + place.Character };
        // The label lacks the tags of the lines above, and has those that it needs for its own.
        List<int> all = RichText.CharactersOf(edit.Text);
        int character =
            all.Count(start => start < firstShown)
            + RichText.CharactersOf(Label.TextValue).Count(start => start < place.Character);
        return character < all.Count ? all[character] : edit.Text.Length;
    }

    private void ShowCaret()
    {
        TextGraphic label = Label!;
        if (!IsFocused || label.Font == null)
        {
            if (caretGraphic != null)
                caretGraphic.Show([], null);
            return;
        }
        InputCaret graphic = CaretOver(label.RectNode!);
        TextGenerator layout = Shown(label);
        int place = edit.Caret + shownComposition.Length - firstShown;
        int caret = Math.Clamp(place, 0, layout.Characters.Length - 1);
        int line = LineOf(layout.Lines, edit.EndsLine ? caret - 1 : caret);
        float x = CaretX(layout, line, caret);
        Rect bar = Between(label, line, x, x) with { Width = MathF.Max(CaretWidth, 1f / label.PixelsPerUnit) };
        bool showsSelection = edit.HasSelection && shownComposition.Length == 0;
        graphic.Color =
            showsSelection ? SelectionColor
            : CustomCaretColor ? CaretColor
            : label.Color;
        if (showsSelection)
            graphic.Show(Marks(label, edit.Start, edit.End), null);
        else
        {
            List<Rect> composed = Marks(label, edit.Caret, edit.Caret + shownComposition.Length);
            graphic.Show(composed.ConvertAll(mark => mark with { Height = bar.Width }), place == caret ? bar : null);
        }
        // The IME opens its candidate list next to the caret.
        Camera? camera = label.Canvas is var canvas && canvas != null ? canvas.EventCamera : null;
        StageHost.Current.Input.TextArea = Rects.Between(OnScreen(bar.Min), OnScreen(bar.Max));

        Vector2 OnScreen(Vector2 point) => RectNodeUtility.WorldToScreenPoint(camera, label.Node.TransformPoint(point));
    }

    /// <summary>
    /// Returns the caret graphic, creating it if needed. It is drawn just behind the label, in the same rectangle.
    /// </summary>
    private InputCaret CaretOver(RectNode label)
    {
        if (caretGraphic == null)
        {
            SceneObject o = new($"{Name} Input Caret", typeof(RectNode)) { Layer = Owner.Layer };
            o.AddComponent<LayoutElement>().IgnoreLayout = true;
            o.Node.SetParent(label.Parent, false);
            o.Node.SiblingIndex = label.SiblingIndex;
            caretGraphic = o.AddComponent<InputCaret>();
            caretGraphic.RaycastTarget = false;
        }
        RectNode own = caretGraphic.RectNode!;
        own.AnchorMin = label.AnchorMin;
        own.AnchorMax = label.AnchorMax;
        own.Pivot = label.Pivot;
        own.SizeDelta = label.SizeDelta;
        own.AnchoredPosition = label.AnchoredPosition;
        own.LocalScale = label.LocalScale;
        return caretGraphic;
    }

    /// <summary>
    /// The rectangles of the shown characters from <paramref name="start"/> up to <paramref name="end"/>: one for each
    /// line, or more where the direction changes.
    /// </summary>
    private List<Rect> Marks(TextGraphic label, int start, int end)
    {
        List<Rect> marks = [];
        for (int line = 0; line < label.CachedTextGenerator.Lines.Length; line++)
        {
            (int first, int last) = PlacesOf(label.CachedTextGenerator, line);
            int from = Math.Max(first, start - firstShown);
            int to = Math.Min(last, end - firstShown);
            int before = marks.Count;
            for (int i = from; i < to; i++)
            {
                TextCharacter character = label.CachedTextGenerator.Characters[i];
                if (character.IsHidden)
                    continue;
                Rect mark = Between(label, line, character.Cursor.X, EndOf(character));
                // Numbers in a line from right to left can leave a gap.
                if (marks.Count > before && mark.XMin < marks[^1].XMax + 0.1f && mark.XMax > marks[^1].XMin - 0.1f)
                    marks[^1] = Rects.Union(marks[^1], mark);
                else
                    marks.Add(mark);
            }
        }
        return marks;
    }

    private static Rect Between(TextGraphic label, int line, float from, float to)
    {
        TextLine at = label.CachedTextGenerator.Lines[line];
        Vector2 min = new(from, at.Top - at.Height);
        Vector2 max = new(to, at.Top);
        return Rects.Between(
            min / label.PixelsPerUnit + label.LayoutOrigin,
            max / label.PixelsPerUnit + label.LayoutOrigin
        );
    }
}
