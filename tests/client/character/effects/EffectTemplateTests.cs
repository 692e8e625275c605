/*
 * Checks the small components that sit on effect templates: scaling, trigger, delayed start,
 * brightness, distortion, spot lights and sub-emitters. The tests build an object or spawn a
 * template from the yard, change a setting or run a few frames of 0.1 s, and read the state of the
 * objects rather than a picture. Several expect a change within the call itself, so where no frame
 * is run in between, that is part of the check.
 */
using Distortion;
using Stage;
using Stage.Content;

namespace Client.Tests;

public sealed class EffectTemplateTests : FighterTest
{
    private static SceneObject Spawn(string name) =>
        StageObject.Instantiate(PackagedResources.Load<SceneObject>("yard/" + name)!);

    [Fact]
    public void Scaling_compounds_and_only_the_last_factor_is_undone()
    {
        SceneObject root = new();
        SceneObject embers = Spawn("Embers");
        embers.Node.SetParent(root.Node);
        ParticalScale scale = root.AddComponent<ParticalScale>();
        scale.m_scale = new(3, 3, 3);
        Frames(1);
        ParticleSystem system = embers.GetComponent<ParticleSystem>()!;
        // Stopped on purpose: the emitting state found below then proves that the new scale
        // restarted the system, and the count of 0 that it starts empty.
        system.Stop();
        // The factor multiplies what is already there: 3 * 2 = 6 for x and y, 3 * 0 = 0 for z.
        // Destroying the component divides by the last factor, 6 / 2 = 3, while z stays 0 because
        // a zero factor cannot be undone.
        scale.Scale = new(2, 2, 0);
        Assert.Equal((new Vector3(6, 6, 0), new Vector3(6, 6, 0)), (root.Node.LocalScale, embers.Node.LocalScale));
        Assert.Equal((ParticleScaling.Local, true, 0), (system.Main.Scaling, system.IsEmitting, system.ParticleCount));
        StageObject.DestroyNow(scale);
        Assert.Equal(new(3, 3, 0), embers.Node.LocalScale);

        root.AddComponent<ParticalScale>();
        Frames(1);
        // Here the children go together with the component, and its clean-up must cope with that
        // without logging an error.
        StageObject.DestroyNow(root);
        Frames(1);
        Assert.Empty(Errors);
    }

    [Fact]
    public void A_trigger_switches_its_effects_as_the_target_enters_and_leaves()
    {
        SceneObject effect = new();
        SceneNode hero = NewNode(default);
        // The empty entry checks that gaps in the array are passed over.
        NewNode(new(20, 0, 0)).Owner.AddComponent<ParticleTrigger>().m_PsRootArray = [null, effect];
        ParticleTrigger.Init(hero);
        bool ShowsAt(float x, float y)
        {
            hero.Position = new(x, y, 0);
            Frames(1);
            return effect.ActiveSelf;
        }

        // The trigger is at x = 20. The first position is far outside, but the effect stays on as
        // the hero has not entered yet. An offset of 5 is inside and 6 is outside, on each axis by
        // itself: (25, 5) is about 7.1 away and still counts, so the area is a box and not a
        // circle.
        Assert.Equal(
            [true, true, false, true, false],
            [ShowsAt(1, 0), ShowsAt(15, 0), ShowsAt(14, 0), ShowsAt(25, 5), ShowsAt(20, 6)]
        );
        // The target is shared by the triggers. Destroying an unrelated one clears it, so the hero
        // no longer switches the effect on even at its centre.
        StageObject.DestroyNow(new SceneObject().AddComponent<ParticleTrigger>());
        Assert.False(ShowsAt(20, 0));
    }

    [Fact]
    public void A_delay_holds_back_the_children_and_starts_again_with_each_switch_on()
    {
        SceneObject late = Spawn("Late");
        ParticleSystem[] systems = late.GetComponentsInChildren<ParticleSystem>();
        Animator animator = late.GetComponentInChildren<Animator>()!;
        Frames(4);
        Assert.Equal((0, false), (systems.Sum(system => system.ParticleCount), animator.Enabled));
        late.SetActive(false);
        late.SetActive(true);
        // By now 0.8 s have passed since the spawn but 0.4 s since the switch. A delay that did
        // not start again would be over, as two more frames, 0.6 s, are enough to end it.
        Frames(4);
        Assert.Equal((0, false), (systems.Sum(system => system.ParticleCount), animator.Enabled));
        Frames(2);
        Assert.Equal([true, false], systems.Select(system => system.ParticleCount > 0));
        Assert.True(animator.Enabled);
    }

    [Fact]
    public void Brightness_and_distortion_share_the_renderers_block_and_the_distortion_unregisters()
    {
        SceneObject wave = Spawn("Wave");
        ParticleRenderer renderer = wave.GetComponent<ParticleRenderer>()!;
        ParticleCustomData data = wave.GetComponent<ParticleSystem>()!.CustomData;
        // With the custom data off the brightness falls back to 1, and it is written as soon as
        // the component is added.
        data.Enabled = false;
        data.SetVector(ParticleStream.Custom1, 0, 2.5f);
        ParticleHDR glow = wave.AddComponent<ParticleHDR>();
        Assert.Equal(1f, BlockOf(renderer).GetFloat("_LightFactor"));
        data.Enabled = true;
        glow.SetValue();

        Assert.Equal(2.5f, BlockOf(renderer).GetFloat("_LightFactor"));
        // The distortion's values must survive the write of the brightness into the same block, so
        // they are read after SetValue.
        Assert.Equal(new(0.4f, 0.001f, 0.001f, 0), BlockOf(renderer).GetVector("_DistortionParam"));
        Assert.Equal("Distortion Mask", BlockOf(renderer).GetTexture("_DistortionMask")!.Name);
        StageObject.DestroyNow(wave);
        Assert.Empty(DistortionManager.Instance.ListDistortion);
    }

    [Fact]
    public void Sub_emitters_follow_their_controller_and_the_spot_lights_the_state()
    {
        ShowControl show = new SceneObject().AddComponent<ShowControl>();
        (show.SpotLight1, show.SpotLight2, show.ChaAnimator) = (new(), new(), NewFighter().m_Animator);
        Frames(1);
        Assert.Equal((true, false), (show.SpotLight1.ActiveSelf, show.SpotLight2.ActiveSelf));
        show.ChaAnimator!.Play("Show");
        Frames(2);
        Assert.Equal((false, true), (show.SpotLight1.ActiveSelf, show.SpotLight2.ActiveSelf));

        SubEmitterController emitters = new SceneObject().AddComponent<SubEmitterController>();
        emitters.SubEmitterEffects = [null, show.Owner];
        // The switch reaches the listed effects within the setter, as no frame runs before the
        // check, and the empty entry is skipped. The object of the show control merely serves as
        // something to switch.
        emitters.Enabled = false;
        Assert.False(show.Owner.ActiveSelf);
        emitters.Enabled = true;
        Assert.True(show.Owner.ActiveSelf);
    }
}
