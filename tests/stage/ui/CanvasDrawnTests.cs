/*
 * Builds user interfaces in code, draws them and checks the pixels. The first test fills three
 * columns with controls, texts and pictures and compares the shot with a named picture for each
 * screen size; the other two read single pixels to check tiled images and masks. Add puts a
 * component on a new object inside a parent, Box and Write use it for round panels and texts, and
 * Stretch places a part by its margins. These helpers return what they made, so callers go on from
 * its Owner or Node. Frames run between building and the shot, so that the layout is done by then.
 */
using Stage;
using Stage.UI;
using TextMesh;
using Touching;

namespace Stage.Tests;

/// <summary>One canvas with every control and text style, as a player would see it.</summary>
public sealed class CanvasDrawnTests() : DrawnTest(960, 540, Content)
{
    /// <summary>
    /// Static because it is handed to the base constructor, where instance members cannot be used
    /// yet.
    /// </summary>
    private static readonly string Content = PackedContent.Of("content/boot/fonts");
    private static readonly Color Paper = new(0.95f, 0.92f, 0.85f);
    private static readonly Color Ink = new(0.22f, 0.24f, 0.30f);
    private static readonly Color Accent = new(0.29f, 0.55f, 0.66f);
    private static readonly Color Warm = new(0.85f, 0.47f, 0.30f);
    /// <summary>
    /// Field initialisers run before the base constructor, so Round and Stripes must do without
    /// anything that the base classes set up, such as Host.
    /// </summary>
    private readonly Sprite round = Round();
    private readonly Sprite stripes = Stripes();

    /// <summary>A white rectangle with round corners, to be tinted.</summary>
    private static Sprite Round()
    {
        const int side = 24;
        const int radius = 10;
        Texture2D texture = new(side, side, mipmaps: false);
        for (int y = 0; y < side; y++)
        for (int x = 0; x < side; x++)
        {
            // The nearest point of the inner square from 10 to 14; its distance to the middle of
            // the pixel gives the alpha. Along a straight side the outermost pixel is 9.5 away and
            // opaque, as 10.5 - 9.5 = 1. The corner pixel is 13.4 away and clear. Distances from
            // 9.5 to 10.5 give the smooth edge.
            Vector2 inner = new(
                Maths.Clamp(x + 0.5f, radius, side - radius),
                Maths.Clamp(y + 0.5f, radius, side - radius)
            );
            texture.SetPixel(
                x,
                y,
                Color.White.WithAlpha(Maths.Clamp01(radius + 0.5f - Vector2.Distance(inner, new(x + 0.5f, y + 0.5f))))
            );
        }
        texture.Apply();
        // Borders of 11 hold the whole corner of radius 10 and leave 2 pixels in the middle to
        // stretch, so a sliced box keeps its round corners at other sizes.
        return Sprite.Create(texture, new(0, 0, side, side), new(0.5f, 0.5f), 100, new(11, 11, 11, 11));
    }

    private static Sprite Stripes()
    {
        Texture2D texture = new(16, 16, mipmaps: false);
        // The shade depends on x + y modulo 16. That gives diagonal stripes, 8 pixels wide along a
        // row, which go on without a break when the picture is tiled.
        for (int i = 0; i < 256; i++)
            texture.SetPixel(i % 16, i / 16, (i % 16 + i / 16) % 16 < 8 ? Color.White : new(0.8f, 0.8f, 0.8f));
        texture.Apply();
        return Sprite.Create(texture, new(0, 0, 16, 16), new(0.5f, 0.5f));
    }

    /// <summary>
    /// The layout element asks for the given height and for no share of the space left over, so
    /// rows in a column keep their size. Parts outside a layout get their size from Stretch or from
    /// their own anchors.
    /// </summary>
    private static T Add<T>(SceneObject parent, float height = 34f)
        where T : Component
    {
        SceneObject o = new(typeof(T).Name, typeof(RectNode));
        o.Node.SetParent(parent.Node, false);
        LayoutElement element = o.AddComponent<LayoutElement>();
        (element.PreferredHeight, element.FlexibleHeight) = (height, 0f);
        return o.AddComponent<T>();
    }

