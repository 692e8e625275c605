/*
 * Checks how texts are measured and drawn, how glyphs share one texture, and how input fields are
 * edited by keys, pointer, wheel and clipboard. Label and MeshLabel make plain texts, Field and
 * MeshField make input fields with a label inside, and Type feeds text and keys and runs one
 * frame. A field passes its label only the part that fits, so tests read the label for what is
 * seen and the field for the whole text. Positions count UTF-16 chars of the whole text, tags
 * included.
 */
using Stage.Graphics;
using Stage.UI;

namespace Stage.Tests;

public sealed class UiTextTests : UiTest
{
    private Text Label(float width, float height, string text)
    {
        Text label = Box<Text>("label", null, 100, 100, width, height);
        label.Font = Font.Default;
        label.FontSize = 20;
        label.TextValue = text;
        return label;
    }

    [Fact]
    public void A_text_wants_the_room_it_needs_and_a_fitter_gives_it()
    {
        Text label = Label(100, 20, "several words that do not fit into one line");
        // The width on one line, which does not depend on the box of 100 that the text now wraps
        // in.
        float wide = label.PreferredWidth;
        Assert.InRange(wide, 200, 500);
        label.Owner.AddComponent<ContentFitter>().VerticalFit = ContentFitter.FitMode.PreferredSize;
        Frames(1);
        // The line is at least 200 wide and the box 100, so the text takes three lines or more of
        // at least 20 each.
        Assert.InRange(label.RectNode!.Rect.Height, 60, 200);
        // One unit to spare, so that rounding does not wrap the last word.
        label.RectNode.SetSizeWithCurrentAnchors(RectNode.Axis.Horizontal, wide + 1);
        Frames(1);
        Assert.InRange(label.RectNode.Rect.Height, 20, 35);
    }

    [Fact]
    public void Glyphs_lie_inside_the_rectangle_whatever_the_scale_of_the_canvas()
    {
        Text label = Label(200, 40, "Sharp");
        foreach (float scale in new[] { 1f, 2f })
        {
            Canvas.ScaleFactor = scale;
            Frames(2);
            Rect drawn = label.Renderer.Bounds;
            Rect own = label.RectNode!.Rect;
            // Bounds and Rect are both in units of the label, so the same ranges must hold at
            // either scale.
            Assert.InRange(drawn.X, own.X - 1, own.X + 4);
            Assert.InRange(drawn.Width, 40, 70);
            Assert.InRange(drawn.YMax, own.YMax - 12, own.YMax);
        }
    }

    [Fact]
    public void Texts_of_very_large_letters_share_the_glyph_texture()
    {
        const string letters = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz";
        // Letters of size 500 at four times the scale, in two styles, ask for far more room than
        // usual glyphs.
        Canvas.ScaleFactor = 4f;
        Text[] labels = [Label(100, 100, letters), Label(100, 100, $"<b>{letters}</b>")];
        foreach (Text label in labels)
            (label.FontSize, label.HorizontalOverflow, label.VerticalOverflow) = (
                500,
                HorizontalWrap.Overflow,
                VerticalWrap.Overflow
            );
        Frames(1);
        Texture2D first = Font.Texture;
        Frames(3);
        // The same texture after three more frames shows that the two labels do not push each
        // other's glyphs out and rebuild it again and again.
        Assert.Same(first, Font.Texture);
        foreach (Text label in labels)
        {
            UiVertex[] vertices = label.CachedTextGenerator.Vertices.ToArray();
            // Four vertices make one quad, with corner 0 at the top and corner 2 at the bottom.
            // Counting the tall quads shows that no letter was dropped or drawn tiny.
            Assert.Equal(
                letters.Length,
                vertices.Chunk(4).Count(quad => quad[0].Position.Y - quad[2].Position.Y > 700f)
            );
        }
    }

    [Fact]
    public void A_flood_of_very_large_letters_fills_the_glyph_texture_only_once()
    {
        // Runs on across all calls of Letters, so no ideograph comes twice and each needs a new
        // glyph.
        int next = '一';
        string Letters(int count) => string.Concat(Enumerable.Range(0, count).Select(_ => (char)next++));
        Text[] labels = [Label(1000, 100, Letters(200)), Label(1000, 100, Letters(200)), Label(1000, 100, "")];
        foreach (Text label in labels)
            (label.FontSize, label.VerticalOverflow) = (500, VerticalWrap.Overflow);
        Frames(2);
        Texture2D first = Font.Texture;
        for (int message = 0; message < 10; message++)
        {
            // Forty glyphs that were never drawn before, ten times over, on top of the 400 in the
            // other two labels. The texture must stay the same object throughout.
            labels[2].TextValue = Letters(40);
            Frames(5);
        }
        Assert.Same(first, Font.Texture);
    }

