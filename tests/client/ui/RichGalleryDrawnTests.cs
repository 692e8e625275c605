/*
 * Runs a whole client screen and judges it by its pixels and by what its scripts print. The
 * constructor starts the client, puts a lit-up wall before the camera, and opens the gallery view
 * from Lua, so each test begins with the same populated window. The private helpers find nodes of
 * that window and turn their positions into screen pixels. The tests then compare screenshots,
 * sample single pixels, or tap the screen and read the lines in Heard.
 */
using Stage;
using Stage.Graphics;
using Stage.UI;
using VQ.Manager;
using VQ.UI;

namespace Client.Tests;

/// <summary>
/// A scripted screen with rich text, text effects and special images, in a masked window over a scene.
/// </summary>
public sealed class RichGalleryDrawnTests : GalleryTest
{
    public RichGalleryDrawnTests()
        : base((1280, 720))
    {
        Play("");
        SceneObject camera = Camera.Main!.Owner;
        camera.Name = "GameCamera";
        camera.GetOrAddComponent(typeof(CameraData));
        camera.GetComponent<CameraData>()!.PostProcessing = true;
        camera.AddComponent<Volume>().SharedProfile = PackagedResources.Load<VolumeProfile>("rich/Look");
        SceneObject wall = new("wall");
        // The wall stands five units ahead of the camera, so the scene and its post-processing
        // show behind the interface.
        wall.Node.Position = camera.Node.Position + camera.Node.Forward * 5f;
        wall.AddComponent<MeshFilter>().SharedMesh = new()
        {
            Vertices = [new(-5.4f, -3, 0), new(-5.4f, 3, 0), new(5.4f, 3, 0), new(5.4f, -3, 0)],
            Uv = [new(0, 0, 0, 0), new(0, 1, 0, 0), new(1, 1, 0, 0), new(1, 0, 0, 0)],
            Triangles = [0, 1, 2, 2, 3, 0],
        };
        wall.AddComponent<MeshRenderer>().SharedMaterial = PackagedResources.Load<SceneMaterial>("rich/Wall");

        // The file must exist before the script below asks for it by its file address.
        File.WriteAllBytes(Folder + "/portrait.jpg", PackagedResources.Load<Texture2D>("start/night")!.EncodeToJpg());
        // The doubled dollar sign leaves single braces to Lua's tables and functions; only the
        // doubled braces around Folder are filled in. The handlers print lines that begin with '>
        // ', which a test can read back from Heard without that prefix.
        Lua.DoString(
            $$"""
            View = VQ.Manager.VQ_ViewManager.Open('RichGallery', { GetViewPrefabName = function() return 'RichGallery' end })
            function Get(path, class) return View.Node:Find('Window/Viewport/Content/' .. path):GetComponent(class) end
            VQ.UI.AdvancedText.HrefClickEventLua = function(id, value) print('> link ' .. id .. ' ' .. value) end
            for i = 0, 3 do Get('Wave', 'VQ_ShufflingText'):SetCharOffest(i, Vector3(0, 8 * math.sin(i * 2), 0), 0.3 - i * 0.2) end
            Get('Typed', 'TypewriterEffect'):StartShow()
            Get('Link', 'LinkButton'):CreateLink(Get('Link', 'Text'), function() print('> button') end)
            VQ_AsyncImageDownloadManager.GetInstance():SetAsyncImage('file://{{Folder}}/portrait.jpg', Get('Pictures/Portrait', 'Image'))
            """
        );
        // Gives the opened view, the typewriter and the requested picture some frames to get going
        // before a test looks.
        Frames(10);
    }

    /// <summary>
    /// Looked up on each access, so it needs the view to be open and its node names to match the
    /// prefab.
    /// </summary>
    private static RectNode Window => (RectNode)VQ_ViewManager.root!.Node.Find("Normal/RichGallery/Window")!;
    private static RectNode Content => (RectNode)Window.Find("Viewport/Content")!;

    private static Color At(Texture2D shot, Vector2 point) => shot.GetPixel((int)point.X, (int)point.Y);

    /// <summary>
    /// Goes from the node's local space to the world, and from there through the interface camera
    /// to pixels that At can sample.
    /// </summary>
    private static Vector2 OnScreen(SceneNode node, Vector3 local) =>
        VQ_ViewManager.uiCamera!.WorldToScreenPoint(node.TransformPoint(local));

    private static Vector2 FirstSprite
    {
        get
        {
            // Vertices 0 and 2 are opposite corners of the first quad, so their mean is the centre
            // of the sprite, away from its blended edges.
            List<Vector3> corners = Content.GetComponent<SpriteGraphic>()!.MeshInfo!.Vertices;
            return OnScreen(Content, (corners[0] + corners[2]) / 2f);
        }
    }

    private void DrawTrail()
    {
        SceneObject overlay = new("overlay", typeof(Canvas));
        RectNode finger = (RectNode)new SceneObject("finger", typeof(RectNode)).Node;
        finger.Position = new(60f, 120f, 0f);
        // The ribbon is set up while detached and only a copy of it is placed under the canvas, so
        // the trail on screen also shows that its settings survive copying.
        SceneObject ribbon = SceneObject.Detached("trail", rect: true);
        UITrailRenderer trail = ribbon.AddComponent<UITrailRenderer>();
        (trail.rt, trail.widthStart, trail.Color) = (finger, 24f, new(1f, 0.8f, 0.4f));
        trail.lifeTime = 0.21f; // not a whole number of frames, where rounding would decide
        StageObject.Instantiate(ribbon, overlay.Node);
        for (int step = 1; step <= 10; step++)
        {
            // The finger goes from (60, 120) along a parabola to (280, 420), one point a frame, so
            // the ribbon is drawn bent.
            finger.Position = new(60f + 22f * step, 120f + 3f * step * step, 0f);
            Frames(1);
        }
    }

