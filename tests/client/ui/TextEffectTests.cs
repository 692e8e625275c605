using Stage;
using Stage.Graphics;
using Stage.UI;
using VQ.UI;
using static VQ.UI.VQ_ShufflingText;

namespace Client.Tests;

/// <summary>Text effects. At the font size of 20 that these tests use, a Chinese character is 20 units wide.</summary>
public sealed class TextEffectTests : ControlTest
{
    /// <summary>Has one sprite of 64 × 32 pixels, named "wide".</summary>
    private sealed class TextWithSprites : VQ_ShufflingText
    {
        protected override void LoadSprite(Image image, string path) =>
            image.Sprite = path == "wide" ? Sprite.Create(new Texture2D(64, 32), new(0, 0, 64, 32), default) : null;
    }

    private T Label<T>(string text)
        where T : Text => Control<T>(100, 100, 200, 100, ("Font", Font.Default), ("FontSize", 20), ("TextValue", text));

    private static Vector2[] Corners(Graphic graphic, int verticesPerQuad = 4) =>
        [.. MeshProbe.Read(graphic).Chunk(verticesPerQuad).Select(quad => (Vector2)quad[0].Position)];

    [Fact]
    public void Offsets_count_drawn_glyphs_and_transform_them_about_their_centre()
    {
        VQ_ShufflingText text = Label<TextWithSprites>("a <b>b</b><image src=wide/>cd");
        UiVertex[] before = MeshProbe.Read(text);
        text.SetCharOffest(3, new(10, 0, 0));
        text.SetCharOffest(1, default, MathF.PI, new(2, 2, 0));
        UiVertex[] after = MeshProbe.Read(text);

        Assert.Equal([.. before[..4], .. before[8..12]], (UiVertex[])[.. after[..4], .. after[8..12]]);
        Assert.Equal(before[12].Position + new Vector3(10, 0, 0), after[12].Position);
        Vector3 centre = (before[4].Position + before[6].Position) / 2f;
        Assert.True(Vector3.Distance(centre - (before[4].Position - centre) * 2f, after[4].Position) < 0.01f);
    }

    [Theory]
    [InlineData(TextEffectType.SHADOW, "2,-1")]
    [InlineData(TextEffectType.OUTLINE4, "2,-1 2,1 -2,1 -2,-1")]
    [InlineData(TextEffectType.OUTLINE8, "2,-1 2,1 -2,1 -2,-1 0,-1.4 0,1.4 2.8,0 -2.8,0")]
    [InlineData(TextEffectType.MATERIAL, "")]
    public void Effects_are_copies_behind_the_glyph(TextEffectType effect, string offsets)
    {
        VQ_ShufflingText text = Label<VQ_ShufflingText>("a");
        text.effectType = effect;
        text.effectDistance = new(2, -1);
        Vector2[] corners = Corners(text);
        Assert.Equal(
            offsets,
            string.Join(' ', corners[..^1].Select(at => at - corners[^1]).Select(by => $"{by.X:0.#},{by.Y:0.#}"))
        );
    }

    [Fact]
    public void The_gradient_spans_the_glyphs_at_any_canvas_scale()
    {
        Canvas.ScaleFactor = 2f;
        VQ_ShufflingText text = Label<VQ_ShufflingText>("国\n国");
        text.enabledGradient = true;
        text.gradientColor = Color.Black;
        UiVertex[] mesh = MeshProbe.Read(text);
        Assert.Equal((255, 0), (mesh[0].Color.R, mesh[6].Color.R));
    }

    [Theory]
    [InlineData("", 40f, 20f)]
    [InlineData(" width=50", 50f, 25f)]
    [InlineData(" height=7.5", 15f, 7.5f)]
    [InlineData(" width=10 height=30", 10f, 30f)]
    public void An_image_gets_its_size_and_the_text_makes_room_for_it(string attributes, float width, float height)
    {
        VQ_ShufflingText text = Label<TextWithSprites>($"<image src=missing/>国<image src=wide{attributes}/>国");
        Frames(1);
        Rect image = WorldRect(text.Node.Find("InlineImage2")!.Owner);
        Assert.Equal((120f, width, height), (MathF.Round(image.X), image.Width, image.Height));
        Assert.Equal(40f + width, text.PreferredWidth);
        Assert.Equal(3 * 6, Host.Graphics.Canvases[0].IndexCount);
    }

