/*
 * Lays out short texts with one TextGenerator and checks line breaks, vertices, sizes and the
 * glyph texture behind them. Tests vary a common settings value by copying it, and read the
 * generator's results right after the call, since they describe the text generated last. The test
 * framework creates a new instance for each case, so generator and font start afresh, but
 * Font.Texture and its TextureRebuilt event are static and shared by fonts.
 */
using Stage.Graphics;

namespace Stage.Tests;

public sealed class TextTests : HostTest
{
    private static readonly string FontFile = Repository.File("content/boot/fonts/BootSans.otf");
    private readonly TextGenerator generator = new();
    private readonly TextSettings settings;

    /// <summary>
    /// The font comes from the bytes of a file in the repository, so widths do not depend on the
    /// fonts installed on the machine.
    /// </summary>
    public TextTests() => settings = new() { Font = new Font("BootSans", File.ReadAllBytes(FontFile)), FontSize = 20 };

    /// <summary>
    /// Cuts the text at the first character of each line, with the number of visible characters as
    /// the last cut. Starts 0 and 5 with 7 visible characters give [0..5] and [5..7]. Tags and line
    /// breaks count as characters and stay in the pieces, while text that did not fit is missing. A
    /// height of 0 in the extents sets no limit.
    /// </summary>
    private string[] Lines(string text, in TextSettings with)
    {
        generator.Generate(text, with);
        int[] starts = [.. generator.Lines.ToArray().Select(l => l.FirstCharacter), generator.VisibleCharacters];
        return [.. starts.Zip(starts.Skip(1), (from, to) => text[from..to])];
    }

    // A Chinese character at size 20 is 20 wide, so 100 holds five.
    [Theory]
    [InlineData("一二三四五六七", "一二三四五|六七")]
    [InlineData("一二三四五。六七", "一二三四|五。六七")] // no line begins with a full stop
    [InlineData("一二三四「五六」", "一二三四|「五六」")] // and none ends with an opening bracket
    [InlineData("gold and silver", "gold and |silver")]
    [InlineData("gold and\u00a0silver", "gold |and\u00a0silver")]
    [InlineData("gold\u200band\u200bsilver", "gold\u200band\u200b|silver")]
    [InlineData("สวัสดี\u200bชาว\u200bหมู่บ้าน", "สวัสดี\u200bชาว\u200b|หมู่บ้าน")] // marked words stay whole
    [InlineData("abcdefghijklmnop", "abcdefghij|klmnop")] // a word longer than the line
    [InlineData("a\n\nb", "a\n|\n|b")]
    [InlineData("一二<color=red>三四五六</color>", "一二<color=red>三四五|六</color>")]
    public void Lines_break_where_readers_expect_it(string text, string lines) =>
        Assert.Equal(lines.Split('|'), Lines(text, settings with { Extents = new(100, 0) }));

    [Fact]
    public void A_tone_mark_stands_above_the_vowel_and_lower_on_a_bare_letter()
    {
        // The first vertex is the upper left corner of the first character's quad, which takes in
        // its marks, so a higher mark raises the result.
        float Top(string letter)
        {
            generator.Generate(letter, settings with { FontSize = 40 });
            return generator.Vertices[0].Position.Y;
        }
        // The tone mark adds 4 to 20 units above the vowel at size 40. On the bare letter it must
        // sit at least 4 lower than that, instead of floating where a vowel would have been.
        Assert.InRange(Top("นี้"), Top("นี") + 4, Top("นี") + 20);
        Assert.InRange(Top("น้"), Top("น") + 4, Top("นี้") - 4);
    }

    [Fact]
    public void Letters_with_marks_are_shaped_after_the_garbage_collector_has_run()
    {
        foreach (string letter in (string[])["e", "a", "o"])
        {
            // A combining accent takes no width of its own. The second and third letters are
            // shaped after a collection, which would show if shaping relied on memory that was
            // already released.
            Assert.Equal(
                generator.PreferredWidth(letter, settings),
                generator.PreferredWidth(letter + "\u0301", settings)
            );
            GC.Collect();
        }
    }