    private InputField Field(out Text label)
    {
        InputField field = Box<Image>("field", null, 0, 0, 200, 30).Owner.AddComponent<InputField>();
        label = Box<Text>("text", field.Owner, 0, 0, 200, 30);
        label.Font = Font.Default;
        label.FontSize = 20;
        // Leaves the pointer to the field's own image, so clicks are judged by the area of the
        // field.
        label.RaycastTarget = false;
        field.TextComponent = label;
        return field;
    }

    /// <summary>
    /// Text goes in before the keys, and all of it within one frame. Empty text is not fed, which
    /// leaves a call with keys only.
    /// </summary>
    private void Type(string text, params KeyCode[] keys)
    {
        if (text.Length > 0)
            Host.Input.FeedText(text);
        foreach (KeyCode key in keys)
        {
            Host.Input.FeedKey(key, true);
            Host.Input.FeedKey(key, false);
        }
        Frames(1);
    }

    [Fact]
    public void A_focused_field_takes_text_and_keys_until_it_is_submitted_or_given_up()
    {
        InputField field = Field(out _);
        List<string> ended = [];
        List<string> changed = [];
        field.OnEndEdit.AddListener(ended.Add);
        field.OnValueChanged.AddListener(changed.Add);
        // No field has the focus yet, so this must go nowhere; the first recorded change at the
        // end proves it.
        Type("lost");
        Tap(50, 10);
        Frames(1);
        Assert.True(field.IsFocused && Host.Input.WantsText);
        Type("héllo 中");
        // Two backspaces remove the ideograph and the space, then Home and Delete take the h.
        Type("", KeyCode.Backspace, KeyCode.Backspace, KeyCode.Home, KeyCode.Delete);
        Assert.Equal("éllo", field.TextValue);
        Type("", KeyCode.Return);
        Assert.Equal((false, false), (field.IsFocused, Host.Input.WantsText));
        field.ActivateInputField();
        Frames(1);
        Type("gone");
        // Escape brings back the text from before this edit. The edit still ends, so OnEndEdit
        // reports the same text a second time.
        Type("", KeyCode.Escape);
        Assert.Equal(("éllo", true), (field.TextValue, field.WasCanceled));
        Assert.Equal(["éllo", "éllo"], ended);
        Assert.Equal("héllo 中", changed[0]);
    }

    [Fact]
    public void What_is_typed_right_after_a_tap_goes_to_the_tapped_field()
    {
        InputField first = Field(out _);
        InputField second = Field(out _);
        // Raises the second field to 100 to 130, so the touch at 110 hits it and not the first.
        second.RectNode!.AnchoredPosition += new Vector2(0, 100);
        Tap(50, 10);
        Frames(2);
        Host.Input.FeedTouch(0, new(50, 110), TouchPhase.Began);
        // Touch, text and lift are all fed before a frame runs. The text must wait for the focus
        // to change and not go to the first field, which still has it.
        Host.Input.FeedText("here");
        Host.Input.FeedTouch(0, new(50, 110), TouchPhase.Ended);
        Frames(5);
        Assert.Equal(("", "here"), (first.TextValue, second.TextValue));
    }

    /// <summary>
    /// A minus counts only at the start and a point only once, and only for decimals. Alphanumeric
    /// drops the ideograph although .NET counts it as a letter. Name drops the second space and
    /// sets the case of each word; the address drops a repeated dot, a second @ and the space.
    /// </summary>
    [Theory]
    [InlineData(InputField.ContentKind.IntegerNumber, "-1a2.3-", "-123")]
    [InlineData(InputField.ContentKind.DecimalNumber, "1.2.3", "1.23")]
    [InlineData(InputField.ContentKind.Alphanumeric, "a b_9中", "ab9")]
    [InlineData(InputField.ContentKind.Name, "ada  LOVELACE", "Ada Lovelace")]
    [InlineData(InputField.ContentKind.EmailAddress, "a..b@c@d.e f", "a.b@cd.ef")]
    public void Typed_characters_are_checked_by_the_content_type(
        InputField.ContentKind kind,
        string typed,
        string taken
    )
    {
        InputField field = Field(out _);
        field.ContentType = kind;
        field.ActivateInputField();
        Frames(1);
        Type(typed);
        Assert.Equal(taken, field.TextValue);
    }

