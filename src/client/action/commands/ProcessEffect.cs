using static SkillEditor.ActionEnum;

/// <summary>Shows an effect object. For now it only takes up its time, and has no object.</summary>
public sealed class ProcessEffect : ProcessBase
{
    private SceneObject? effectObject;

    public SceneObject? GetEffectObject() => effectObject;

    /// <summary>The ID by which other commands of the action find this effect.</summary>
    public ControlObjectIdE GetControlID() => (ControlObjectIdE)commandInfo.m_EffectControlObjectId;

    public bool EffectStayInWorld() => !commandInfo.m_EffectStayInLocalSpace;

    public override void Reset()
    {
        effectObject = null;
        base.Reset();
    }

    public override void StoreProcess() => Pools.processEffectPool.Recycle(this);
}