    [Theory]
    [InlineData('a', '\u0301')]
    [InlineData('น', '\u0e49')]
    public void A_heap_of_marks_stays_within_its_line(char letter, char mark)
    {
        generator.Generate(letter + new string(mark, 60), settings);
        TextLine line = generator.Lines[0];
        // Y grows upwards, so the line reaches from Top down to Top - Height. Vertex 0 is at the
        // top of the quad and vertex 2 at its bottom: sixty marks may pass either edge of the line
        // by 4 units at most.
        Assert.InRange(generator.Vertices[0].Position.Y, line.Top - 20f, line.Top + 4f);
        Assert.InRange(generator.Vertices[2].Position.Y, line.Top - line.Height - 4f, line.Top - 20f);
    }

    [Fact]
    public void A_font_that_is_no_longer_used_frees_its_file()
    {
        byte[] file = File.ReadAllBytes(FontFile);
        Array.Resize(ref file, 20_000_000); // the end is ignored, and shows whether the file stays in memory
        long before = 0;
        for (int i = 0; i < 12; i++)
        {
            generator.Generate("e\u0301", settings with { Font = new Font("passing", file) });
            GC.Collect();
            GC.WaitForPendingFinalizers();
            // The first two rounds load what is needed only once. If the other ten each kept 20
            // MB, memory would grow by about 200 MB, twice the limit below.
            if (i == 1)
                before = Environment.WorkingSet;
        }
        // Memory may also shrink, so there is no lower bound.
        Assert.InRange(Environment.WorkingSet - before, long.MinValue, 100_000_000);
    }

    [Fact]
    public void The_scale_changes_neither_breaks_nor_size()
    {
        const string text = "The quick brown fox jumps over the lazy dog, 迅速的棕色狐狸跳过了懒狗";
        string[] plain = Lines(text, settings with { Extents = new(130, 0) });
        float width = generator.PreferredWidth(text, settings);
        foreach (float scale in (float[])[0.75f, 1.37f, 2f])
        {
            Assert.Equal(plain, Lines(text, settings with { Extents = new(130, 0), ScaleFactor = scale }));
            // The preferred width comes back in scaled units and has to be divided by the scale.
            // The tolerance of 2 allows for glyph widths rounded at the scaled size.
            Assert.Equal(width, generator.PreferredWidth(text, settings with { ScaleFactor = scale }) / scale, 2f);
        }
    }

    [Fact]
    public void A_text_fits_the_size_it_prefers()
    {
        const string text = "Reward: 500 gold\nand <size=30>fame</size>";
        Vector2 size = new(generator.PreferredWidth(text, settings), 0);
        // The height depends on where lines break, so it is measured with the preferred width
        // already set.
        size.Y = generator.PreferredHeight(text, settings with { Extents = size });
        Assert.Equal(2, Lines(text, settings with { Extents = size }).Length);
        Assert.Equal(text.Length, generator.VisibleCharacters);
        // With 2 units less height the second line is dropped whole. What remains visible ends
        // just after the line break, at 17 characters.
        Assert.Single(Lines(text, settings with { Extents = size - new Vector2(0, 2) }));
        Assert.Equal(text.IndexOf('\n') + 1, generator.VisibleCharacters);
    }

    [Fact]
    public void The_full_layout_gives_every_character_its_four_vertices()
    {
        const string text = "a <b>b</b>\n<quad size=30 width=60 height=30/>";
        generator.Generate(text, settings);
        // In this layout the vertices of character i begin at 4 * i, even for tags and spaces, and
        // four more follow at the end.
        Assert.Equal(4 * text.Length + 4, generator.Vertices.Length);
        for (int i = 0; i < text.Length; i++)
        {
            // Vertex 1 is the upper right corner and vertex 3 the lower left, so their difference
            // is the size. Only "a" at 0 and "b" at 5 have ink. The quad's size sits on the "<"
            // that opens its tag, and all other characters are empty.
            Vector2 size = generator.Vertices[4 * i + 1].Position - generator.Vertices[4 * i + 3].Position;
            if (i is 0 or 5)
                Assert.True(size.X > 5 && size.Y > 5, $"character {i}");
            else
                Assert.Equal(i == text.IndexOf("<quad") ? new Vector2(60, 30) : Vector2.Zero, size);
        }
    }

    [Fact]
    public void The_compact_layout_leaves_out_spaces_and_tags_and_puts_quads_last()
    {
        generator.Generate("a <quad material=1 size=24 />b <i>c</i>\n", settings with { Layout = TextLayout.Compact });
        ReadOnlySpan<UiVertex> v = generator.Vertices;
        // Four characters remain, a, b, c and the line break, then comes the quad and the four
        // closing vertices: 24 in all. The quad therefore has vertices 16 to 19, although it
        // stands second in the text.
        Assert.Equal(4 * (4 + 1) + 4, v.Length);
        Assert.Equal(new Vector2(24, 24), (Vector2)(v[17].Position - v[19].Position));
        // Compares the quad's left edge with the right edge of "a", and its right edge with the
        // left edge of "b".
        Assert.True(
            v[16].Position.X > v[1].Position.X - 2 && v[17].Position.X < v[4].Position.X + 2,
            "the quad stands between a and b"
        );
    }

