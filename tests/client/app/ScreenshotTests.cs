/*
 * Checks the pictures that the game's utility functions make, by looking at single pixels. The
 * first test lets a script place a red box, captures the screen, and examines both the returned
 * texture and the file written along with it. The second pastes one small texture into another and
 * reads the saved result. Both read files back through Read.
 */
using AppFrame;
using Stage;

namespace Client.Tests;

/// <summary>Pictures that scripts make of a game that is really drawn.</summary>
public sealed class ScreenshotTests()
    : GameTest(
        (320, 180),
        (
            "Box.template.json",
            """{ "name": "Box", "Canvas": {}, "children": [ { "name": "Image", "RectNode": {}, "VQ_UIImage": {} } ] }"""
        )
    )
{
    /// <summary>
    /// A file that does not decode ends the test with its name, so callers never get null.
    /// </summary>
    private static Texture2D Read(string file) =>
        Texture2D.TryDecode(File.ReadAllBytes(file), out Texture2D? picture)
            ? picture!
            : throw new InvalidDataException(file);

    [Fact]
    public void A_box_that_scripts_put_into_the_top_left_corner_is_there_in_their_screenshot()
    {
        StartGame();
        Lua["box"] = StageObject.Instantiate(PackagedResources.Load<SceneObject>("Box")!);
        Lua.DoString(
            """
            local image = box:FindLua('Image', typeof(VQ.UI.VQ_UIImage))
            image.Node:SetAnchorPresets(0, 0)
            image.Node:anchoredPositionLuaSet(0)
            image.Node:sizeDeltaLuaSet(100, 50)
            image:SetHtmlColor('#FF0000')
            """
        );
        // The new place, size and colour have to be drawn before the capture can show them.
        Frames(1);
        Lua.DoString("shot = AppFrame.Util.CaptureUIScreen()");
        foreach (
            Texture2D picture in new[] { (Texture2D)Lua["shot"]!, Read(Util.DataPath + "tmpcapture/screenshot.jpg") }
        )
        {
            // GetPixel counts rows from the bottom, so 1 from the top becomes row 178 of 180. The
            // loose limits leave room for what JPEG compression changes.
            bool IsRed(int fromLeft, int fromTop) =>
                picture.GetPixel(fromLeft, 179 - fromTop) is { R: > 0.9f, G: < 0.1f, B: < 0.1f };
            // The box is 100 wide and 50 high. The first two points lie inside it, the next two
            // just beyond its right and lower edges, and the last in the lower left corner, which
            // would be red if the picture were upside down.
            Assert.Equal(
                [true, true, false, false, false],
                [IsRed(1, 1), IsRed(96, 46), IsRed(103, 25), IsRed(50, 53), IsRed(1, 178)]
            );
        }
    }

    [Fact]
    public void A_picture_is_put_into_another_from_the_top_left_and_any_texture_can_be_read()
    {
        Texture2D target = new(4, 4);
        Texture2D source = new(2, 1);
        target.SetPixels32([.. Enumerable.Repeat(new Color32(0, 0, 0, 255), 16)]);
        source.SetPixels32([new(200, 100, 0, 255), new(0, 0, 255, 255)]);
        source.Apply();
        // Only the left pixel of the source fits into column 3; the right one would fall into
        // column 4 and must vanish rather than wrap into another row. Index 15 is column 3 of the
        // uppermost row, as rows count from the bottom.
        Util.CombineTexture(target, Util.Texture2Texture2D(source), 3, 1, "shared.png");
        Color32[] written = Read(Util.GetTmpCapturePath() + "shared.png").GetPixels32();
        Assert.Equal(new(200, 100, 0, 255), written[15]);
        Assert.All(written[..15], pixel => Assert.Equal(new(0, 0, 0, 255), pixel));
    }
}