    /// <summary>
    /// Takes margins from the sides of the parent; a negative one lets the part stick out. The part
    /// must sit on a RectNode, as Add makes it, or the cast throws.
    /// </summary>
    private static RectNode Stretch(Component part, float left = 0, float bottom = 0, float right = 0, float top = 0)
    {
        var rect = (RectNode)part.Node;
        rect.AnchorMin = Vector2.Zero;
        rect.AnchorMax = Vector2.One;
        rect.OffsetMin = new(left, bottom);
        // OffsetMax is counted from the upper right corner, where inwards is negative, hence the
        // changed signs.
        rect.OffsetMax = new(-right, -top);
        return rect;
    }

    private Image Box(SceneObject parent, Color color, float height = 34f)
    {
        Image image = Add<Image>(parent, height);
        image.Sprite = round;
        image.Type = Image.ImageType.Sliced;
        image.Color = color;
        return image;
    }

    private static Text Write(
        SceneObject parent,
        string words,
        Color color,
        int size = 18,
        TextAnchor anchor = TextAnchor.MiddleLeft,
        float height = 26f
    )
    {
        Text text = Add<Text>(parent, height);
        text.Font = Font.Default;
        text.TextValue = words;
        text.Color = color;
        text.FontSize = size;
        text.Alignment = anchor;
        return text;
    }

    /// <summary>
    /// Returns the panel's object, so rows that are added to it follow the title.
    /// </summary>
    private SceneObject Column(SceneObject parent, string title)
    {
        Image panel = Box(parent, Paper);
        panel.GetComponent<LayoutElement>()!.PreferredWidth = 300f;
        VerticalLayout column = panel.Owner.AddComponent<VerticalLayout>();
        column.Spacing = 10;
        column.Padding = new(18, 18, 14, 16);
        column.ChildControlWidth = true;
        column.ChildControlHeight = true;
        // Keeps the rows at the heights given in Add instead of spreading them over the whole
        // panel.
        column.ChildForceExpandHeight = false;
        Write(panel.Owner, title, Ink, 24, height: 34).FontStyle = FontStyle.Bold;
        return panel.Owner;
    }

    private void Controls(SceneObject column)
    {
        // Both states, so that the picture also covers a button that cannot be used.
        foreach (var (name, usable) in ((string, bool)[])[("Play", true), ("Sold out", false)])
        {
            Button button = Box(column, Accent, 40).Owner.AddComponent<Button>();
            button.Interactable = usable;
            Stretch(Write(button.Owner, name, Color.White, 20, TextAnchor.MiddleCenter));
        }
        foreach (bool on in (bool[])[true, false])
        {
            Toggle toggle = Add<Toggle>(column, 26);
            // A square of 26 at the left edge. The label starts at 36, which leaves a gap of 10.
            RectNode box = (RectNode)Box(toggle.Owner, Ink).Node;
            box.SetInsetAndSizeFromParentEdge(RectNode.Edge.Left, 0, 26);
            box.SetInsetAndSizeFromParentEdge(RectNode.Edge.Top, 0, 26);
            Image mark = Box(box.Owner, Warm);
            // The mark lies 5 inside the box. As the toggle's Graphic it follows IsOn, so the two
            // toggles show both looks.
            Stretch(mark, 5, 5, 5, 5);
            (toggle.Graphic, toggle.IsOn) = (mark, on);
            Stretch(Write(toggle.Owner, on ? "Music" : "Vibration", Ink), 36);
        }
        Slider slider = Add<Slider>(column, 18);
        Stretch(Box(slider.Owner, new(0.8f, 0.77f, 0.7f)), 0, 5, 0, 5);
        Image fill = Box(slider.Owner, Accent);
        Image handle = Box(slider.Owner, Warm);
        Stretch(fill, 0, 5, 0, 5);
        slider.FillRect = (RectNode)fill.Node;
        // The handle goes 9 beyond its anchors on either side, which leaves it 18 wide even where
        // both anchors meet.
        slider.HandleRect = Stretch(handle, -9, 0, -9, 0);
        slider.Value = 0.65f;

        // The first field shows its text, the empty one its hint.
        foreach (string words in (string[])["Wanderer", ""])
        {
            InputField field = Box(column, Color.White).Owner.AddComponent<InputField>();
            Text text = Write(field.Owner, "", Ink);
            Text hint = Write(field.Owner, "Your message", new(0.6f, 0.6f, 0.62f));
            Stretch(text, 12, 2, 12, 2);
            Stretch(hint, 12, 2, 12, 2);
            field.TextComponent = text;
            field.Placeholder = hint;
            field.TextValue = words;
            // A blinking caret would make the picture depend on the moment of the shot.
            field.CaretBlinkRate = 0f;
        }
        Choice(column);
    }

