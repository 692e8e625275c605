/*
 * Checks the vertices, draws and clip rectangles that canvases hand to the graphics host, mostly
 * without regard to screen pixels. The tests place graphics with Box, let Frames rebuild them and
 * read the result through Drawing. Areas reduces each batch to one signed area, so an expected
 * list states both the number of draws and what each covers. Vertices and clips are in the
 * canvas's own space, where the lower left corner of the 1280 × 720 screen is (-640, -360).
 */
using Stage.Graphics;
using Stage.UI;

namespace Stage.Tests;

public sealed class UiDrawingTests : UiTest
{
    /// <summary>
    /// The list is read anew at each use, and index 0 is the canvas that is drawn first. That is
    /// the test's own canvas unless one with a lower order is added.
    /// </summary>
    private UiDrawing Drawing => Host.Graphics.Canvases[0];

    /// <summary>
    /// Each call makes a new texture, so two of these sprites cannot share a draw, however alike
    /// they are.
    /// </summary>
    private static Sprite Sprite(int width, int height, Vector4 border = default) =>
        Stage.Sprite.Create(new Texture2D(width, height), new(0, 0, width, height), new(0.5f, 0.5f), 100, border);

    /// <summary>The area of each draw's triangles.</summary>
    private List<float> Areas()
    {
        // Overlaps count twice and clip rectangles are not applied, so a graphic that a mask cuts
        // still counts whole.
        List<float> areas = [];
        foreach (UiBatch batch in Drawing.Batches)
        {
            float area = 0f;
            for (int i = batch.FirstIndex; i < batch.FirstIndex + batch.IndexCount; i += 3)
            {
                Vector3 a = Drawing.Vertices[Drawing.Indices[i]].Position;
                Vector3 b = Drawing.Vertices[Drawing.Indices[i + 1]].Position;
                Vector3 c = Drawing.Vertices[Drawing.Indices[i + 2]].Position;
                // Clockwise triangles count as positive, so a wrongly wound one shows.
                area += ((b.Y - a.Y) * (c.X - a.X) - (b.X - a.X) * (c.Y - a.Y)) * 0.5f;
            }
            // An image of 10 × 10 gives two triangles of 50 and so 100; with one of them wound the
            // wrong way they would cancel to 0. Rounding takes off the noise of the floats.
            areas.Add(MathF.Round(area, 1));
        }
        return areas;
    }

    [Fact]
    public void Canvases_are_drawn_by_sorting_order_and_equal_ones_in_the_order_they_came()
    {
        // The number of images tells the canvases apart: an image has 6 indices, so the sum
        // divided by 6 counts them. The expected 0 is the test's own canvas, empty and of order 0,
        // between the orders -1 and 2.
        foreach (var (order, width) in new[] { (5, 1), (-1, 2), (5, 3), (2, 4) })
        {
            SceneObject root = new("canvas", typeof(RectNode));
            root.AddComponent<Canvas>().SortingOrder = order;
            for (int i = 0; i < width; i++)
                Box<Image>("image", root, 0, 0, 10, 10);
        }
        Frames(1);
        Assert.Equal(
            [2, 0, 4, 1, 3],
            Host.Graphics.Canvases.Select(canvas => canvas.Batches.Sum(batch => batch.IndexCount) / 6)
        );
    }

    [Fact]
    public void Graphics_share_a_draw_unless_another_lies_between()
    {
        Sprite a = Sprite(8, 8);
        Sprite b = Sprite(8, 8);
        // Backs and fronts are made in turn, but each front lies over its own back only. So the
        // backs can go into one draw and the fronts into a second without changing the picture.
        for (int i = 0; i < 5; i++)
        {
            Box<Image>("back", null, i * 100, 0, 90, 90).Sprite = a;
            Box<Image>("front", null, i * 100 + 10, 10, 20, 20).Sprite = b;
        }
        Frames(1);
        Assert.Equal([5 * 8100, 5 * 400], Areas());
        // This one has the backs' sprite but lies on the first front, which spans 10 to 30. Drawn
        // along with the backs it would be covered, so it needs a third draw.
        Box<Image>("last", null, 15, 15, 10, 10).Sprite = a;
        Frames(1);
        Assert.Equal([5 * 8100, 5 * 400, 100], Areas());
    }