    [Fact]
    public void A_long_text_scrolls_with_the_caret_and_a_password_stays_hidden()
    {
        InputField field = Field(out Text label);
        field.TextValue = "the quick brown fox jumps over the lazy dog";
        field.ActivateInputField();
        Frames(1);
        // The caret is at the end of the text, so the label holds the last part of it, fewer than
        // 30 of the 43 characters.
        Assert.EndsWith("lazy dog", label.TextValue);
        Assert.True(label.TextValue.Length < 30);
        // No frame runs before the check, so the label must change together with the caret.
        field.MoveTextStart(false);
        Assert.StartsWith("the quick", label.TextValue);
        field.ContentType = InputField.ContentKind.Password;
        field.TextValue = "secret";
        Assert.Equal("******", label.TextValue);
    }

    /// <summary>
    /// The rare ideograph takes two chars. After "a" it ends exactly at the limit of 3; after "ab"
    /// only one half would fit, so all of it is left out.
    /// </summary>
    [Theory]
    [InlineData("a𠀀b", "a𠀀")]
    [InlineData("ab𠀀", "ab")]
    public void The_limit_never_leaves_half_a_character(string text, string kept)
    {
        InputField field = Field(out _);
        field.CharacterLimit = 3;
        field.ActivateInputField();
        Frames(1);
        Type(text);
        Assert.Equal(kept, field.TextValue);
        // A text set from code must be cut by the same rule as a typed one.
        field.TextValue = text;
        Assert.Equal(kept, field.TextValue);
    }

    /// <summary>
    /// At size 20 the height of 30 has room for one line, so the label shows a single line of a
    /// longer text.
    /// </summary>
    private TextMesh.TextMeshInput MeshField()
    {
        TextMesh.TextMeshInput field = Box<Image>("field", null, 0, 0, 200, 30)
            .Owner.AddComponent<TextMesh.TextMeshInput>();
        TextMesh.TextMeshLabel label = Box<TextMesh.TextMeshLabel>("text", field.Owner, 0, 0, 200, 30);
        (label.Font, label.FontSize, field.TextComponent) = (Font.Default, 20, label);
        return field;
    }

    [Fact]
    public void The_wheel_shows_other_lines_of_a_field_and_leaves_its_caret()
    {
        TextMesh.TextMeshInput field = MeshField();
        TextMesh.TextMeshBase label = field.TextComponent!;
        (field.LineType, field.TextValue) = (TextEntry.LineKind.MultiLineNewline, "one\ntwo\nthree");
        Assert.Equal("one", label.TextValue);
        Pointers.Scroll(new(50, 10), new(0, -1));
        // The caret stays at 13, the length of the whole text, although the wheel has moved the
        // view to the second line.
        Assert.Equal(("two", 13), (label.TextValue, field.CaretPosition));
    }

    [Fact]
    public void The_bar_of_a_field_scrolls_it_without_ending_the_edit()
    {
        TextMesh.TextMeshInput field = MeshField();
        Scrollbar bar = Box<Image>("bar", null, 200, 0, 10, 30).Owner.AddComponent<Scrollbar>();
        bar.HandleRect = (RectNode)Box<Image>("handle", bar.Owner, 0, 0, 10, 10).Node;
        (bar.Direction, field.VerticalScrollbar) = (Scrollbar.ScrollDirection.BottomToTop, bar);
        (field.LineType, field.TextValue) = (TextEntry.LineKind.MultiLineNewline, "one\ntwo\nthree");
        bool hasEnded = false;
        field.OnEndEdit.AddListener(_ => hasEnded = true);
        Tap(50, 10);
        Frames(1);
        // The tap near the top of the bar lands outside the field, which ends at 200. It must show
        // the first line and leave the field focused, unlike the tap at 600 below, which ends the
        // edit.
        Tap(205, 29);
        Frames(1);
        Assert.Equal(("one", true, false), (field.TextComponent!.TextValue, field.IsFocused, hasEnded));
        Type("!");
        Assert.Contains("!", field.TextValue);
        Tap(600, 600);
        Assert.True(hasEnded);
    }