    private void Choice(SceneObject column)
    {
        Dropdown choice = Box(column, Color.White).Owner.AddComponent<Dropdown>();
        Stretch(choice.CaptionText = Write(choice.Owner, "", Ink), 12);
        RectNode list = choice.Template = (RectNode)Box(choice.Owner, Ink).Node;
        // Both anchors lie on the lower edge of the box and the pivot on the upper edge of the
        // list. So the list hangs below the box with a gap of 4, equally wide and 200 high.
        list.AnchorMin = Vector2.Zero;
        list.AnchorMax = Vector2.Right;
        list.Pivot = new(0.5f, 1f);
        (list.SizeDelta, list.AnchoredPosition) = (new(0, 200), new(0, -4));
        RectNode content = Stretch(Add<CanvasGroup>(list.Owner));
        // Replaces the stretching from top to bottom by a strip 40 high at the top, the room for
        // one entry; the sides stay stretched.
        content.SetInsetAndSizeFromParentEdge(RectNode.Edge.Top, 0, 40);
        Toggle entry = Add<Toggle>(content.Owner);
        Stretch(entry, 4, 4, 4, 4);
        Stretch(entry.Graphic = Box(entry.Owner, Accent));
        Stretch(choice.ItemText = Write(entry.Owner, "", Color.White), 8);
        // Switched off so that the closed dropdown shows no list; the test opens it later with
        // Show.
        list.Owner.SetActive(false);
        choice.AddOptions(["Low", "Middle", "High"]);
        // Counts from 0, so this chooses "Middle", which the line before has to add first.
        choice.Value = 1;
    }

    private static void Texts(SceneObject column)
    {
        Write(column, "Plain, <b>bold</b>, <i>slanted</i>, <color=#d97848>coloured</color>", Ink);
        Write(column, "<size=14>small</size> and <size=28>large</size>", Ink, height: 34);
        Shadow shadow = Write(column, "With a shadow", Warm, 24, TextAnchor.MiddleCenter, 34)
            .Owner.AddComponent<Shadow>();
        (shadow.EffectColor, shadow.EffectDistance) = (new(0, 0, 0, 0.45f), new(2, -2));
        Outline outline = Write(column, "With an outline", Color.White, 24, TextAnchor.MiddleCenter, 34)
            .Owner.AddComponent<Outline>();
        (outline.EffectColor, outline.EffectDistance) = (Ink, new(1.5f, -1.5f));
        TextMeshLabel gold = Add<TextMeshLabel>(column, 34);
        gold.Font = Font.Default;
        gold.TextValue = "Spaced gold";
        gold.FontSize = 24;
        gold.Alignment = TextAnchor.MiddleCenter;
        gold.CharacterSpacing = 12;
        (gold.EnableVertexGradient, gold.ColorGradient) = (
            true,
            new(new(0.95f, 0.75f, 0.3f), new(0.95f, 0.75f, 0.3f), new(0.7f, 0.35f, 0.1f), new(0.7f, 0.35f, 0.1f))
        );
        // At size 17 the text needs more lines than a height of 50 can hold, so it has to be cut
        // and end in dots.
        TextMeshLabel cut = Add<TextMeshLabel>(column, 50);
        cut.Font = Font.Default;
        cut.Color = Ink;
        cut.FontSize = 17;
        cut.OverflowMode = TextOverflow.Ellipsis;
        cut.TextValue =
            "This long story wraps at its border, and where the room ends three dots tell that there would have been more of it to read.";
        Write(column, "right", Ink, anchor: TextAnchor.MiddleRight);
        // Chinese puts no spaces between words, so this line must wrap between characters. Its 28
        // or so signs at size 18 need about 500 units, too many for one line of a column that asks
        // for 300, hence the height of 56.
        Write(
            column,
            "正在下载更新，请稍候。第 3 个文件已经完成，马上开始游戏！",
            Ink,
            anchor: TextAnchor.UpperLeft,
            height: 56
        );
        // Size 9 enlarged 2.7 times looks like 24.3. Letters drawn at 9 and then stretched would
        // be blurred, and the picture would differ.
        Write(column, "Enlarged, and sharp", Accent, 9, TextAnchor.MiddleCenter, 34).Node.LocalScale =
            Vector3.One * 2.7f;
    }

