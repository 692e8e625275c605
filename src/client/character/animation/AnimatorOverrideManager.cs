/// <summary>
/// Wraps the state machine of the object's animator at the start, so that its clips can be replaced by loose clips of
/// the same names. A name that loads nothing brings the original back.
/// </summary>
public class AnimatorOverrideManager : ScriptComponent
{
    private Animator? m_Animator;
    private AnimatorOverrideController? m_OverrideController;

    public bool NotReady() => m_Animator == null || m_Animator.Controller == null || m_OverrideController == null;

    public void SetOverrideAnimationClip(List<string> names) => names.ForEach(SetOverrideAnimationClip);

    public void SetOverrideAnimationClip(string name)
    {
        if (!NotReady())
            m_OverrideController![name] = GetAnimationClip(name);
    }

    public AnimationClip? GetAnimationClip(string? name) =>
        AnimatorOverrideCacheManager.Instance.GetAnimationClip(name);

    protected override void WhenStarted()
    {
        m_Animator = GetComponent<Animator>();
        if (m_Animator != null && m_Animator.Controller != null)
            m_Animator.Controller = m_OverrideController = new(m_Animator.Controller);
    }

    protected override void WhenDestroyed()
    {
        // An animator that outlives this component goes on playing the overrides.
        if (Owner.IsDoomed)
            Destroy(m_OverrideController);
    }
}