    [Fact]
    public void A_field_that_becomes_one_of_a_single_line_joins_its_lines()
    {
        InputField field = Field(out _);
        // The line type can change directly or through a content type that allows one line only.
        // Each pass sets the broken text anew. The lines are joined without a space, and Name does
        // not capitalise text that is already there.
        foreach (
            Action change in (Action[])
                [
                    () => field.LineType = TextEntry.LineKind.SingleLine,
                    () => field.ContentType = TextEntry.ContentKind.Name,
                ]
        )
        {
            (field.LineType, field.TextValue) = (TextEntry.LineKind.MultiLineNewline, "one\ntwo");
            change();
            Assert.Equal("onetwo", field.TextValue);
        }
    }

    [Fact]
    public void The_wheel_moves_the_list_around_a_field_that_shows_all_its_lines()
    {
        ScrollView list = Box<Image>("list", null, 0, 0, 200, 200).Owner.AddComponent<ScrollView>();
        list.Content = (RectNode)Box("content", list.Owner, 0, -800, 200, 1000).Node;
        TextMesh.TextMeshInput field = MeshField();
        // Keeps the world position, so the field stays under the pointer at (50, 10) while it now
        // scrolls with the list.
        field.Node.SetParent(list.Content, true);
        (field.LineType, field.TextValue) = (TextEntry.LineKind.MultiLineNewline, "one");
        float start = list.Content.AnchoredPosition.Y;
        Pointers.Scroll(new(50, 10), new(0, -1));
        // With one line the field has nothing to scroll, so the wheel step passes to the list and
        // moves it by 40.
        Assert.Equal(start + 40, list.Content.AnchoredPosition.Y);
    }

    /// <summary>
    /// A limit of 0 means none. Two lines keep everything before the second break; five characters
    /// count the break as one and end after the t.
    /// </summary>
    [Theory]
    [InlineData(2, 0, "one\ntwo")]
    [InlineData(0, 5, "one\nt")]
    public void A_full_field_takes_only_the_beginning_of_a_pasted_text(int lines, int characters, string taken)
    {
        TextMesh.TextMeshInput field = MeshField();
        field.LineType = TextEntry.LineKind.MultiLineNewline;
        (field.LineLimit, field.CharacterLimit) = (lines, characters);
        field.ActivateInputField();
        Frames(1);
        Clipboard.Text = "one\ntwo\nthree";
        Host.Input.FeedKey(KeyCode.V, true, KeyModifiers.Control);
        Frames(1);
        Assert.Equal(taken, field.TextValue);
    }

    [Fact]
    public void A_double_click_selects_the_word_and_a_third_click_the_text()
    {
        TextMesh.TextMeshInput field = MeshField();
        field.TextValue = "gold and silver";
        // The range needs the anchor before the focus and throws otherwise, so it also checks the
        // direction of the selection.
        string Selected() => field.TextValue[field.SelectionAnchorPosition..field.SelectionFocusPosition];
        // The taps fall on "and" in quick succession: the first only sets the caret, the second
        // takes the word, the third the whole text.
        foreach (string selected in (string[])["", "and", "gold and silver"])
        {
            Tap(60, 10);
            Frames(1);
            Assert.Equal(selected, Selected());
        }
    }

    [Fact]
    public void A_drag_selects_from_where_it_began_in_a_field_that_selects_all()
    {
        TextMesh.TextMeshInput field = MeshField();
        (field.SelectAllOnFocus, field.TextValue) = (true, "several words");
        Pointers.Press(0, new(60, 10));
        Frames(1);
        // Getting the focus selects everything, so the anchor is at 0 before the drag begins.
        Assert.Equal(0, field.SelectionAnchorPosition);
        Pointers.Move(0, new(20, 10));
        Pointers.Move(0, new(0, 10));
        // The anchor belongs at the press at 60 and not at 20, where the movement was first seen.
        // The range allows for differing letter widths.
        Assert.InRange(field.SelectionAnchorPosition, 4, 9);
        Assert.Equal(0, field.SelectionFocusPosition);
    }