    private void Pictures(SceneObject column)
    {
        SceneObject row = Add<HorizontalLayout>(column, 64).Owner;
        HorizontalLayout layout = row.GetComponent<HorizontalLayout>()!;
        layout.Spacing = 10;
        layout.ChildControlWidth = true;
        layout.ChildControlHeight = true;
        Image tiled = Add<Image>(row);
        tiled.Sprite = stripes;
        tiled.Type = Image.ImageType.Tiled;
        tiled.Color = Warm;
        Image filled = Box(row, Accent);
        filled.Type = Image.ImageType.Filled;
        filled.Fill = Image.FillMethod.Radial360;
        // This part of a full turn is a sector of 252 degrees.
        filled.FillAmount = 0.7f;
        Add<RawImage>(row).Texture = stripes.Texture;

        // A round mask, and a list that is cut by its view.
        Image shape = Box(column, Color.White, 50);
        shape.Owner.AddComponent<Mask>();
        Image inside = Add<Image>(shape.Owner);
        inside.Sprite = stripes;
        inside.Type = Image.ImageType.Tiled;
        inside.Color = Accent;
        Stretch(inside);

        ScrollView view = Box(column, Color.White, 130).Owner.AddComponent<ScrollView>();
        view.Owner.AddComponent<RectMask>();
        VerticalLayout list = Add<VerticalLayout>(view.Owner, -1f);
        list.Padding = new(12, 12, 4, 4);
        list.ChildControlWidth = true;
        list.ChildControlHeight = true;
        // Lets the list grow to the height of its entries. Nine of 26 make at least 234, more than
        // the 130 of the view, so there is something to scroll.
        list.Owner.AddComponent<ContentFitter>().VerticalFit = ContentFitter.FitMode.PreferredSize;
        RectNode content = (RectNode)list.Node;
        // Anchors and pivot on the upper edge make the list grow downwards, and the SizeDelta of
        // zero keeps it as wide as the view.
        content.AnchorMin = new(0, 1);
        content.AnchorMax = new(1, 1);
        content.Pivot = new(0.5f, 1);
        content.SizeDelta = Vector2.Zero;
        for (int i = 1; i <= 9; i++)
            Write(list.Owner, $"Entry {i}", Ink);
        view.Content = content;
        // One step lays out the list. Before that it lacks its full height, and the scroll
        // position set next is a share of what sticks out of the view.
        Host.Step();
        view.VerticalNormalizedPosition = 0.6f;
        Scrollbar bar = Box(view.Owner, Paper).Owner.AddComponent<Scrollbar>();
        // First stretched with 6 free above and below, then narrowed to a strip 8 wide, 6 away
        // from the right edge.
        Stretch(bar, 0, 6, 0, 6).SetInsetAndSizeFromParentEdge(RectNode.Edge.Right, 6, 8);
        bar.HandleRect = Stretch(Box(bar.Owner, Accent));
        bar.Direction = Scrollbar.ScrollDirection.BottomToTop;
        // Joined last, when the bar already has its handle and its direction.
        view.VerticalScrollbar = bar;

        TouchStick stick = Box(column, new(0.8f, 0.77f, 0.7f), 120).Owner.AddComponent<TouchStick>();
        stick.Thumb = (RectNode)Box(stick.Owner, Warm).Node;
        stick.Thumb.SizeDelta = new(48, 48);
        // Fades the column as a whole, so the mask, the scroll view and the stick are also drawn
        // under the alpha of a group.
        column.AddComponent<CanvasGroup>().Alpha = 0.9f;
    }