    [Fact]
    public void Images_hide_with_the_text_and_only_the_first_survives_a_cleanup()
    {
        Canvas.Owner.AddComponent<RectMask>();
        VQ_ShufflingText text = Label<TextWithSprites>("a<image src=wide/><image src=wide/>");
        text.visible = false;
        foreach (float shift in new[] { 5000f, -5000f }) // leaving and entering a mask must not reveal it
        {
            text.RectNode!.AnchoredPosition += new Vector2(shift, 0f);
            Frames(2);
        }
        Assert.Equal(0, Host.Graphics.Canvases[0].IndexCount);
        text.visible = true;
        Frames(1);
        Assert.Equal(3 * 6, Host.Graphics.Canvases[0].IndexCount);

        text.TextValue = "a";
        text.ClearUnUsedInLineImage();
        Frames(1);
        Assert.Equal(6, Host.Graphics.Canvases[0].IndexCount);
        Assert.Equal("InlineImage1", Assert.Single(text.Node.Children).Name);
    }

    [Fact]
    public void Images_fade_with_the_text_also_those_that_it_gets_later()
    {
        VQ_ShufflingText text = Label<TextWithSprites>("a<image src=wide/>");
        text.CrossFadeAlpha(0.5f, 0f, true);
        text.TextValue = "a<image src=wide/><image src=wide/>";
        Frames(1);
        Assert.Equal([0.5f, 0.5f], text.GetComponentsInChildren<Image>().Select(image => image.Renderer.Tint.A));
    }

    [Theory]
    [InlineData(TextAnchor.UpperLeft, new[] { 0f, 1f, 2f, 0f, 1f })]
    [InlineData(TextAnchor.MiddleCenter, new[] { -1f, 0f, 1f, -0.5f, 0.5f })]
    [InlineData(TextAnchor.LowerRight, new[] { -2f, -1f, 0f, -1f, 0f })]
    public void Letter_spacing_keeps_the_alignment(TextAnchor alignment, float[] shifts)
    {
        Text plain = Label<Text>("abc\nde");
        Text spaced = Label<Text>("abc\nde");
        plain.Alignment = spaced.Alignment = alignment;
        spaced.Owner.AddComponent<VQ_UITextSpacing>();
        Assert.Equal(shifts, Corners(spaced).Zip(Corners(plain), (a, b) => a.X - b.X).Where((_, i) => i != 3));
    }

    [Theory]
    [InlineData(TextAnchor.UpperLeft, 0f)]
    [InlineData(TextAnchor.UpperCenter, -1f)]
    [InlineData(TextAnchor.UpperRight, -2f)]
    public void Tags_take_no_letter_spacing(TextAnchor alignment, float first)
    {
        const string Tagged = "a<color=#ff0000>b</color>c";
        Text[] labels = [Label<Text>(Tagged), Label<Text>(Tagged), Label<Text>(Tagged)];
        foreach (Text label in labels)
            label.Alignment = alignment;
        labels[1].Owner.AddComponent<VQ_UITextSpacing>();
        On<VQ_NewGradient>(labels[2].Owner, ("useAlign", true), ("wordSpace", 2f));
        Vector2[] plain = Corners(labels[0]);
        Vector2[] spaced = Corners(labels[1]);
        Vector2[] aligned = Corners(labels[2], 6);
        int[] letters = [0, Tagged.IndexOf('b'), Tagged.Length - 1];
        Assert.Equal([first, first + 1, first + 2], letters.Select(i => spaced[i].X - plain[i].X));
        Assert.Equal([0f, 2f, 4f], letters.Select(i => aligned[i].X - plain[i].X));
    }

    [Fact]
    public void Corner_colours_and_spacing_apply_to_each_glyph()
    {
        Text text = Label<Text>("ab\ncd");
        VQ_NewGradient effect = text.Owner.AddComponent<VQ_NewGradient>();
        Color32 red = new(255, 0, 0, 255);
        Color32 green = new(0, 255, 0, 255);
        Color32 blue = new(0, 0, 255, 255);
        (effect.gradientColor1, effect.gradientColor2, effect.gradientColor3) = (red, green, blue);
        Vector2[] before = Corners(text, 6);
        (effect.useAlign, effect.wordSpace, effect.lineSpace) = (true, 2f, 3f);

        Assert.Equal(
            [new(0, 0), new(2, 0), new(4, 0), new(0, 3), new(2, 3)],
            Corners(text, 6).Zip(before, (a, b) => a - b)
        );
        Assert.Equal(
            [red, green, Color.White, Color.White, blue, red],
            MeshProbe.Read(text)[^6..].Select(vertex => vertex.Color)
        );
    }