    /// <summary>
    /// The first row leaves the field on the right and scrolls sideways, the second leaves it below
    /// and scrolls by lines. Its x of 199 lies behind the last letter, so the end of the last line
    /// is reached.
    /// </summary>
    [Theory]
    [InlineData(TextEntry.LineKind.SingleLine, "a long text that does not fit into this field at all", 250, 10)]
    [InlineData(TextEntry.LineKind.MultiLineNewline, "one\ntwo\nthree\nfour", 199, -10)]
    public void A_drag_beyond_the_edge_of_a_field_selects_on(TextEntry.LineKind kind, string text, float x, float y)
    {
        TextMesh.TextMeshInput field = MeshField();
        (field.LineType, field.TextValue) = (kind, text);
        Pointers.Press(0, new(1, 10));
        Frames(1);
        Pointers.Move(0, new(50, 10));
        Pointers.Move(0, new(x, y));
        Assert.InRange(field.SelectionFocusPosition, 1, 35);
        // The pointer rests outside the field and sends nothing new; the selection must grow by
        // itself until it reaches the end of the text.
        Frames(150);
        Assert.Equal((0, text.Length), (field.SelectionAnchorPosition, field.SelectionFocusPosition));
    }

    [Fact]
    public void A_field_from_right_to_left_is_edited_where_the_player_clicks()
    {
        TextMesh.TextMeshInput field = MeshField();
        (field.TextComponent!.Alignment, field.TextComponent.IsRightToLeft) = (TextAnchor.UpperRight, true);
        field.TextValue = "שלום";
        // The text begins at the right edge, so a tap there is position 0. The left arrow then
        // goes forward, and a tap to the left of all four letters gives 4.
        Tap(199, 10);
        Frames(1);
        Assert.Equal(0, field.CaretPosition);
        Type("", KeyCode.LeftArrow);
        Assert.Equal(1, field.CaretPosition);
        Tap(100, 10);
        Assert.Equal(4, field.CaretPosition);

        // With the caret at 4 this selects the last letter, the leftmost on screen, so the
        // highlight must begin at the left edge of the text.
        field.SelectionAnchorPosition = 3;
        Frames(1);
        Graphic selection = SceneObject.Find("field Input Caret")!.GetComponent<Graphic>()!;
        Assert.Equal(field.TextComponent.Renderer.Bounds.X, selection.Renderer.Bounds.X, 2f);

        field.TextValue = string.Concat(Enumerable.Repeat("שלום ", 10));
        Assert.InRange(field.TextComponent.TextValue.Length, 10, 30);
    }

    [Fact]
    public void A_click_on_styled_lines_further_down_puts_the_caret_where_it_hit()
    {
        TextMesh.TextMeshInput field = MeshField();
        (field.LineType, field.RichText) = (TextEntry.LineKind.MultiLineNewline, true);
        // With the tags counted, a is at 3, the break at 4 and b at 5.
        field.TextValue = "<b>a\nb</b>";
        Pointers.Scroll(new(50, 10), new(0, -1));
        // The bold began on the line that scrolled away, so the visible part gets an opening tag
        // of its own. That tag is not in the field's text, and the tap before b must still give 5.
        Assert.Equal("<b>b</b>", field.TextComponent!.TextValue);
        Tap(1, 10);
        Assert.Equal(5, field.CaretPosition);
    }

    [Fact]
    public void A_canvas_in_the_world_gives_its_texts_finer_glyphs_of_the_same_size()
    {
        (Canvas.RenderMode, Canvas.Node.LocalScale) = (CanvasRenderMode.World, Vector3.One * 0.01f);
        CanvasScaler scaler = Canvas.Owner.AddComponent<CanvasScaler>();
        Text text = Box<Text>("text", null, 0, 0, 200, 40);
        text.Font = Font.Default;
        text.FontSize = 20;
        text.TextValue = "H";
        (float Units, float Texels) Height(float density)
        {
            scaler.DynamicPixelsPerUnit = density;
            Frames(3);
            UiDrawing drawing = Assert.Single(Host.Graphics.Canvases);
            UiVertex top = drawing.Vertices[0];
            UiVertex bottom = drawing.Vertices[2];
            return (top.Position.Y - bottom.Position.Y, (top.Uv0.Y - bottom.Uv0.Y) * Font.Texture.Height);
        }

        var (coarse, fine) = (Height(1), Height(4));

        Assert.Equal(coarse.Units, fine.Units, 3f);
        // Four pixels per unit must give four texels per unit, while the size in units stays the
        // same but for rounding.
        Assert.Equal(4, fine.Texels / fine.Units, 0.01f);
    }