    /// <summary>
    /// Three columns of 300, two gaps of 18 and margins of 24 need 984 units, which fits into the
    /// reference width of 1066. The sizes have the ratios that the picture names tell.
    /// </summary>
    [Theory]
    [InlineData("canvas-16-9", 960, 540)]
    [InlineData("canvas-4-3", 720, 540)]
    [InlineData("canvas-20-9", 1200, 540)]
    public void Controls_and_texts_fit_every_screen(string picture, int width, int height)
    {
        // Comes before the canvas is built, so the first layout already uses this size.
        Host.Graphics.Resize(width, height);
        Camera camera = new SceneObject("Camera").AddComponent<Camera>();
        (camera.ClearFlags, camera.BackgroundColor) = (CameraClear.SolidColor, new(0.36f, 0.45f, 0.42f));
        Canvas canvas = new SceneObject("Canvas", typeof(RectNode)).AddComponent<Canvas>();
        CanvasScaler scaler = canvas.Owner.AddComponent<CanvasScaler>();
        (scaler.UiScaleMode, scaler.ScreenMatchMode) = (
            CanvasScaler.ScaleMode.ScaleWithScreenSize,
            CanvasScaler.MatchMode.Expand
        );
        scaler.ReferenceResolution = new(1066, 600);
        HorizontalLayout columns = Add<HorizontalLayout>(canvas.Owner);
        columns.Spacing = 18;
        columns.ChildControlWidth = true;
        columns.ChildControlHeight = true;
        Stretch(columns, 24, 24, 24, 24);
        Controls(Column(columns.Owner, "Controls"));
        Texts(Column(columns.Owner, "Texts"));
        Pictures(Column(columns.Owner, "Pictures"));
        // Gives the parts their places before the list opens and the field gets the focus.
        Frames(1);
        StageObject.FindOne<Dropdown>()!.Show();
        InputField field = StageObject.FindOne<InputField>()!;
        (field.SelectionAnchorPosition, field.SelectionFocusPosition) = (0, 6);
        field.ActivateInputField();
        Frames(12); // fades end

        AssertLooksLike(picture, Shot());
        // A control may log an error and still leave a matching picture, so the log is checked as
        // well.
        Assert.DoesNotContain(Log, line => line.Kind is LogKind.Error or LogKind.Exception);
    }

    /// <summary>
    /// The sprite is the inner 32 by 32 pixels of the sheet, Accent with Warm all round. The scales
    /// give tiles of broken sizes, such as 32 * 2/3 = 21.3 pixels. Sampling past the edge, or from
    /// a small mipmap, would mix in Warm and show as lines.
    /// </summary>
    [Theory]
    [InlineData(2 / 3f, 1f, true)]
    [InlineData(4 / 3f, 1f, false)]
    [InlineData(1f, 0.8f, true)]
    [InlineData(1f, 1.3f, false)]
    public void Tiles_from_a_larger_picture_have_no_lines_between_them(float scale, float own, bool mipmaps)
    {
        Texture2D sheet = new(64, 64, mipmaps: mipmaps);
        for (int i = 0; i < 64 * 64; i++)
            sheet.SetPixel(i % 64, i / 64, i % 64 is >= 16 and < 48 && i / 64 is >= 16 and < 48 ? Accent : Warm);
        sheet.Apply();
        new SceneObject("Camera").AddComponent<Camera>();
        Canvas canvas = new SceneObject("Canvas", typeof(RectNode)).AddComponent<Canvas>();
        canvas.ScaleFactor = scale;
        Image tiled = Add<Image>(canvas.Owner);
        (tiled.Type, tiled.Sprite) = (
            Image.ImageType.Tiled,
            Sprite.Create(sheet, new(16, 16, 32, 32), new(0.5f, 0.5f))
        );
        Stretch(tiled).LocalScale = Vector3.One * own;
        Frames(3);

        Texture2D shot = Shot();
        // The diagonal crosses upright and level seams alike. At the smallest scale of its own,
        // 0.8, the image still covers 96 to 864 across and 54 to 486 in height, so the pixels from
        // 100 to 439 lie inside it.
        for (int i = 100; i < 440; i++)
            AssertNear(Accent, shot.GetPixel(i, i), where: $"({i}, {i})");
    }

    [Fact]
    public void A_mask_lets_everything_show_while_its_own_picture_is_switched_off()
    {
        new SceneObject("Camera").AddComponent<Camera>();
        Canvas canvas = new SceneObject("Canvas", typeof(RectNode)).AddComponent<Canvas>();
        Image shape = Add<Image>(canvas.Owner);
        shape.Owner.AddComponent<Mask>();
        // At 400 wide around the centre, x = 480, this image reaches from 280 to 680, well beyond
        // the shape that masks it.
        Image inside = Add<Image>(shape.Owner);
        (inside.Color, inside.RectNode!.SizeDelta) = (Accent, new(400, 400));
        // The third round checks that the mask works again once its picture is back.
        foreach (bool isMasking in (bool[])[true, false, true])
        {
            shape.Enabled = isMasking;
            Frames(1);
            Texture2D shot = Shot();
            AssertNear(Accent, shot.GetPixel(480, 270));
            // The point at 600 lies within the inner image but outside the shape, so it has the
            // colour of the centre just when nothing is masked.
            Assert.Equal(isMasking, shot.GetPixel(600, 270) != shot.GetPixel(480, 270));
        }
    }
}