    [Theory]
    [InlineData("1 < 2 and <3", 12)]
    [InlineData("<size=x>a</size>", 16)]
    [InlineData("</b>a", 5)]
    [InlineData("<b><i>a</b></i>", 5)] // the crossed closing tag stays text
    public void What_is_no_tag_shows_as_text(string text, int glyphs)
    {
        generator.Generate(text, settings with { Layout = TextLayout.Compact });
        // The expected number includes spaces, which the compact layout leaves out: "1 < 2 and <3"
        // has 12 characters, 4 of them spaces, so 8 quads. The four closing vertices are taken off
        // first.
        Assert.Equal(glyphs - text.Count(c => c == ' '), (generator.Vertices.Length - 4) / 4);
    }

    [Theory]
    [InlineData(TextAnchor.UpperLeft, 0, 1)]
    [InlineData(TextAnchor.MiddleCenter, 0.5f, 0.5f)]
    [InlineData(TextAnchor.LowerRight, 1, 0)]
    public void Ink_alignment_touches_the_rectangles_edges(TextAnchor anchor, float x, float y)
    {
        generator.Generate(
            "HEH",
            settings with
            {
                Anchor = anchor,
                Extents = new(200, 100),
                AlignByGeometry = true,
                FontSize = 40,
            }
        );
        UiVertex[] v = generator.Vertices[..^4].ToArray();
        // The glyph quads reach 1 unit beyond the ink on each side, so the outline is drawn in by
        // that much.
        Rect ink = Rect.MinMax(
            v.Min(c => c.Position.X) + 1,
            v.Min(c => c.Position.Y) + 1,
            v.Max(c => c.Position.X) - 1,
            v.Max(c => c.Position.Y) - 1
        );
        // The fractions pick the same point in the rectangle and in the ink. For LowerRight, (1,
        // 0), that is (200, 0) and the ink's lower right corner.
        Vector2 wanted = new Vector2(200, 100) * new Vector2(x, y);
        Vector2 found = ink.Min + ink.Size * new Vector2(x, y);
        Assert.True(Vector2.Distance(wanted, found) < 1.5f, $"{wanted} {found}");
    }

    [Fact]
    public void Best_fit_takes_the_largest_size_that_fits()
    {
        TextSettings fit = settings with { BestFit = true, MinSize = 8, MaxSize = 60, Extents = new(200, 60) };
        generator.Generate("shrink until it fits", fit);
        int size = generator.UsedFontSize;
        // Strictly between 8 and 60, so that the box decided the size and not one of the limits.
        Assert.InRange(size, 9, 59);
        Assert.True(generator.PreferredHeight("shrink until it fits", fit with { FontSize = size }) <= 61);
        // One size larger must be too high for the box, which proves that the search did not stop
        // early.
        Assert.True(generator.PreferredHeight("shrink until it fits", fit with { FontSize = size + 1 }) > 60);
    }

    [Fact]
    public void Characters_that_the_font_lacks_come_from_the_systems_fonts()
    {
        Font font = new("DejaVu Sans");
        // The font is asked for by name and has no such character. A width near the size of 30
        // shows that a real glyph was found elsewhere.
        Assert.True(font.GetCharacter('龙', out GlyphInfo info, 30));
        Assert.InRange(info.Box.Width, 20, 34);
    }

    [Theory]
    [InlineData("🐉", 1)]
    [InlineData("👨\u200d👩\u200d👧", 1)] // a family is one picture
    [InlineData("👨\u200d🐉\u200d👧", 3)]
    [InlineData("❤\ufe0f", 1)] // fonts of letters have a heart too, but here its picture is asked for
    [InlineData("\U0001faff", 0)] // no font has it yet
    public void Emoji_show_in_their_own_colours_or_are_left_out(string text, int pictures)
    {
        generator.Generate(text, settings with { Color = Color.Red });
        // Characters without a picture still get four vertices in the full layout, but with empty
        // texture coordinates, so these are filtered out.
        UiVertex[] corners = [.. generator.Vertices.ToArray().Where(corner => corner.Uv0 != default)];
        Assert.Equal(pictures * 4, corners.Length);
        // The text is red, yet the corners must be white, or the picture would be tinted.
        Assert.All(corners, corner => Assert.Equal(new Color32(255, 255, 255, 255), corner.Color));
    }