    [Fact]
    public void Everything_is_drawn_and_scrolls_inside_the_mask()
    {
        // Drawn last before the first shot, since the points of the trail live for only 0.21
        // seconds.
        DrawTrail();
        DrawnTest.AssertLooksLike("rich-text", Shot());
        Content.AnchoredPosition += new Vector2(0f, 150f);
        DrawnTest.AssertLooksLike("rich-text-scrolled", Shot());
        AssertNoErrors();
    }

    [Theory]
    [InlineData(0)]
    [InlineData(1)] // as on the lowest quality tier
    public void An_animated_sprite_steps_through_its_cells_and_wraps_to_the_next_row(int droppedMipmaps)
    {
        QualitySettings.MasterTextureLimit = droppedMipmaps;
        Lua.DoString("Get('Chat', 'AdvancedText').text = '{1^cycle}'");
        // Starting near the middle of a cell keeps the later samples, each exactly one cell apart,
        // away from the moments when the colour changes.
        StepUntil(() => Time.Now % 0.1f is > 0.03f and < 0.07f, "the middle of a cell's time");
        string seen = "";
        for (int step = 0; step < 4; step++)
        {
            Frames(4); // with the shot's own frame, this is one cell at 10 cells per second
            Color cell = At(Shot(), FirstSprite);
            seen +=
                cell == new Color(1, 0, 0) ? "r"
                : cell == new Color(0, 1, 0) ? "g"
                : cell == new Color(0, 0, 1) ? "b"
                : "?";
        }
        // The first cell seen is not fixed. The four-letter pieces of this string are rgbr, gbrg
        // and brgb, one for each possible start, so a wrong order, a skipped cell or a '?' fails.
        Assert.Contains(seen, "rgbrgb");
    }

    [Theory]
    [InlineData(CanvasRenderMode.Camera)]
    [InlineData(CanvasRenderMode.Overlay)]
    public void Particles_are_clipped_by_the_mask_only_while_they_are_maskable(CanvasRenderMode mode)
    {
        // The two points lie on either side of the content's right edge. They are worked out
        // before the canvas mode changes, so both rows sample the same pixels.
        Vector2 inside = On(Content, 0.9f, 0.5f);
        Vector2 outside = On(Content, 1.1f, 0.5f);
        VQ_ViewManager.rootCanvas!.RenderMode = mode;
        UIEffectScale effect = Content.GetComponentInChildren<UIEffectScale>()!;
        // Large enough for the particles to cover both points, so that only the mask decides
        // whether the outer one is bright.
        effect.Scale = 30f;
        (bool Inside, bool Outside) Covered()
        {
            Frames(5);
            Texture2D shot = Shot();
            return (At(shot, inside).G > 0.95f, At(shot, outside).G > 0.95f);
        }

        Assert.Equal((true, false), Covered());
        effect.Maskable = false;
        Assert.Equal((true, true), Covered());
    }

    [Fact]
    public void Closing_a_view_switches_the_blur_off()
    {
        OrxPostProcess.MenuBlur3 blur = Camera.Main!.GetComponent<Volume>()!.Profile!.Get<OrxPostProcess.MenuBlur3>()!;
        Assert.True(blur.Active);
        // Hiding the window object is enough; the view is not closed through its manager.
        Window.Owner.SetActive(false);
        Assert.False(blur.Active);
    }

    [Fact]
    public void Scripts_get_sprites_links_numerals_and_the_text_range()
    {
        // The known sprite becomes a quad tag, while the unknown rose stays as typed. The text is
        // then replaced by two links, the last of which is tapped below. The digits are passed as
        // strings, so that Lua does not reformat them.
        Lua.DoString(
            """
            local chat = Get('Chat', 'AdvancedText')
            chat.text = '{1^smile} ab {9^rose}'
            print('> ' .. chat.text)
            chat.text = '{-1^Open the shop} {-2^Go`shop:3}'
            for _, digits in ipairs { '10010', '-12.05', '2468013579246' } do print('> ' .. NumberConventer.ArabToChn(digits)) end
            print('> ' .. NumberConventer.ChnToArab('第十二章 一和一百 亿万'))
            local isOutside, cleaned = VQ_TextRange.GetInstance():IsOutOfRange('axb😀x汉', nil)
            print('> ' .. tostring(isOutside) .. ' ' .. cleaned)
            """
        );
        // The new text needs a frame before its bounds can be used for the tap.
        Frames(1);
        Text chat = Content.Find("Chat")!.GetComponent<Text>()!;
        // A little in from the upper right corner of the text lies the end of the second link,
        // whose click handler prints its id and value.
        Tap(OnScreen(chat.Node, (Vector2)chat.Renderer.Bounds.Max - new Vector2(10f, 20f)));
        Assert.Equal(
            [
                "<quad material=1 size=24 /> ab {9^rose}",
                "一万零一十",
                "负十二点零五",
                "二万四千六百八十亿一千三百五十七万九千二百四十六",
                "第12章 1和100 亿万",
                "true ab汉",
                "link 2 shop:3",
            ],
            Heard
        );
    }
}
