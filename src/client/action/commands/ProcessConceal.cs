using static SkillEditor.ActionEnum;

/// <summary>Hides or shows weapons or the body for its duration. The weapons are left to the scripts.</summary>
public sealed class ProcessConceal : ProcessBase
{
    /// <summary>Whether the start has switched the body, and nothing has switched it back yet.</summary>
    private bool hasSwitchedBody;

    private ConcealModeE Mode => (ConcealModeE)commandInfo.m_HiddenWeaponMode;
    private bool Shows => (ConcealTypeE)commandInfo.m_HiddenOrShow != ConcealTypeE.Conceal;

    public override void Start()
    {
        hasSwitchedBody = Mode == ConcealModeE.ACTOR;
        if (hasSwitchedBody)
            ShowBody(Shows);
        Notify(Shows);
    }

    public override void End()
    {
        if (RestoreBody() && !Shows && transform != null && transform.Owner.TryGetComponent(out Animator? animator))
            animator.ApplyBuiltinRootMotion();
        Notify(!Shows);
    }

    public override void Reset()
    {
        RestoreBody(); // A broken action skips End.
        base.Reset();
    }

    public override void StoreProcess() => Pools.processConcealPool.Recycle(this);

    private bool RestoreBody()
    {
        if (!hasSwitchedBody)
            return false;
        hasSwitchedBody = false;
        ShowBody(!Shows);
        return true;
    }

    private void ShowBody(bool shown)
    {
        if (transform == null)
            return;
        foreach (SkinnedRenderer skin in transform.GetComponentsInChildren<SkinnedRenderer>())
            skin.Enabled = shown;
    }

    private void Notify(bool shown)
    {
        if (shown)
            actionProcess.ShowWeaponHandle(skillId, Mode);
        else
            actionProcess.HiddenWeaponHandle(skillId, Mode);
    }
}