    /// <summary>
    /// The caret starts at 5, inside "two", which runs from 4 to 7. With control the keys go to 0
    /// and 13, the ends of the whole text.
    /// </summary>
    [Theory]
    [InlineData(KeyModifiers.None, 4, 7)]
    [InlineData(KeyModifiers.Control, 0, 13)]
    public void Home_and_end_go_to_the_ends_of_the_line_or_with_control_of_the_text(
        KeyModifiers modifiers,
        int home,
        int end
    )
    {
        InputField field = Field(out Text label);
        // High enough for all three lines, so the field does not scroll.
        label.RectNode!.SetSizeWithCurrentAnchors(RectNode.Axis.Vertical, 100);
        (field.LineType, field.TextValue) = (TextEntry.LineKind.MultiLineNewline, "one\ntwo\nthree");
        field.ActivateInputField();
        Frames(1);
        foreach ((KeyCode key, int place) in ((KeyCode, int)[])[(KeyCode.Home, home), (KeyCode.End, end)])
        {
            field.CaretPosition = 5;
            Host.Input.FeedKey(key, true, modifiers);
            Host.Input.FeedKey(key, false);
            Frames(1);
            Assert.Equal(place, field.CaretPosition);
        }
    }

    /// <summary>
    /// Places are counted in chars: a Thai letter with two marks takes 3, the family emoji 8, and e
    /// with its accent 2. Backspace is finer than the arrows: it removes only the last mark of a
    /// letter, but the emoji as a whole.
    /// </summary>
    [Theory]
    [InlineData("ที่นี้น้ำ", new[] { 3, 6, 9 }, "ที่นี้น้")]
    [InlineData("a👨‍👩‍👧e\u0301", new[] { 1, 9, 11 }, "a👨‍👩‍👧e")]
    [InlineData("中👨‍👩‍👧", new[] { 1, 9 }, "中")]
    public void Arrow_keys_pass_a_letter_with_its_marks_or_an_emoji_at_once(string text, int[] places, string taken)
    {
        InputField field = Field(out Text label);
        field.TextValue = text;
        field.ActivateInputField();
        Frames(1);
        field.CaretPosition = 0;
        foreach (int place in places)
        {
            Type("", KeyCode.RightArrow);
            Assert.Equal(place, field.CaretPosition);
        }
        // The right half of the last character belongs to the place behind it.
        TextCharacter last = label.CachedTextGenerator.Characters[places[^2]];
        // Cursor.X counts from the middle of the label, which is 200 wide, so 100 turns it into a
        // screen position. A fifth of the width back from the end lies in the right half of the
        // last character.
        Tap(label.CachedTextGenerator.Characters[^1].Cursor.X + 100f - last.Width * 0.2f, 10);
        Assert.Equal(places[^1], field.CaretPosition);
        Type("", KeyCode.LeftArrow);
        Assert.Equal(places[^2], field.CaretPosition);
        Type("", KeyCode.RightArrow, KeyCode.Backspace);
        Assert.Equal(taken, field.TextValue);
    }

    [Fact]
    public void The_end_of_a_wrapped_line_is_not_between_a_letter_and_its_marks()
    {
        InputField field = Field(out Text label);
        label.RectNode!.SetSizeWithCurrentAnchors(RectNode.Axis.Horizontal, 60);
        label.RectNode.SetSizeWithCurrentAnchors(RectNode.Axis.Vertical, 100);
        (field.LineType, field.TextValue) = (TextEntry.LineKind.MultiLineNewline, "ที่ที่ที่ที่ที่ที่ที่ที่");
        field.ActivateInputField();
        Frames(1);
        field.CaretPosition = 0;
        Type("", KeyCode.End);
        Assert.InRange(field.CaretPosition, 3, 18);
        // Each letter with its marks takes three chars, so a line may only end at a multiple of
        // three.
        Assert.Equal(0, field.CaretPosition % 3);
    }

