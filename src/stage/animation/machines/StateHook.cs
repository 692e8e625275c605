using Stage.Animation;

namespace Stage;

/// <summary>
/// The base class of code that is attached to a state or a layer. Each running state machine has its own shallow copy.
/// Callbacks run after the pose is written. Each has a second form that also gets the state machine, which matters when
/// that runs in a clip graph; by default the second form calls the first.
/// </summary>
[Serializable]
public abstract class StateHook
{
    public virtual void WhenStateEntered(Animator animator, AnimatorStateInfo state, int layer) { }

    public virtual void WhenStateEntered(Animator animator, AnimatorStateInfo state, int layer, StateMachine machine) =>
        WhenStateEntered(animator, state, layer);

    /// <summary>Called in every update of a state except those in which it is entered or exited.</summary>
    public virtual void WhenStateUpdated(Animator animator, AnimatorStateInfo state, int layer) { }

    public virtual void WhenStateUpdated(Animator animator, AnimatorStateInfo state, int layer, StateMachine machine) =>
        WhenStateUpdated(animator, state, layer);

    public virtual void WhenStateExited(Animator animator, AnimatorStateInfo state, int layer) { }

    public virtual void WhenStateExited(Animator animator, AnimatorStateInfo state, int layer, StateMachine machine) =>
        WhenStateExited(animator, state, layer);

    /// <summary>Called in every update, when <see cref="Animator.DeltaPosition"/> holds the new root motion.</summary>
    public virtual void WhenStateMoved(Animator animator, AnimatorStateInfo state, int layer) { }

    public virtual void WhenStateMoved(Animator animator, AnimatorStateInfo state, int layer, StateMachine machine) =>
        WhenStateMoved(animator, state, layer);

    /// <summary>Called on layers with an IK pass, just before the limbs are moved to their goals.</summary>
    public virtual void WhenStateIk(Animator animator, AnimatorStateInfo state, int layer) { }

    public virtual void WhenStateIk(Animator animator, AnimatorStateInfo state, int layer, StateMachine machine) =>
        WhenStateIk(animator, state, layer);

    /// <summary>Called on the hooks of a layer in its first update, with the hash of the layer's name.</summary>
    public virtual void WhenMachineEntered(Animator animator, int pathHash) { }

    public virtual void WhenMachineEntered(Animator animator, int pathHash, StateMachine machine) =>
        WhenMachineEntered(animator, pathHash);

    /// <summary>Called on the hooks of a layer when its state machine is reset, replaced or destroyed.</summary>
    public virtual void WhenMachineExited(Animator animator, int pathHash) { }

    public virtual void WhenMachineExited(Animator animator, int pathHash, StateMachine machine) =>
        WhenMachineExited(animator, pathHash);

    internal StateHook Copy() => (StateHook)MemberwiseClone();
}
