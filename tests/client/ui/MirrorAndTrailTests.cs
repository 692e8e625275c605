/*
 * Checks the geometry that two UI graphics build: a half sprite mirrored into a whole, and a
 * ribbon that follows a moving node. Both tests make their controls with helpers of the base
 * class. The first reads the mesh through MeshProbe, while the second advances frames and looks at
 * what the canvas was given to draw.
 */
using Stage;
using Stage.Graphics;
using Stage.UI;
using VQ.UI;
using static VQ.UI.VQ_UIMirror;

namespace Client.Tests;

public sealed class MirrorAndTrailTests : ControlTest
{
    // Each row lists the distinct vertices along x, as position:u.
    [Theory]
    [InlineData(Image.ImageType.Simple, MIRROR_TYPE.HORIZONTAL, 0, 12, "-50:0 0:1 50:0")]
    [InlineData(Image.ImageType.Simple, MIRROR_TYPE.VERTICAL, 0, 12, "-50:0 50:1")]
    [InlineData(Image.ImageType.Simple, MIRROR_TYPE.QUARTER, 0, 24, "-50:0 0:1 50:0")]
    [InlineData(Image.ImageType.Sliced, MIRROR_TYPE.HORIZONTAL, 16, 24, "-50:0 -34:0.25 0:1 34:0.25 50:0")]
    [InlineData(Image.ImageType.Sliced, MIRROR_TYPE.HORIZONTAL, 56, 12, "-50:0 0:0.875 50:0")] // the centre collapses
    [InlineData(Image.ImageType.Tiled, MIRROR_TYPE.QUARTER, 0, 24, "-50:0 14:1 50:0.4375")]
    [InlineData(Image.ImageType.Filled, MIRROR_TYPE.QUARTER, 0, 4, "-50:0 50:1")]
    public void A_half_sprite_is_mirrored(
        Image.ImageType type,
        MIRROR_TYPE mirror,
        float border,
        int vertices,
        string columns
    )
    {
        // The border divided by the 64 pixel width gives the expected u: 16 gives 0.25 and 56
        // gives 0.875. A tile is 64 wide, so it runs from -50 to 14, and the remaining 36 are
        // mirrored back to 1 - 36/64 = 0.4375.
        Sprite sprite = Sprite.Create(new Texture2D(64, 32), new(0, 0, 64, 32), default, 100, new(border, 0, 0, 0));
        VQ_UIMirror image = Control<VQ_UIMirror>(
            0,
            0,
            100,
            50,
            ("Sprite", sprite),
            ("Type", type),
            ("MirrorType", mirror)
        );
        UiVertex[] mesh = MeshProbe.Read(image);
        Assert.Equal(vertices, mesh.Length);
        Assert.Equal(
            columns,
            string.Join(' ', mesh.OrderBy(v => v.Position.X).Select(v => $"{v.Position.X}:{v.Uv0.X}").Distinct())
        );

        image.SetNativeSize();
        // Indexed by the numeric value of the mirror type, so the order must follow the enum.
        Vector2[] sizes = [new(128, 32), new(64, 64), new(128, 64)];
        Assert.Equal(sizes[(int)mirror], image.RectNode!.SizeDelta);
    }

    [Fact]
    public void A_trail_grows_behind_its_target_narrows_freezes_and_expires()
    {
        RectNode target = (RectNode)Box("target", null, 0, 100, 0, 0).Node;
        UITrailRenderer trail = Control<UITrailRenderer>(0, 0, 10, 10, ("rt", target), ("lifeTime", 0.21f));
        foreach (float step in new[] { 1f, 9f, 10f, 10f }) // exactly the minimum distance adds nothing
        {
            target.AnchoredPosition += new Vector2(step, 0f);
            Frames(1);
        }
        UiDrawing drawing = Host.Graphics.Canvases[0];
        // The target went from 0 to 30, yet the ribbon begins at 10. Two quads of six indices join
        // its three pairs of vertices.
        Assert.Equal(Rect.MinMax(10, 75, 30, 125), trail.Renderer.Bounds);
        Assert.Equal(42.5f, drawing.Vertices[4].Position.Y - drawing.Vertices[5].Position.Y, 0.01f);

        // The pause outlasts the 0.21 second lifetime and the ribbon stays, but its age still
        // counts: one frame after resuming, it is gone.
        trail.pausing = true;
        Wait(1f);
        Assert.Equal(12, drawing.IndexCount);
        trail.pausing = false;
        Frames(1);
        Assert.Equal(0, drawing.IndexCount);
    }
}