    [Fact]
    public void A_line_that_wraps_without_a_space_can_be_edited_at_its_end()
    {
        InputField field = Field(out Text label);
        // Each ideograph is 20 wide, so three fit into 70 and the eight break into lines of 3, 3
        // and 2.
        label.RectNode!.SetSizeWithCurrentAnchors(RectNode.Axis.Horizontal, 70);
        label.RectNode.SetSizeWithCurrentAnchors(RectNode.Axis.Vertical, 100);
        label.RaycastTarget = true; // it is higher than the field
        (field.LineType, field.TextValue) = (TextEntry.LineKind.MultiLineNewline, "一二三四五六七八");
        field.ActivateInputField();
        Frames(1);
        field.CaretPosition = 0;
        Type("", KeyCode.End);
        // Position 3 is both the end of the first line and the start of the second. After End the
        // caret must be drawn at 60 on the first line; Home on the second line gives the same 3 at
        // 0.
        Assert.Equal((3, 60f), (field.CaretPosition, CaretAt().X));
        float top = CaretAt().Y;
        Type("", KeyCode.DownArrow);
        Assert.Equal((6, 60f), (field.CaretPosition, CaretAt().X));
        Assert.True(CaretAt().Y < top);
        Type("", KeyCode.Home);
        Assert.Equal((3, 0f), (field.CaretPosition, CaretAt().X));
        // Up goes to position 0, End to 3 at the end of the line, and the second End must not go
        // further. Right then Left comes back to 3 from the second line, so the caret is drawn at
        // its start.
        Type("", KeyCode.UpArrow, KeyCode.End, KeyCode.End, KeyCode.RightArrow, KeyCode.LeftArrow);
        Assert.Equal((3, 0f), (field.CaretPosition, CaretAt().X));
        field.SelectionAnchorPosition = 0;
        // The selection from 0 to 3 covers the first line only, three letters of 20.
        Assert.Equal(60f, CaretAt().Width);

        // Just inside the end of the first line and 10 below its top, so the tap must give the end
        // of this line and not the start of the next.
        Vector2 lineEnd = new(WorldRect(label.Owner).X + 59f, WorldRect(label.Owner).YMax - 10f);
        Tap(lineEnd.X, lineEnd.Y);
        Assert.Equal((3, 60f), (field.CaretPosition, CaretAt().X));

        // Runs a frame so that the caret is drawn anew, then measures it from the left edge of the
        // label. Rounding lets the tests compare whole units.
        Rect CaretAt()
        {
            Frames(1);
            Rect drawn = SceneObject.Find("field Input Caret")!.GetComponent<Graphic>()!.Renderer.Bounds;
            return drawn with { X = MathF.Round(drawn.X - label.RectNode!.Rect.X), Width = MathF.Round(drawn.Width) };
        }
    }

    private TextMesh.TextMeshLabel MeshLabel(float width, float height, string text)
    {
        TextMesh.TextMeshLabel label = Box<TextMesh.TextMeshLabel>("label", null, 0, 0, width, height);
        (label.Font, label.FontSize, label.TextValue) = (Font.Default, 20, text);
        return label;
    }

    [Theory]
    [InlineData("MaxVisibleWords", "ab")]
    [InlineData("MaxVisibleLines", "ab <b>cd</b> ef")]
    public void A_label_shows_the_part_that_its_limits_leave(string limit, string left)
    {
        TextMesh.TextMeshLabel label = MeshLabel(200, 60, "ab <b>cd</b> ef\ngh");
        TextMesh.TextMeshLabel expected = MeshLabel(200, 60, left);
        // Set by name, so that one test serves both properties.
        typeof(TextMesh.TextMeshBase).GetProperty(limit)!.SetValue(label, 1);
        Frames(1);
        Assert.Equal(expected.Renderer.Bounds, label.Renderer.Bounds);
        label.FirstVisibleCharacter = 1;
        Frames(1);
        // Hiding the first character must not move the others: the right edge stays and only the
        // left edge comes in.
        Assert.Equal(expected.Renderer.Bounds.XMax, label.Renderer.Bounds.XMax);
        Assert.True(label.Renderer.Bounds.X > expected.Renderer.Bounds.X + 5f);
    }

    /// <summary>
    /// Each second text is the first as it looks on screen, written from left to right. Numbers and
    /// Latin words keep their inner order while the pieces around them change sides, and brackets
    /// are mirrored.
    /// </summary>
    [Theory]
    [InlineData("א 12 ב", "ב 12 א")]
    [InlineData("א OK 12, ב", "ב ,OK 12 א")]
    [InlineData("א 1 2", "2 1 א")]
    [InlineData("-7% (א-5)", "(5-א) -7%")]
    [InlineData("א <b>(12)</b>", "<b>(12)</b> א")]
    public void Numbers_and_Latin_words_run_forward_in_a_line_from_right_to_left(string text, string seen)
    {
        TextMesh.TextMeshLabel label = MeshLabel(600, 60, text);
        TextMesh.TextMeshLabel expected = MeshLabel(600, 60, seen);
        (label.FontSize, expected.FontSize, label.IsRightToLeft) = (40, 40, true);
        Frames(1);
        Assert.Equal(Glyphs(expected), Glyphs(label));

        // Lists the glyphs from left to right by their place in the texture, which is the same for
        // the same glyph. One corner of each quad is enough, and quads without a texture place are
        // left out.
        static IEnumerable<Vector4> Glyphs(TextMesh.TextMeshLabel label) =>
            label
                .CachedTextGenerator.Vertices.ToArray()
                .Where((corner, i) => i % 4 == 0 && corner.Uv0 != default)
                .OrderBy(corner => corner.Position.X)
                .Select(corner => corner.Uv0);
    }

