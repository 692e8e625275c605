/*
 * Checks the hit flash and the outline through the values of the materials that the body is drawn
 * with. The body has three slots: its own material at 0, the flash at 1 and the outline at 2.
 * Tests start an effect, run frames of 0.05 s and read the slots through Drawn, so a change in the
 * order of the materials breaks them all.
 */
using Stage;
using VQ.Character;

namespace Client.Tests;

public sealed class HitFlashTests : FighterTest
{
    private readonly Effect effect;

    public HitFlashTests()
        : base(0.05f) => effect = NewFighter().GetComponent<Effect>()!;

    private SceneMaterial Drawn(int index) => effect.GetComponentInChildren<SkinnedRenderer>()!.Materials[index]!;

    private (Color, float, float) Outline => (Drawn(2).Color, Drawn(2).GetFloat("_qd"), Drawn(2).GetFloat("_fresnel"));

    [Fact]
    public void A_second_hit_restarts_the_flash()
    {
        Assert.Same(Drawn(0), effect.MainMaterials[0]);
        ActionProcess.PlayHurtEffect(effect.Node);
        Frames(2);
        ActionProcess.PlayHurtEffect(effect.Node);
        // This is 0.25 s after the first hit and 0.15 s after the second. The flash is over 0.25 s
        // after a hit, as the next check shows, so it is still on here thanks to the restart.
        Frames(3);
        Assert.Equal(0.5f, Drawn(1).GetFloat("_qd"));
        Frames(2);
        Assert.Equal(0f, Drawn(1).GetFloat("_qd"));
    }

    [Fact]
    public void A_character_that_is_cloned_while_it_flashes_does_not_pass_the_flash_on()
    {
        ActionProcess.PlayHurtEffect(effect.Node);
        SkinnedRenderer clone = StageObject.Instantiate(effect).GetComponentInChildren<SkinnedRenderer>()!;
        // The clone is made in mid-flash and must start at rest, while the figure it came from
        // goes on flashing.
        Assert.All(clone.SharedMaterials, material => Assert.Equal(0f, material!.GetFloat("_qd")));
        Assert.Equal(0.5f, Drawn(1).GetFloat("_qd"));
    }

    [Theory]
    [InlineData(true, 0f, 1f)]
    [InlineData(false, 0.2f, 0f)]
    public void A_flash_without_a_duration_or_a_transition_stays_on(bool isTransition, float duration, float red)
    {
        effect.HurtFlashWhite!.Handle(Color.Red, isTransition, duration);
        Frames(20);
        // A whole second has passed. The colour is taken over with a transition, even one of no
        // length, and without one the red stays 0.
        Assert.Equal((0.5f, red), (Drawn(1).GetFloat("_qd"), Drawn(1).Color.R));
    }

    [Fact]
    public void An_outline_closes_only_with_another_colour_or_at_the_end_of_its_transition()
    {
        effect.Outline(Color.Red, 2, false, false, 0);
        // Closing with the colour already shown is ignored, so the width of 3 does not arrive.
        // Closing with blue does take effect.
        effect.Outline(Color.Red, 3, true, false, 0);
        Assert.Equal((Color.Red, 1f, 2f), Outline);
        effect.Outline(Color.Blue, 3, true, false, 0);
        Assert.Equal((Color.Blue, 0f, 3f), Outline);

        effect.Outline(Color.Red, 2, false, true, 0.2f);
        Frames(2);
        // Green goes from 0 in red to 1 in white, so a value between shows the transition under
        // way after 0.1 of its 0.2 s.
        Assert.InRange(Drawn(2).Color.G, 0.1f, 0.9f);
        Frames(3);
        Assert.Equal((Color.White, 0f, 4f), Outline);
    }

    [Fact]
    public void Nothing_is_appended_for_a_missing_asset_and_a_negative_duration_is_refused()
    {
        SkinnedRenderer body = effect.GetComponentInChildren<SkinnedRenderer>()!;
        Assert.True(ActionProcess.AddMaterial(body, "Missing") == null);
        Assert.Equal(3, body.SharedMaterials.Length);
        var error = Assert.ThrowsAny<Exception>(() => ActionProcess.PlayHurtEffect(effect, Color.Red, -1));
        // Any exception type is accepted, so the exact message is what identifies the refusal.
        Assert.Equal("持续时间不能小于0", error.Message);
    }
}
