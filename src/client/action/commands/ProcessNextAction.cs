/// <summary>
/// Starts another action beside this one if the scripts agree, also if they stop this one before they answer. That
/// action has no skill ID, and a time scale of 1.
/// </summary>
public sealed class ProcessNextAction : ProcessBase
{
    public override void Start()
    {
        string name = commandInfo.m_NextActionName;
        if (name.Length == 0 || !actionProcess.NextAction(skillId, targetObjId))
            return;
        if (actionProcess == null)
            return; // The scripts have destroyed the character.
        ActionSkillInfoWraperV1 skillinfo =
            actionProcess.GetSkillInfo(name)
            ?? throw new KeyNotFoundException($"There is no action \"{name}\" to follow \"{actionName}\".");
        actionProcess.AddAction(skillinfo, position, targetObjId, autoPlay: true);
    }

    public override void StoreProcess() => Pools.processNextActionPool.Recycle(this);
}