    [Fact]
    public void The_pictures_of_a_text_fade_with_it()
    {
        TextMesh.TextMeshLabel label = MeshLabel(200, 60, "<picture=coin>");
        label.StyleSheet = new() { Pictures = [new() { Name = "coin" }] };
        Frames(1);
        label.CrossFadeAlpha(0.5f, 0f, true);
        // The picture is an image on a child object of its own, so the fade of the label has to be
        // passed on to it. A duration of 0 applies it at once.
        Assert.Equal(0.5f, label.Node.GetChild(0).GetComponent<Image>()!.Renderer.Tint.A);
    }

    [Fact]
    public void The_colour_of_the_face_leaves_the_outline_alone()
    {
        TextMesh.TextMeshLabel label = MeshLabel(200, 60, "a");
        label.Owner.AddComponent<Outline>().EffectColor = Color.Black;
        label.FaceColor = Color.Red;
        Frames(1);
        UiDrawing drawing = Assert.Single(Host.Graphics.Canvases);
        // The outline draws four copies of the letter first, 4 * 4 = 16 vertices, so the face
        // begins at vertex 16.
        Assert.Equal((Color.Black, Color.Red), ((Color)drawing.Vertices[0].Color, (Color)drawing.Vertices[16].Color));
    }

    [Fact]
    public void A_container_of_automatic_size_follows_every_change_of_its_text()
    {
        TextMesh.TextMeshLabel label = MeshLabel(10, 10, "gold");
        label.AutoSizeTextContainer = true;
        Vector2 small = label.RectNode!.Rect.Size;
        label.FontSize = 40;
        // No frame runs between change and check, so the size must follow at once. Twice the font
        // size gives twice the width, but for rounding.
        Assert.Equal(2f * small.X, label.RectNode.Rect.Width, 2f);
        label.Margin = new(5, 0, 5, 0);
        // Left and right margins of 5 each add 10 to the width.
        Assert.Equal(2f * small.X + 10f, label.RectNode.Rect.Width, 2f);
    }

    [Fact]
    public void Best_fit_shrinks_a_text_before_an_ellipsis_cuts_it()
    {
        TextMesh.TextMeshLabel label = MeshLabel(120, 26, "several words in a line");
        (label.OverflowMode, label.ResizeTextForBestFit) = (TextMesh.TextOverflow.Ellipsis, true);
        Frames(1);
        Assert.False(label.IsTextTruncated);
        // At size 20 the words do not fit into 120; they must shrink to fit before anything is
        // cut. The longer text below fails even at the smallest size and is then cut.
        Assert.InRange(label.CachedTextGenerator.UsedFontSize, 10, 15);
        label.TextValue += " that is far too long even for the smallest size";
        Frames(1);
        Assert.True(label.IsTextTruncated);
    }

    /// <summary>
    /// Tags count for nothing, so 3 ends inside the coloured part and 4 exactly at its end. In the
    /// last row the Thai letter with its two marks counts as one character, and so does the emoji.
    /// </summary>
    [Theory]
    [InlineData("ab<color=red>cd</color>ef", 0, "")]
    [InlineData("ab<color=red>cd</color>ef", 3, "abc")]
    [InlineData("ab<color=red>cd</color>ef", 4, "abcd")]
    [InlineData("ที่<b>😀</b>กข中d", 1, "ที่")]
    public void A_typewriter_shows_characters_and_counts_no_tags(string text, int count, string shown)
    {
        TextMesh.TextMeshLabel label = MeshLabel(200, 40, text);
        TextMesh.TextMeshLabel expected = MeshLabel(200, 40, shown);
        label.MaxVisibleCharacters = count;
        Frames(1);
        // The count of 6 is that of the whole text in all rows and does not depend on how many
        // characters are shown.
        Assert.Equal((expected.Renderer.Bounds, 6), (label.Renderer.Bounds, label.TextInfo.CharacterCount));
    }
}
