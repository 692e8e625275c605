/*
 * Drives the animation classes from Lua, in the bound state that ApiTest provides. One test builds
 * a clip in script and checks where it moves an object; the other calls an animator that has
 * nothing to play, where the Lua asserts are the check.
 */
using Stage;

namespace Scripts.Tests;

public sealed class AnimationClassTests : ApiTest
{
    [Fact]
    public void A_script_builds_a_clip_and_plays_it_through_the_states_of_a_player()
    {
        // The curve is made here and handed to the script as a global.
        State["rise"] = AnimationCurve.Linear(0, 0, 1, 10);
        State.DoString(
            """
            door = Stage.SceneObject.New('door')
            local player, clip = door:AddComponent(require 'Stage.AnimationPlayer'), require('Stage.AnimationClip').New()
            clip:SetCurve('', Stage.SceneNode, 'LocalPosition.Y', rise)
            clip.Wrap = Stage.AnimationWrap.Loop
            player:AddClip(clip, 'open')
            assert(player.this['open'] == player:get_Item('open') and player.this['shut'] == nil)
            player.this['open'].Speed = 2
            player.Culling = Stage.AnimatorCulling.CullCompletely
            assert(player:Play('open', Stage.AnimationPlay.StopAll) and player:IsPlaying('open'))
            """
        );
        Frames(30);
        // Thirty frames of 0.02 s at speed 2 make 1.2 s of a clip 1 s long. Looping brings that to
        // 0.2 s, where the curve from 0 to 10 stands at 2.
        Assert.Equal(2, SceneObject.Find("door")!.Node.Position.Y, 0.001f);
    }

    /// <summary>
    /// The value 0/0 is NaN, and layer 3 does not exist here; neither may raise an error, and the
    /// state that comes back has hash 0.
    /// </summary>
    [Fact]
    public void An_animator_takes_names_or_hashes_and_ignores_what_it_does_not_have() =>
        State.DoString(
            """
            local animator = Stage.SceneObject.New('hero'):AddComponent(Stage.Animator)
            local run = Stage.Animator.StringToHash('Run')
            animator:Play('Run') animator:Play(run, 0, 0.5) animator:CrossFade(run, 0.1) animator:SetFloat('Speed', 0/0)
            animator:SetIKPositionWeight(Stage.IkGoal.LeftHand, 0.5)
            animator:Rebind() animator:Update(1)
            local state = animator:GetCurrentAnimatorStateInfo(3)
            assert(state.ShortNameHash == 0 and not state:IsName('Run') and not animator:HasState(0, run))
            """
        );
}
