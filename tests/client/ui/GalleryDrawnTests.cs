/*
 * Draws the gallery and judges its controls by the colour of single pixels. A test brings the
 * screen into a state by script and touch, then stores a picture in the shared field, from which
 * At and Bar read. A change on the screen is therefore seen only after frames have been stepped
 * and a new picture has been taken.
 */
using Stage;
using VQ.Manager;
using VQ.UI;

namespace Client.Tests;

/// <summary>With KEEP_PICTURES set to a folder, the pictures are left there to be looked at.</summary>
public sealed class GalleryDrawnTests() : GalleryTest((1280, 720))
{
    private Texture2D shot = null!;

    private Color At(Vector2 point) => shot.GetPixel((int)point.X, (int)point.Y);

    /// <summary>
    /// The difference between the strongest and weakest channel: 0 for any grey, and 0.7 for (0.9,
    /// 0.3, 0.2).
    /// </summary>
    private static float Colourfulness(Color c) =>
        MathF.Max(c.R, MathF.Max(c.G, c.B)) - MathF.Min(c.R, MathF.Min(c.G, c.B));

    [Theory]
    [InlineData(1280, 720, 0)]
    [InlineData(1024, 768, 0)]
    [InlineData(1600, 720, 64)]
    public void Controls_show_their_states_within_the_safe_area(int width, int height, int notch)
    {
        Play("");
        Host.Graphics.Resize(width, height);
        Host.Device.CutoutLeft = notch;
        Lua.DoString("OpenGallery(10000)");
        Frames(3);
        VQ_UIListView list = Part("Panel/Items").GetComponent<VQ_UIListView>()!;
        // Scrolls far down the 10000 items, so that the cells around index 5000, used below,
        // exist.
        list.ScrollRect!.Content!.AnchoredPosition = new(0f, 440_040f);
        Frames(2);
        Tap(On((RectNode)list.GetCell(5002)!.Node));
        // Fingers 1 and 2 are never released, so the button and the joystick are still held when
        // the picture is taken. Tap uses finger 0 and does not disturb them.
        Fingers.Press(1, On("Panel/Buttons/Held"));
        Fingers.Press(2, On("Skill"));
        Fingers.Move(2, On("Skill", 1.5f, 1.5f));
        Tap(On("Panel/Buttons/Realm"));
        Frames(10);
        shot = Shot();

        // The cutout is on the left only, yet the same width is kept free on the right: with 64 of
        // 1600, the right limit is 1536. The margins of 24 and 40 are in canvas units, hence the
        // scale factor.
        Assert.Equal(width - notch, On("Close", 1f).X + 24f * VQ_ViewManager.rootCanvas!.ScaleFactor, 1f);
        Assert.Equal(notch, On("Skill", 0f).X - 40f * VQ_ViewManager.rootCanvas.ScaleFactor, 1f);
        Color plain = At(On("Panel/Buttons/Plain", 0.1f));
        Assert.True(
            Colourfulness(plain) > 0.3f && At(On("Panel/Buttons/Held", 0.1f)).R < plain.R - 0.1f,
            "a held button is darker"
        );
        Assert.True(Colourfulness(At(On("Panel/Buttons/Invalid", 0.1f))) < 0.06f, "a button out of use is grey");
        Assert.True(
            At(On("Panel/Buttons/On", 0.1f)).G > 0.5f && At(On("Panel/Buttons/Off", 0.1f)).G < 0.3f,
            "switches show their values"
        );
        Assert.Equal("red white dark", Bar(Part("Panel/Values/Health"), 0.55f, 0.75f, 0.95f));
        // The cell showed another item before, and lies below a mask.
        Assert.Equal("red dark", Bar((RectNode)list.GetCell(5003)!.Node.Find("Health")!, 0.1f, 0.4f));
        Assert.True(At(On((RectNode)list.GetCell(5002)!.Node, 0.5f)).R > 0.6f, "the selected item is marked");

        Lua.DoString("OpenQuestion()");
        Frames(6);
        shot = Shot();
        // The red of the plain button comes from the first picture, taken before the question
        // covered the screen.
        Assert.True(At(On("Close", 0.15f)).R < plain.R * 0.6f, "the mask darkens all behind the question");
        AssertNoErrors();
    }

    /// <summary>
    /// White is tested first because it has a high red channel too and would otherwise be called
    /// red.
    /// </summary>
    private string Bar(RectNode bar, params float[] places) =>
        string.Join(
            " ",
            places
                .Select(x => At(On(bar, x)))
                .Select(c =>
                    c.G > 0.8f ? "white"
                    : c.R > 0.6f ? "red"
                    : "dark"
                )
        );

    [Fact]
    public void The_spotlight_leaves_one_control_bright()
    {
        Play("OpenGallery(3)");
        SceneObject sheet = new("guide", typeof(RectNode)) { Layer = VQ_ViewManager.root!.Layer };
        sheet.Node.SetParent(VQ_ViewManager.root.Node.Find("Forward"), false);
        // Taken before the mask exists, to give the colour that the hole must leave unchanged.
        shot = Shot();
        Color bright = At(On("Panel/Buttons/Plain", 0.1f));
        sheet
            .AddComponent<VQ_HoleMask>()
            .SetHole(Part("Panel/Buttons/Plain").Owner, new(210f, 120f), true, 0f, false, 0f, 0.7f, 0f, 12f, 1f);
        Frames(2);
        shot = Shot();
        Assert.Equal(bright, At(On("Panel/Buttons/Plain", 0.1f)));
        // The 0.7 handed to SetHole leaves 1 - 0.7 = 0.3 of the colour outside the hole.
        Assert.Equal(bright.R * 0.3f, At(On("Panel/Buttons/Held", 0.9f)).R, 0.02f);
    }
}
