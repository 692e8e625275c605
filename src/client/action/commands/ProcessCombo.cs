/// <summary>The window for a combo input. It reports the first input of the skill's key to the scripts.</summary>
public sealed class ProcessCombo : ProcessBase
{
    private bool IsRun = true;

    public override void Update()
    {
        if (!IsRun || !ActionProcess.GetComoTriggerEvent(skillId))
            return;
        IsRun = false;
        actionProcess.ComboMomentHandle(skillId);
    }

    public override void Reset()
    {
        IsRun = true;
        base.Reset();
    }

    public override void StoreProcess() => Pools.processComboPool.Recycle(this);
}
