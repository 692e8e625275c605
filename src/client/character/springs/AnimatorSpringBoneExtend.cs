using Ribbon;

/// <summary>Freezes a character's spring bones during a state, as far as their managers allow it.</summary>
public class AnimatorSpringBoneExtend : StateHook
{
    public override void WhenStateEntered(Animator animator, AnimatorStateInfo state, int layer)
    {
        foreach (SpringManagerExtend manager in Controlled(animator))
            manager.AnimatorSetFalse();
    }

    public override void WhenStateExited(Animator animator, AnimatorStateInfo state, int layer)
    {
        foreach (SpringManagerExtend manager in Controlled(animator))
            manager.AnimatorSetTrue();
    }

    private static IEnumerable<SpringManagerExtend> Controlled(Animator animator) =>
        animator.GetComponentsInChildren<SpringManagerExtend>(true).Where(manager => manager.isControlByAnimator);
}
