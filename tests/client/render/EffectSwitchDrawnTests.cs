using OrxPostProcess;
using Stage;
using Stage.Graphics;

namespace Client.Tests;

/// <summary>Every effect on the sample's town, with time standing still so that frames can be compared.</summary>
public class EffectSwitchDrawnTests() : EffectTest((256, 144))
{
    /// <summary>Objects with lower ids are those of earlier tests, which wait for the garbage collector.</summary>
    private readonly int firstId = new PhysicsMaterial().InstanceId;

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Each_effect_gives_the_picture_back_and_leaks_nothing_across_a_resize_and_a_scene_change(
        bool multisampled
    )
    {
        Host.Graphics.Pipeline.FiltersEdges = !multisampled;

        // The first round compiles the effects' shaders and makes what is kept for good, such as the menu's buffer.
        OpenTown();
        SwitchAllOnAndOff();
        int objects = SettledObjectCount();

        OpenTown();
        Host.Graphics.Resize(200, 150);
        SwitchAllOnAndOff();
        Host.Graphics.Resize(256, 144);
        Assert.Equal(objects, SettledObjectCount());
        Assert.DoesNotContain(Log, line => line.Kind != LogKind.Log);
    }

    [Fact]
    public void An_effect_that_is_off_costs_no_draw_neither_before_nor_after_it_was_on()
    {
        const int finalDraw = 1; // the scene is empty
        Eye.Node.EulerAngles = new(7, 8, 0);
        EffectGallery.AddSun(Eye);
        Assert.Equal(finalDraw, Draws());

        foreach (var (name, switchOn) in EffectGallery.Effects)
        {
            VolumeComponent effect = switchOn(Profile);
            int added = Draws() - finalDraw;
            Assert.True(effect is CompositeEffect ? added == 0 : added > 0, $"{name} adds {added} draws");
            effect.Active = false;
            Assert.Equal((name, finalDraw), (name, Draws()));
        }
    }

    private int Draws()
    {
        Frames(1);
        return Host.Graphics.Stats.Draws;
    }

    private void OpenTown()
    {
        Time.Scale = 1f;
        Eye = EffectGallery.OpenTown(Host);
        Frames(1);
        Time.Scale = 0f;
    }

    private void SwitchAllOnAndOff()
    {
        Frames(1);
        Color32[] plain = Shot().GetPixels32();
        foreach (var (name, switchOn) in EffectGallery.Effects)
        {
            VolumeComponent effect = switchOn(Profile);
            Assert.True(Shot().GetPixels32().SequenceEqual(plain) == (name == "menu blur"), $"{name} switched on");
            effect.Active = false;
            Assert.True(Shot().GetPixels32().SequenceEqual(plain), $"{name} switched off");
        }
    }

    /// <summary>
    /// Waits until idle exposure atlases (15 seconds) and pooled targets (60 frames) have been released.
    /// </summary>
    private int SettledObjectCount()
    {
        foreach (
            Texture2D ring in PackagedResources.FindAll(typeof(Texture2D)).Where(texture => texture.Name == "Ring")
        )
            StageObject.DestroyNow(ring);
        Time.Scale = 15f;
        Frames(65);
        Assert.DoesNotContain(
            PackagedResources.FindAll(typeof(RenderTexture)),
            atlas => atlas.InstanceId > firstId && atlas.Name.StartsWith("Auto Exposure")
        );
        return Host.Graphics.GpuObjectCount;
    }
}
