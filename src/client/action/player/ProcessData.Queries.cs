using static SkillEditor.ActionEnum;

// What the player and the commands ask about the commands of one action.
public sealed partial class ProcessData
{
    public SceneObject? GetControlEffectObject(ControlObjectIdE controlId) =>
        GetControlEffectAction(controlId)?.GetEffectObject();

    /// <summary>
    /// The first Effect command with this ID. ACTOR is the default ID, so it finds any ordinary effect.
    /// </summary>
    public ProcessEffect? GetControlEffectAction(ControlObjectIdE controlId)
    {
        foreach (ProcessBase process in processList)
            if (process is ProcessEffect effect && effect.GetControlID() == controlId)
                return effect;
        return null;
    }

    /// <summary>An entry is null where the command has not made its object yet.</summary>
    public List<SceneObject?> GetAllWorldStayEffect() =>
        [
            .. processList
                .OfType<ProcessEffect>()
                .Where(effect => effect.EffectStayInWorld())
                .Select(effect => effect.GetEffectObject()),
        ];

    public bool IsSkillCanBeAttack() => !processList.Exists(static one => one is ProcessGod && one.IsRunning());

    /// <summary>True if the first Hold command has started, or there is none.</summary>
    public bool IsHoldOver() => processList.Find(static one => one is ProcessHold)?.enable ?? true;

    public bool IsHoldDone() => !processList.Exists(static one => one is ProcessHold && !one.IsDone());

    public bool IsCanUseSkill() => !processList.Exists(static one => one is ProcessCanUseSkill && !one.IsRunning());

    /// <summary>Orders Effect commands first, then God commands, then by start time. Playback does not sort.</summary>
    public static int CompareProcess(ProcessBase pb1, ProcessBase pb2)
    {
        return Key(pb1).CompareTo(Key(pb2));

        static (bool, bool, float) Key(ProcessBase process) =>
            (process is not ProcessEffect, process is not ProcessGod, process.GetCommandInfo().m_StartTime);
    }

    public static bool InIgnoreList(int[]? shieldList, int value) => shieldList?.Contains(value) == true;
}
