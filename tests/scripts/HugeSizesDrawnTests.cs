/*
 * Asks for textures, screens, arrays, render targets and viewports of absurd size, and checks that
 * each request is refused with a readable message or cut down to fit. The calls that must fail run
 * inside pcall, so the message comes back as a value, and a frame afterwards shows that drawing
 * still works.
 */
using Stage;

namespace Scripts.Tests;

/// <summary>Sizes that would take the machine's memory end as script errors, and the frames go on.</summary>
public sealed class HugeSizesDrawnTests() : ApiTest((160, 90))
{
    [Theory]
    [InlineData("Stage.RenderTexture.New(16384, 16384)", "No texture has 16384 x 16384 pixels")]
    [InlineData("Stage.RenderTexture.GetTemporary(1e9, 1)", "No texture has 1000000000 x 1 pixels")]
    [InlineData("Stage.Texture2D.New(16384, 16384)", "No texture has 16384 x 16384 pixels")]
    [InlineData("Stage.Texture2D.New(2, 2):GetPixels(0, 0, 3, 2)", "The block is larger than the texture")]
    [InlineData("Stage.Screen.SetResolution(1e9, 16, false)", "No screen has 1000000000 x 16 pixels")]
    [InlineData("System.Array.New('byte', 1e9)", "bad argument #2 (an array has 0 to 16777216 items)")]
    public void Refuses(string call, string message)
    {
        Assert.StartsWith(message, State.DoString<string>($"return select(2, pcall(function() {call} end))"));
        // The refused SetResolution must leave the screen as it was, 160 pixels wide.
        Assert.Equal(160, Shot().Width);
    }

    [Fact]
    public void A_driver_that_draws_with_the_processor_gets_no_more_than_its_share_of_memory()
    {
        Assert.SkipUnless(Host.Graphics.Pipeline.FiltersEdges, "a graphics card refuses by itself");
        RenderTexture target = new(2048, 2048);
        // Together more than the share: what is released counts no longer.
        for (int i = 0; i < 40; i++)
        {
            // Each round takes and gives back 2048 x 2048 pixels. If Release did not lower the
            // count, a later Create would throw here.
            target.Create();
            target.Release();
        }
        // With 8192 x 8192 pixels and 4 samples this takes 64 times the samples of one target
        // above. New succeeds, and only Create is refused.
        Assert.StartsWith(
            "No memory for a render target",
            State.DoString<string>(
                """
                local target = Stage.RenderTexture.New(8192, 8192)
                target.Samples = 4
                return select(2, pcall(target.Create, target))
                """
            )
        );
    }

    [Fact]
    public void A_camera_draws_no_more_than_its_target()
    {
        // The viewport is cut to the 160 x 90 screen: x starts at 0.5 * 160 = 80, which leaves 80
        // of width, and y rises from -1 to 0 with the full 90.
        Assert.Equal(
            new Rect(80, 0, 80, 90),
            State.DoString<Rect>(
                """
                local camera = Stage.SceneObject.New('camera'):AddComponent(Stage.Camera)
                camera.Viewport = Stage.Rect.New(0.5, -1, 1e9, 1e9)
                return camera.PixelRect
                """
            )
        );
        Frames(1);
        Assert.DoesNotContain(Log, line => line.Kind != LogKind.Log);
    }
}
