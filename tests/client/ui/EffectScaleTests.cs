/*
 * Checks what a scaling effect below two masks does to a particle system's size and to its
 * renderer's material. The constructor builds the scene and steps one second, so that particles
 * exist before a test starts. The tests then change the effect and step frames before they look at
 * the result.
 */
using Stage;
using Stage.UI;

namespace Client.Tests;

/// <summary>A particle effect inside two nested masks.</summary>
public sealed class EffectScaleTests : ControlTest
{
    private readonly SceneMaterial plain = new(
        new Shader("#pragma shader \"Plain\"\n#pragma pass Forward\n", "plain.glsl")
    );
    private readonly UIEffectScale effect;
    private readonly ParticleSystem system;
    private readonly Renderer renderer;

    public EffectScaleTests()
    {
        SceneObject parent = Canvas.Owner;
        // Each turn makes the new mask the parent for the next, so the masks are nested. Two
        // levels give the stencil reference 3 that is asserted below, binary 11.
        for (int depth = 0; depth < 2; depth++)
            parent = Box<Image>("mask", parent, 0, 0, 100, 100).Owner.AddComponent<Mask>().Owner;
        effect = Control<UIEffectScale>(parent, 0, 0, 10, 10, ("order", 7), ("Maskable", true));
        system = Box<ParticleSystem>("sparks", effect.Owner, 0, 0, 10, 10);
        system.Main.SizeMultiplier = 3f;
        renderer = system.GetComponent<ParticleRenderer>()!;
        renderer.SharedMaterial = plain;
        Wait(1f);
    }

    [Fact]
    public void Only_a_new_scale_restarts_the_effect_and_it_survives_reopening()
    {
        effect.Scale = 2f;
        Frames(1);
        // The authored size 3 times the scale 2 gives 6. The count of zero shows the restart, and
        // 7 is the authored order.
        Assert.Equal((6f, 0, 7), (system.Main.SizeMultiplier, system.ParticleCount, renderer.SortingOrder));
        Wait(0.55f);
        // Setting the same scale again must not restart the system, or the particles gathered
        // during the wait would be gone.
        effect.Scale = 2f;
        Frames(1);
        Assert.True(system.ParticleCount >= 5);

        effect.Owner.SetActive(false);
        Assert.Equal(3f, system.Main.SizeMultiplier);
        effect.Owner.SetActive(true);
        Frames(1);
        Assert.Equal((6f, 3), (system.Main.SizeMultiplier, renderer.SharedMaterial!.Stencil!.Value.Reference));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void One_stencil_variant_is_used_and_then_released(bool byDisabling)
    {
        SceneMaterial variant = renderer.SharedMaterial!;
        effect.Dirty = true;
        effect.ForceUpdate();
        Assert.Same(variant, renderer.SharedMaterial);

        system.Emission.Enabled = false;
        if (byDisabling)
            effect.Enabled = false;
        else
            effect.Maskable = false;
        Frames(1);
        Assert.Same(plain, renderer.SharedMaterial);
        // The local still holds its reference, so being equal to null means that the material was
        // destroyed.
        Assert.True(variant == null);
    }
}