    [Fact]
    public void A_full_texture_is_left_for_a_new_one_and_texts_are_told()
    {
        int told = 0;
        Font.TextureRebuilt += () => told++;
        generator.Generate("一", settings);
        Texture2D first = Font.Texture;
        Vector4 before = generator.Vertices[0].Uv0;
        // Four hundred large characters without a frame between them are more than the texture
        // holds.
        for (char c = '一'; c < '一' + 400; c++)
            settings.Font!.GetCharacter(c, out _, 60);
        Assert.True(told > 0 && Font.Texture != first);
        generator.Generate("一", settings);
        Assert.NotEqual(before, generator.Vertices[0].Uv0);
        Frames(1);
        // The variable still holds a reference, so this is true only because the texture was
        // destroyed and its comparison operator treats it as null.
        Assert.True(first == null);
    }

    [Fact]
    public void Characters_that_come_and_go_over_a_long_time_do_not_enlarge_the_texture()
    {
        int first = Font.Texture.Width;
        // Unlike in the test before, frames pass between the requests, so room taken by characters
        // no longer in use can be given to new ones.
        for (char c = '一'; c < '一' + 2000; c++)
        {
            settings.Font!.GetCharacter(c, out _, 60);
            Frames(20);
        }
        Assert.Equal(first, Font.Texture.Width);
    }

    [Fact]
    public void A_glyph_stays_itself_when_a_text_draws_another_in_answer_to_the_new_texture()
    {
        bool isNew = false;
        // The handler asks for another glyph while GetCharacter is still at work on its own, which
        // could overwrite the place or the result of the first.
        Font.TextureRebuilt += () => isNew = settings.Font!.GetCharacter('.', out _, 20);
        // A new size needs a new glyph, so the texture fills up until it is replaced and the
        // handler ends the loop. That last round is checked as well.
        for (int size = 60; !isNew; size++)
        {
            settings.Font!.GetCharacter('国', out GlyphInfo info, size);
            // Both axes use the width, which holds as long as the texture is square.
            Vector2 min = info.UvBottomLeft * Font.Texture.Width;
            Vector2 max = info.UvTopRight * Font.Texture.Width;
            Color[] pixels = Font.Texture.GetPixels((int)min.X, (int)min.Y, (int)(max.X - min.X), (int)(max.Y - min.Y));
            // The character covers a moderate share of its box. An empty area or a stretched full
            // stop would fall outside this range.
            Assert.InRange(pixels.Average(pixel => pixel.A), 0.2f, 0.6f);
        }
    }

    [Theory]
    [InlineData("ยินดีต้อนรับสู่หมู่บ้านของเราน้ำใจงามเสมอ", "ะาำิีึืุู็่้๊๋์ํๆฯ", "เแโใไ")]
    [InlineData("ຍິນດີຕ້ອນຮັບສູ່ບ້ານຂອງເຮົາ", "ະາຳິີຶືຸູ່້໊໋ົັ", "ເແໂໃໄ")]
    public void Marks_stay_with_their_letter_however_narrow_the_line_is(
        string text,
        string neverFirst,
        string neverLast
    )
    {
        // Starts at the width of a single character, where the pressure to break inside a cluster
        // is greatest. The first list holds signs that follow their letter, the second vowels that
        // are written before it.
        for (int width = 20; width < 200; width += 3)
            foreach (string line in Lines(text, settings with { Extents = new(width, 0) }))
            {
                Assert.DoesNotContain(line[0], neverFirst);
                Assert.DoesNotContain(line[^1], neverLast);
            }
    }

    [Fact]
    public void Best_fit_wraps_a_text_without_spaces_instead_of_shrinking_it()
    {
        const string text = "ยินดีต้อนรับสู่หมู่บ้านของเรา";
        generator.Generate(text, settings with { Extents = new(120, 80), BestFit = true, MinSize = 8, MaxSize = 28 });
        // On a single line the text would have to shrink far below 14 to fit a width of 120, so a
        // larger size shows that it was wrapped.
        Assert.InRange(generator.UsedFontSize, 14, 28);
    }
}
