/*
 * Checks when an animator calls the hooks attached to its states and layers. The controller asset
 * Hooked gives each of its two states a StateRecorder and its layer a LayerRecorder, and these
 * send a short mark for each call to the animator's object. The tests drive the animator frame by
 * frame and compare the collected Events, a text of marks separated by spaces, with the expected
 * order.
 */
using Stage.Animation;

namespace Stage.Tests;

public sealed class StateHookTests() : AnimationTest(("Hooked.asset.json", Hooked))
{
    private const string Hooked = """
        { "class": "AnimatorController", "Layers": [{ "IkPass": true, "Behaviours": [{ "class": "LayerRecorder" }],
          "States": [
            { "Name": "A", "Clip": "Ten", "Behaviours": [{ "class": "StateRecorder", "Label": "a" }] },
            { "Name": "B", "Clip": "Twenty", "Behaviours": [{ "class": "StateRecorder", "Label": "b" }] } ] }] }
        """;

    [Fact]
    public void Hooks_are_called_in_both_forms_from_entry_to_exit()
    {
        Animator animator = AddAnimator("Hooked");
        Frames(1);
        animator.CrossFadeInFixedTime("B", 0.15f);
        Frames(2);
        animator.Controller = null;

        // The first frame ends with a.ik. A state gets no update in the frame in which it is
        // entered, only move and ik, so b.update first appears in the third frame. During the fade
        // both states are called, the one being left first. Taking the controller away exits the
        // current state before its machine.
        Assert.Equal("begin +a a.move a.ik +b a.update a.move a.ik b.move b.ik -a b.update b.move b.ik -b end", Events);
    }

    [Fact]
    public void A_state_that_a_second_fade_cuts_short_is_left_too()
    {
        Animator animator = AddAnimator("Hooked");
        Frames(1);
        foreach (string state in new[] { "B", "A" })
        {
            animator.CrossFadeInFixedTime(state, 0.15f);
            Frames(1);
        }
        Frames(5);
        // Only entries and exits are kept. The second fade interrupts the first, so A's first
        // visit has to end before A is entered again, and B is left once when the second fade is
        // over.
        Assert.Equal(["+a", "+b", "-a", "+a", "-b"], Events.Split(' ').Where(heard => heard[0] is '+' or '-'));
    }

    /// <summary>
    /// Both animators use the same asset, so hooks shared through it would mix up the state that
    /// they keep for each animator.
    /// </summary>
    [Fact]
    public void Each_animator_has_its_own_hooks() =>
        Assert.NotSame(
            AddAnimator("Hooked").GetBehaviour(typeof(StateRecorder)),
            AddAnimator("Hooked").GetBehaviour(typeof(StateRecorder))
        );
}

/// <summary>
/// Enter, update and move are overridden in the form without a StateMachine, ik and exit in the
/// form with one. Together they show that the animator calls both overloads.
/// </summary>
[Serializable]
internal sealed class StateRecorder : StateHook
{
    /// <summary>
    /// Filled from the asset, with a different text for each state, so that the marks of A and B
    /// can be told apart.
    /// </summary>
    public string Label = "";

    public override void WhenStateEntered(Animator animator, AnimatorStateInfo state, int layer) =>
        animator.SendMessage("Mark", "+" + Label);

    public override void WhenStateUpdated(Animator animator, AnimatorStateInfo state, int layer) =>
        animator.SendMessage("Mark", Label + ".update");

    public override void WhenStateMoved(Animator animator, AnimatorStateInfo state, int layer) =>
        animator.SendMessage("Mark", Label + ".move");

    public override void WhenStateIk(Animator animator, AnimatorStateInfo state, int layer, StateMachine machine) =>
        animator.SendMessage("Mark", Label + ".ik");

    public override void WhenStateExited(Animator animator, AnimatorStateInfo state, int layer, StateMachine machine) =>
        animator.SendMessage("Mark", "-" + Label);
}

[Serializable]
internal sealed class LayerRecorder : StateHook
{
    public override void WhenMachineEntered(Animator animator, int pathHash) => animator.SendMessage("Mark", "begin");

    public override void WhenMachineExited(Animator animator, int pathHash) => animator.SendMessage("Mark", "end");
}