    [Theory]
    [InlineData(false, 0, 0, "0-64 0-86")]
    [InlineData(true, 5, 1, "22-64 0-42")]
    [InlineData(true, -5, 0, "0-20")]
    [InlineData(true, 8, 20, "")]
    public void Underlines_follow_the_lines_and_the_spacing(bool isCustom, int from, int to, string lines)
    {
        Text text = Label<Text>("一二三\n四五六七");
        On<VQ_NewGradient>(
            text.Owner,
            ("useUnderline", true),
            ("useAlign", true),
            ("wordSpace", 2f),
            ("useCustomLineIndexArray", isCustom),
            ("customLineIndexArray", new Vector2Int[] { new(from, to) })
        );
        IEnumerable<UiVertex[]> underlines = MeshProbe.Read(text).Chunk(6).Skip(8);
        Assert.Equal(
            lines,
            string.Join(' ', underlines.Select(quad => $"{quad[0].Position.X + 100:0}-{quad[1].Position.X + 100:0}"))
        );
    }

    [Theory]
    [InlineData(VQ_UIGradient.DIRECTION.HORIZONTAL, new[] { 0, 0, 255, 255 })]
    [InlineData(VQ_UIGradient.DIRECTION.VERTICAL, new[] { 255, 0, 0, 255 })]
    public void A_ramp_runs_across_the_graphic(VQ_UIGradient.DIRECTION direction, int[] reds)
    {
        Image image = Control<Image>(0, 0, 100, 50);
        On<VQ_UIGradient>(
            image.Owner,
            ("Direction", direction),
            ("GradientColor", new Gradient(Color.Black, Color.White))
        );
        Assert.Equal(reds, MeshProbe.Read(image).Select(vertex => (int)vertex.Color.R));
    }

    [Theory]
    [InlineData(null, "0123456789")] // restarted on the partial text
    [InlineData("new words!", "new words!")]
    public void A_restarted_typewriter_finishes_once_with_the_whole_text(string? replacement, string expected)
    {
        Text text = Label<Text>("0123456789");
        TypewriterEffect typewriter = On<TypewriterEffect>(text.Owner, ("charsPerSecond", 50));
        List<string> finished = [];
        typewriter.myEvent!.AddListener(() => finished.Add(text.TextValue));
        Frames(1);
        typewriter.StartShow();
        Frames(3);
        Assert.Equal("0123", text.TextValue);

        text.TextValue = replacement ?? text.TextValue;
        typewriter.StartShow();
        Frames(9);
        Assert.Equal((expected, 0), (text.TextValue, finished.Count));
        Frames(20);
        Assert.Equal([expected], finished);
    }

    [Fact]
    public void A_typewriter_that_is_hidden_leaves_the_whole_text()
    {
        Text text = Label<Text>("0123456789");
        TypewriterEffect typewriter = On<TypewriterEffect>(text.Owner, ("charsPerSecond", 50));
        typewriter.StartShow();
        Frames(3);
        text.Owner.SetActive(false);
        Frames(2);
        Assert.Equal("0123456789", text.TextValue);
    }

    [Fact]
    public void A_link_button_underlines_its_text_and_reports_taps()
    {
        Text text = Label<Text>("一二三");
        int taps = 0;
        text.Owner.AddComponent<LinkButton>().CreateLink(text, () => taps++);
        Frames(1);
        Tap(150, 150);
        Text underline = text.Node.Find("Underline")!.GetComponent<Text>()!;
        Assert.Equal((1, "______"), (taps, underline.TextValue));
        Assert.Equal(new Rect(100, 98, 200, 102), WorldRect(underline.Owner));

        // A view does this again each time it is opened.
        text.GetComponent<LinkButton>()!.CreateLink(text, () => taps += 10);
        Frames(1);
        Tap(150, 150);
        Assert.Equal(12, taps);
    }
}