    [Theory]
    [InlineData(Image.ImageType.Simple, 1f, 10000)]
    [InlineData(Image.ImageType.Sliced, 1f, 10000)]
    [InlineData(Image.ImageType.Tiled, 1f, 10000)]
    [InlineData(Image.ImageType.Filled, 0.25f, 2500)]
    public void Every_kind_of_image_covers_its_rectangle(Image.ImageType type, float amount, float area)
    {
        Image image = Box<Image>("image", null, 0, 0, 100, 100);
        image.Sprite = Sprite(30, 30, new(5, 6, 7, 8));
        image.Type = type;
        image.FillAmount = amount;
        // The fill settings count for the Filled type only; the other types go through them all
        // and must keep their full 10000.
        foreach (Image.FillMethod method in Enum.GetValues<Image.FillMethod>())
        foreach (bool clockwise in new[] { true, false })
            for (int origin = 0; origin < 4; origin++)
            {
                image.Fill = method;
                // The methods before Radial90 have two origins and the others four, so 2 and 3 are
                // folded onto 0 and 1.
                image.FillOrigin = method < Image.FillMethod.Radial90 ? origin % 2 : origin;
                image.FillClockwise = clockwise;
                // A quarter of 90 degrees is 22.5, which cuts off a triangle 100 long and 100 ×
                // tan 22.5° = 41.4 high, an area of about 2071.
                Frames(1);
                // A quarter of a 90-degree radial fill covers less than a quarter of the square.
                float expected =
                    type == Image.ImageType.Filled && method == Image.FillMethod.Radial90
                        ? 10000 * 0.5f * MathF.Tan(MathF.PI / 8)
                        : area;
                Assert.Equal(expected, Areas()[0], 0.2f);
            }
    }

    [Fact]
    public void A_rectangle_mask_cuts_what_is_below_and_leaves_out_what_is_outside()
    {
        SceneObject view = Box("view", null, 100, 100, 200, 200);
        view.AddComponent<RectMask>();
        // Half of this image lies left of the mask, yet its area stays 10000, since the clip
        // rectangle does the cutting and not the geometry. The other one begins at 600, past the
        // mask's edge at 300, and is not drawn at all.
        Image inside = Box<Image>("inside", view, -50, 0, 100, 100);
        Image outside = Box<Image>("outside", view, 500, 0, 100, 100);
        Frames(1);
        Assert.Equal([10000], Areas());
        // The canvas's own space has its origin in the middle of the screen.
        Assert.Equal(new Rect(100 - 640, 100 - 360, 200, 200), Drawing.Batches[0].Clip);
        ((RectNode)outside.Node).AnchoredPosition -= new Vector2(450, 0);
        // The second image now lies within the mask. With the first one off, the 10000 can only
        // come from it.
        inside.Owner.SetActive(false);
        Frames(1);
        Assert.Equal([10000], Areas());
        Assert.False(outside.Renderer.Cull);
    }

    [Fact]
    public void A_labels_mask_offset_moves_the_edges_of_its_mask()
    {
        var label = Box<TextMesh.TextMeshLabel>(
            "label",
            Box<RectMask>("mask", null, 100, 100, 200, 200).Owner,
            0,
            0,
            100,
            40
        );
        label.TextValue = "Text";
        Frames(1);
        // The numbers move the left, bottom, right and top edges, outward if positive. The mask
        // from 100 to 300 thus begins at 99 and 98, with a width of 200 + 1 + 3 = 204 and a height
        // of 200 + 2 - 4 = 198.
        label.MaskOffset = new(1, 2, 3, -4);
        Frames(1);
        Assert.Equal(new Rect(99 - 640, 98 - 360, 204, 198), label.Renderer.Clip);
    }

    [Fact]
    public void Only_what_changed_is_copied_again()
    {
        Image[] images = [.. Enumerable.Range(0, 20).Select(i => Box<Image>("image", null, i * 20, 0, 10, 10))];
        Frames(2);
        // A marker written into the vertex buffer survives if that range is not copied again.
        Color32 mark = new(1, 2, 3, 4);
        for (int i = 0; i < Drawing.VertexCount; i++)
            Drawing.Vertices[i].Color = mark;
        images[3].Color = Color.Red;
        images[5].Node.LocalPosition += Vector3.Up;
        Frames(1);
        // Each image has four vertices, so image 3 owns 12 to 15 and image 5 owns 20 to 23. The
        // others must still bear the mark.
        Assert.Equal(
            [12, 13, 14, 15, 20, 21, 22, 23],
            Enumerable.Range(0, Drawing.VertexCount).Where(i => Drawing.Vertices[i].Color != mark)
        );
        // The group's alpha goes into the vertex colours: half of 255 is stored as 128, so a
        // change of it has to copy the images again.
        Canvas.Owner.AddComponent<CanvasGroup>().Alpha = 0.5f;
        Frames(1);
        Assert.Equal(new Color32(255, 0, 0, 128), Drawing.Vertices[12].Color);
    }

    [Fact]
    public void A_shadow_lies_below_its_graphic()
    {
        Image image = Box<Image>("image", null, 0, 0, 10, 10);
        Shadow shadow = image.Owner.AddComponent<Shadow>();
        (shadow.EffectColor, shadow.EffectDistance) = (Color.Black, new(2, -3));
        Frames(1);
        Assert.Equal(
            (8, Color32(0), new Vector3(-640 + 2, -360 - 3, 0)),
            (Drawing.VertexCount, Drawing.Vertices[0].Color, Drawing.Vertices[0].Position)
        );
        // The shadow's four vertices come first in the buffer, so it is drawn below the graphic,
        // whose own begin at 4.
        Assert.Equal(Color32(255), Drawing.Vertices[4].Color);

        static Color32 Color32(byte v) => new(v, v, v, 255);
    }

