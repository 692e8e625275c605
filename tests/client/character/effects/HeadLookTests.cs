/*
 * Checks how a figure's head turns towards a target, by comparing the direction of the head bone
 * with an expected pair of angles. The constructor sets up figure, target and layer report; a test
 * then aims the target, runs frames of 0.1 s and asserts the angles. The expected numbers follow
 * from one rule: a frame covers 0.3 of the angle that remains, so a turn to 50 degrees stands at
 * 15 after the first frame.
 */
using Stage;

namespace Client.Tests;

/// <summary>The figure stands turned by 90 degrees, and its idle clip has no track for the head.</summary>
public sealed class HeadLookTests : FighterTest
{
    /// <summary>
    /// Lets a test choose the layer that the figure's controller takes to be active.
    /// </summary>
    private sealed class LayerReport : ScriptComponent, IPlayableLayerGetter
    {
        public EActiveLayerIndex layerIndex { get; set; }
    }

    private readonly CharacterEffectController fighter;
    private readonly LayerReport report;
    private readonly SceneNode target;

    public HeadLookTests()
    {
        fighter = NewFighter();
        target = NewNode(default);
        fighter.Node.Rotation = Quaternion.Euler(0, 90, 0);
        // Thirty frames, long enough for a turn to finish before the head holds still.
        fighter.m_FadeTime = 3;
        report = fighter.Owner.AddComponent<LayerReport>();
        fighter.SetLookAtTarget(target);
        fighter.EnableHeadLookAtPosition(true);
    }

    /// <summary>
    /// Angles are relative to the figure, so the turn by 90 degrees also reveals a look computed in
    /// world axes.
    /// </summary>
    private Vector3 Direction(float right, float down) =>
        fighter.Node.Rotation * Quaternion.Euler(down, right, 0) * Vector3.Forward;

    private void Aim(float right, float down) =>
        target.Position = fighter.m_HeadBone!.Position + Direction(right, down) * 4;

    private void AssertLooks(float right, float down) =>
        Assert.Equal(0, Vector3.Angle(Direction(right, down), fighter.m_HeadBone!.Rotation * Vector3.Forward), 0.2f);

    [Theory]
    [InlineData(60, 20, true)]
    [InlineData(-39, -9, true)]
    [InlineData(72, 0, false)]
    [InlineData(-42, 0, false)]
    [InlineData(0, 27, false)]
    [InlineData(0, -12, false)]
    public void The_head_follows_within_its_limits_and_returns_to_neutral_beyond(float right, float down, bool follows)
    {
        // In the angles used here, a positive turn is held against the left limit of 70 and a
        // negative one against the right limit of 40. So 60 follows and 72 does not, -39 follows
        // and -42 does not.
        fighter.m_HeadLookDataArray = [new("Idle", right: 40, left: 70, down: 25, up: 10)];
        // The head is turned first, so that neutral has to be reached by a real return.
        Aim(20, 5);
        Frames(10);
        Aim(right, down);
        Frames(60);
        AssertLooks(follows ? right : 0, follows ? down : 0);
    }

    [Fact]
    public void The_head_holds_its_turn_once_the_fade_time_is_over()
    {
        fighter.m_FadeTime = 0.15f;
        Aim(50, 0);
        Frames(20);
        // A fade time of 0.15 s admits two frames, after which 0.7 * 0.7 = 0.49 of the way is
        // still open: 50 * 0.51 = 25.5. Switching off gives two more frames back towards neutral,
        // to about 12.5.
        AssertLooks(50 * (1 - 0.7f * 0.7f), 0);
        fighter.EnableHeadLookAtPosition(false);
        Frames(20);
        AssertLooks(50 * (1 - 0.7f * 0.7f) * 0.7f * 0.7f, 0);
    }

    [Fact]
    public void Only_listed_states_of_the_base_layer_turn_the_head_and_each_starts_from_neutral()
    {
        Aim(50, 0);
        Frames(30);
        report.layerIndex = EActiveLayerIndex.MixUpAndDown;
        Frames(1);
        AssertLooks(0, 0);
        report.layerIndex = EActiveLayerIndex.Base;
        // Coming back to the base layer resumes the full turn at once, whereas a new state, as
        // below, begins again with 15.
        Frames(1);
        AssertLooks(50, 0);

        fighter.m_Animator!.Play("MountIdle");
        Frames(1);
        AssertLooks(15, 0);
        fighter.m_Animator.Play("Show");
        Frames(30);
        AssertLooks(0, 0);
    }

    [Fact]
    public void A_character_that_is_switched_on_again_starts_its_turn_from_neutral()
    {
        Aim(50, 0);
        Frames(30);
        // No frame runs between the two switches, so the reset must come from the switching
        // itself.
        fighter.Enabled = false;
        fighter.Enabled = true;
        Frames(1);
        AssertLooks(15, 0);
    }

    [Fact]
    public void A_missing_head_bone_is_reported()
    {
        fighter.Name = "Ida";
        fighter.m_HeadBone = null;
        fighter.SetLookAtTarget(target);
        Frames(2);
        // Two frames pass but one error is expected, so the report must not repeat in each frame.
        Assert.Equal(["Ida[HeadLook HeadBone] is missing !!!"], Errors);
    }
}
