/// <summary>The window in which another skill may be used. It asks the scripts each frame until they say yes.</summary>
public sealed class ProcessCanUseSkill : ProcessBase
{
    private bool IsRun = true;

    public override void Update()
    {
        if (IsRun && actionProcess.CanUseSkill(skillId))
            IsRun = false;
    }

    public override void End() => actionProcess.CanUseSkillEnd(skillId);

    public override void Reset()
    {
        IsRun = true;
        base.Reset();
    }

    public override void StoreProcess() => Pools.processCanUseSkillPool.Recycle(this);
}