    [Fact]
    public void What_was_hidden_while_others_came_shows_again_as_it_was()
    {
        CanvasGroup hidden = Box<Image>("hidden", null, 0, 0, 10, 10).Owner.AddComponent<CanvasGroup>();
        Frames(1);
        hidden.Alpha = 0f;
        // The new image goes in front of the hidden one in the order of siblings, so the hidden
        // one's place shifts while it is not drawn. Shown again, it must add its 100 to the new
        // one's 400.
        Box<Image>("new", null, 100, 0, 20, 20).Node.SetAsFirstSibling();
        Frames(1);
        hidden.Alpha = 1f;
        Frames(1);
        Assert.Equal([500], Areas());
    }

    [Fact]
    public void A_part_that_gets_an_order_of_its_own_stays_where_it_is()
    {
        Image image = Box<Image>("part", null, 100, 100, 10, 10);
        Canvas part = image.Owner.AddComponent<Canvas>();
        Frames(1);
        // With sorting of its own the part becomes a second drawing, whose space need not be that
        // of the first. So the corner is compared in world space, after ToWorld.
        part.OverrideSorting = true;
        Frames(1);
        UiDrawing own = Host.Graphics.Canvases[1];
        Assert.Equal(new Vector3(100, 100, 0), own.ToWorld.MultiplyPoint3x4(own.Vertices[0].Position));
    }

    [Theory]
    [InlineData(1f, 1f, false)]
    [InlineData(1.37f, 1f, false)]
    [InlineData(0.8f, 2.5f, false)]
    [InlineData(1.37f, 1.2f, true)]
    public void Each_pixel_of_a_glyph_lies_on_one_of_the_screen_whatever_the_scale(
        float ofCanvas,
        float ofNode,
        bool throughCamera
    )
    {
        Camera? camera = throughCamera ? new SceneObject("camera").AddComponent<Camera>() : null;
        (Canvas.RenderMode, Canvas.WorldCamera) = (CanvasRenderMode.Camera, camera);
        // Neither place nor size is a whole number of pixels, so the text itself has to bring the
        // glyph onto the grid.
        Text text = Box<Text>("text", null, 100.3f, 50.6f, 201, 41);
        text.Font = Font.Default;
        text.FontSize = 20;
        text.TextValue = "H";
        Frames(1);
        (Canvas.ScaleFactor, text.Node.LocalScale) = (ofCanvas, Vector3.One * ofNode);
        // The scales change after the text was first built, so it has to be built again to fit
        // them.
        Frames(3);
        UiVertex first = Drawing.Vertices[0];
        UiVertex opposite = Drawing.Vertices[2];
        Vector2 OnScreen(UiVertex corner) =>
            RectNodeUtility.WorldToScreenPoint(camera, Drawing.ToWorld.MultiplyPoint3x4(corner.Position));
        Vector2 from = OnScreen(first);
        Vector2 to = OnScreen(opposite);
        Assert.All([from.X, from.Y, to.X, to.Y], pixel => Assert.Equal(MathF.Round(pixel), pixel, 0.01f));
        // The glyph is as many pixels wide as it has texels in the font's texture, so it is shown
        // without being stretched.
        Assert.Equal((opposite.Uv0.X - first.Uv0.X) * Font.Texture.Width, to.X - from.X, 0.01f);
    }

    [Fact]
    public void A_graphic_may_have_another_built_in_the_middle_of_its_own_work()
    {
        Box<Image>("outer", null, 0, 0, 10, 10).Owner.AddComponent<Rebuilder>().Other = Box<Image>(
            "inner",
            null,
            100,
            0,
            20,
            20
        );
        Frames(1);
        // The outer image gives 100 and the inner one 400. If the nested build spoiled the mesh of
        // the one around it, the sum would differ.
        Assert.Equal([500], Areas());
    }

    /// <summary>
    /// Rebuilds another graphic while the mesh of its own is being modified, which nests one build
    /// inside the other.
    /// </summary>
    private sealed class Rebuilder : MeshEffect
    {
        public Graphic? Other;

        public override void ModifyMesh(UiMesh mesh) => Other!.Rebuild(RebuildStage.PreRender);
    }

    [Fact]
    public void A_steady_frame_allocates_nothing_even_while_an_image_is_rebuilt()
    {
        Canvas.Owner.AddComponent<CanvasScaler>();
        Image bar = Box<Image>("bar", Box<RectMask>("mask", null, 0, 0, 200, 200).Owner, 0, 0, 100, 10);
        long AllocatedByFrames()
        {
            long before = GC.GetAllocatedBytesForCurrentThread();
            for (int i = 0; i < 20; i++)
            {
                // Without this the bar would be built once, and the later frames would measure no
                // rebuild.
                bar.SetVerticesDirty();
                Frames(1);
            }
            return GC.GetAllocatedBytesForCurrentThread() - before;
        }
        // The first run is not measured: it takes the costs that arise only once, such as buffers
        // growing to their size.
        AllocatedByFrames();
        Assert.Equal(0, AllocatedByFrames());
    }
}
