/*
 * Checks images that compute their own mesh, texture coordinates or size from weights, a picture
 * behind them, their parent or the screen. Each test creates the control with authored fields,
 * steps a frame so that layout and mesh are rebuilt, and compares the result with numbers worked
 * out by hand. MeshSeen and LateCall are small components that let a test read the mesh and act in
 * the late part of a frame.
 */
using Stage;
using Stage.UI;
using VQ.Manager;
using VQ.UI;

namespace Client.Tests;

/// <summary>Images that work out their own shape or size.</summary>
public sealed class FittedImageTests : ControlTest
{
    /// <summary>
    /// Sits beside the image as a mesh modifier and keeps the vertices of the latest mesh, without
    /// changing them.
    /// </summary>
    private sealed class MeshSeen : ScriptComponent, IMeshModifier
    {
        public (Vector2 Place, Vector2 Uv)[] Vertices = [];

        public void ModifyMesh(UiMesh mesh) =>
            Vertices = [
                .. mesh
                    .Vertices.ToArray()
                    .Select(vertex => ((Vector2)vertex.Position, new Vector2(vertex.Uv0.X, vertex.Uv0.Y))),
            ];
    }

    /// <summary>
    /// Runs its action in one late frame and then drops it, so that further frames do not create
    /// the control again.
    /// </summary>
    private sealed class LateCall : ScriptComponent
    {
        public Action? Once;

        protected override void EachLateFrame()
        {
            Once?.Invoke();
            Once = null;
        }
    }

    /// <summary>
    /// The radius is 30, half the shorter side of 100 by 60. Weights 1, 1, 0.5 and 1 therefore put
    /// corners 30 to the left, 30 up, 15 down and 30 to the right of the centre. Two weights give
    /// the plain rectangle.
    /// </summary>
    [Theory]
    [InlineData(new[] { 1f, 1, 0.5f, 1 }, "0,0 -30,0 0,30 0,-15 30,0")]
    [InlineData(new[] { 1f, 1 }, "-50,-30 -50,30 50,30 50,-30")]
    public void A_chart_has_a_corner_for_each_weight(float[] weights, string corners)
    {
        PolygonImage chart = Control<PolygonImage>(0, 0, 100, 60);
        MeshSeen mesh = chart.Owner.AddComponent<MeshSeen>();
        Assert.Same(Texture2D.White, chart.mainTexture);
        chart.SetPolygon(weights);
        Frames(1);
        // Triangles share corners, so the points are rounded and repeats are dropped, which leaves
        // each corner once in the order of its first use.
        Assert.Equal(
            corners,
            string.Join(
                " ",
                mesh.Vertices.Select(vertex => $"{(int)MathF.Round(vertex.Place.X)},{(int)MathF.Round(vertex.Place.Y)}")
                    .Distinct()
            )
        );
    }

    [Fact]
    public void A_window_follows_the_picture_that_lies_behind_it()
    {
        RectNode picture = (RectNode)Box("picture", null, 0, 0, 400, 200).Node;
        MeshSeen mesh = Control<UISpriteUVTrans>(100, 100, 100, 100, ("TestReference", picture))
            .Owner.AddComponent<MeshSeen>();
        Frames(1);
        // The window spans 100 to 200 on both axes of a 400 by 200 picture: 100/400 = 0.25 and
        // 100/200 = 0.5 at the lower left, 200/400 = 0.5 and 200/200 = 1 at the upper right.
        Assert.Equal((new Vector2(0.25f, 0.5f), new Vector2(0.5f, 1f)), (mesh.Vertices[0].Uv, mesh.Vertices[2].Uv));
        picture.AnchoredPosition += new Vector2(100, 100);
        Frames(1);
        Assert.Equal(Vector2.Zero, mesh.Vertices[0].Uv);
    }

    [Fact]
    public void A_rendered_picture_keeps_its_distances_from_its_parents_edges()
    {
        VQ_UIRenderImage? image = null;
        // Made during the frame, it must fit in that frame's picture already.
        Box("opener", null, 0, 0, 1, 1).AddComponent<LateCall>().Once = () =>
            image = Control<VQ_UIRenderImage>(
                Box("frame", null, 0, 0, 400, 300),
                0,
                0,
                10,
                10,
                ("m_Adaptive", VQ_UIRenderImage.Adaptive.Stretch),
                ("m_EdgeDistance", new Vector4(10, 20, 30, 40))
            );
        Frames(1);
        // The distances are left 10, top 20, right 30 and bottom 40. In a 400 by 300 frame, the
        // right edge is 400 - 30 = 370 and the top edge 300 - 20 = 280.
        Assert.Equal(Rect.MinMax(10, 40, 370, 280), WorldRect(image!.Owner));
        ((RectNode)image.Node.Parent!).SizeDelta += new Vector2(100, 0);
        Frames(1);
        Assert.Equal(460, WorldRect(image.Owner).Width);
    }

    [Fact]
    public void A_rendered_picture_shrinks_with_the_safe_part_of_the_screen_however_often_that_changes()
    {
        VQ_UIRenderImage image = Control<VQ_UIRenderImage>(
            0,
            0,
            1000,
            500,
            ("m_Adaptive", VQ_UIRenderImage.Adaptive.UniformScale)
        );
        VQ_NativeManager screen = VQ_NativeManager.GetInstance();
        // Each width must follow from the first 1000 and not from the previous result. If the
        // shrinking added up, the second turn would be too narrow and the last, without a notch,
        // would not return to 1000.
        foreach (float notch in (float[])[0.1f, 0.2f, 0f])
        {
            screen.UpdateLastRunSafeScreen(notch, 0f, 1f - notch, 1f);
            Frames(1);
            float safe = Screen.Width - MathF.Abs(screen.GetOffsetSafeScreen());
            Assert.Equal(1000f * safe / Screen.Width, image.RectNode!.Rect.Width, 0.01f);
        }
        Assert.Equal(1000f, image.RectNode!.Rect.Width, 0.01f);
    }

    /// <summary>
    /// The backdrop keeps 16 to 9. A width of 2340 needs a height of 2340 * 9 / 16 = 1316.25. A
    /// 1024 by 768 screen scaled to a width of 1920 is 1440 high, which needs 1440 * 16 / 9 = 2560.
    /// </summary>
    [Theory]
    [InlineData(2340, 1080, 0, 1316.25f)]
    [InlineData(1024, 768, 2560, 0)]
    public void A_backdrop_covers_any_screen(int width, int height, float wide, float high)
    {
        VQ_AutoAdapation backdrop = Control<VQ_AutoAdapation>(0, 0, 10, 10);
        Host.Graphics.Resize(width, height);
        Frames(1);
        Vector2 size = ((RectNode)backdrop.Node).SizeDelta;
        Assert.True(Vector2.Distance(new(wide, high), size) < 0.01f, size.ToString());
    }
}
