/*
 * Throws a NotImplementedException from each override, so that a callback shows itself by its
 * exception. The overrides come in pairs, one with and one without the state machine as last
 * argument, for entering, updating, leaving, moving and IK of a state, and for entering and
 * leaving a machine. They share no state and do not call each other or the base class. All
 * exceptions carry the same default message, so only the stack trace tells which callback ran.
 */
using Stage.Animation;

/// <summary>A state hook whose every callback fails, so that the log shows which ones an animator calls.</summary>
public class TestStateMachineHook : StateHook
{
    public override void WhenStateEntered(Animator animator, AnimatorStateInfo state, int layer) =>
        throw new NotImplementedException();

    /// <summary>
    /// Differs from the overload above only in its parameters, so look at the parameter types in
    /// the stack trace to tell the two apart.
    /// </summary>
    public override void WhenStateEntered(
        Animator animator,
        AnimatorStateInfo state,
        int layer,
        StateMachine machine
    ) => throw new NotImplementedException();

    public override void WhenStateUpdated(Animator animator, AnimatorStateInfo state, int layer) =>
        throw new NotImplementedException();

    public override void WhenStateUpdated(
        Animator animator,
        AnimatorStateInfo state,
        int layer,
        StateMachine machine
    ) => throw new NotImplementedException();

    public override void WhenStateExited(Animator animator, AnimatorStateInfo state, int layer) =>
        throw new NotImplementedException();

    public override void WhenStateExited(Animator animator, AnimatorStateInfo state, int layer, StateMachine machine) =>
        throw new NotImplementedException();

    public override void WhenStateMoved(Animator animator, AnimatorStateInfo state, int layer) =>
        throw new NotImplementedException();

    public override void WhenStateMoved(Animator animator, AnimatorStateInfo state, int layer, StateMachine machine) =>
        throw new NotImplementedException();

    public override void WhenStateIk(Animator animator, AnimatorStateInfo state, int layer) =>
        throw new NotImplementedException();

    public override void WhenStateIk(Animator animator, AnimatorStateInfo state, int layer, StateMachine machine) =>
        throw new NotImplementedException();

    /// <summary>
    /// The machine callbacks get a path hash in place of the state info and the layer.
    /// </summary>
    public override void WhenMachineEntered(Animator animator, int pathHash) => throw new NotImplementedException();

    public override void WhenMachineEntered(Animator animator, int pathHash, StateMachine machine) =>
        throw new NotImplementedException();

    public override void WhenMachineExited(Animator animator, int pathHash) => throw new NotImplementedException();

    public override void WhenMachineExited(Animator animator, int pathHash, StateMachine machine) =>
        throw new NotImplementedException();
}
