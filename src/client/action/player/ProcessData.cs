using static SkillEditor.ActionEnum;

/// <summary>
/// One action on one character: its clock and its running commands. Instances are pooled. A notice may release the
/// instance that raised it; the current operation then ends there, and the instance returns to the pool after it.
/// </summary>
public sealed partial class ProcessData : IResetable
{
    private readonly List<ProcessBase> processList = [];
    private ActionSkillInfoWraperV1? actionInfo;

    /// <summary>The game time at which the action's own time is 0.</summary>
    private float startTime;
    private float timeScale = 1f;
    private bool isDone = true;
    private bool isHoldLock;
    private Action<int>? OnStartSkill;
    private Action<int>? OnRunningSkill;
    private Action<int>? OnEndSkill;
    private Action<int, bool>? OnMainHoldSkill;

    /// <summary>How many operations of this instance that can raise notices are on the call stack.</summary>
    private int operations;
    private bool isReleased;

    public int SkillId { get; private set; }
    public string? ActionName => actionInfo?.m_Name;
    public bool IsPlaying { get; private set; }

    /// <summary>Whether the last command that was built waits for a trigger. Earlier ones do not count.</summary>
    public bool HasTrigger { get; private set; }

    /// <summary>Changes on release, which tells one use of a pooled instance from the next.</summary>
    internal int Generation { get; private set; }

    public bool IsDone() => isDone;

    public void New()
    {
        actionInfo = null;
        SkillId = 0;
        isDone = true;
        IsPlaying = false;
        HasTrigger = false;
        startTime = 0f;
        timeScale = 1f;
        isReleased = false;
    }

    /// <summary>Also drops the handlers, which would keep a destroyed player alive in the pool.</summary>
    public void Reset()
    {
        EndProcesses();
        RegisterActionHandle(null, null, null, null);
    }

    public void RegisterActionHandle(
        Action<int>? onStartSkill,
        Action<int>? onRunningSkill,
        Action<int>? onEndSkill,
        Action<int, bool>? OnMainHoldSkill
    )
    {
        OnStartSkill = onStartSkill;
        OnRunningSkill = onRunningSkill;
        OnEndSkill = onEndSkill;
        this.OnMainHoldSkill = OnMainHoldSkill;
    }

    /// <param name="ignoreList">Not used.</param>
    public void SetAction(
        ActionSkillInfoWraperV1 actionInfo,
        SceneNode? transform,
        Vector3 position,
        int[]? ignoreList,
        int skillId,
        int targetObjId,
        int[]? targetList,
        ActionProcess actionProcess,
        bool isEnemyForPlayer,
        float timeScale
    )
    {
        this.actionInfo = actionInfo;
        SkillId = skillId;
        CreateProcess(transform, position, targetObjId, targetList, actionProcess, isEnemyForPlayer, timeScale);
    }

    /// <summary>Builds a process for each command. Attack commands are only built in a preview.</summary>
    private void CreateProcess(
        SceneNode? transform,
        Vector3 position,
        int targetObjId,
        int[]? targetList,
        ActionProcess actionProcess,
        bool isEnemyForPlayer,
        float timeScale
    )
    {
        this.timeScale = timeScale;
        bool isPreview = ActionProcess.PREVIEWMODE || actionProcess.IsPreview;
        Func<ControlObjectIdE, SceneObject?> findObject = GetControlEffectObject;
        Func<ControlObjectIdE, ProcessEffect?> findEffect = GetControlEffectAction;
        for (int i = 0; i < actionInfo!.m_CommandList.Count; i++)
        {
            ActionCommandInfoWraperV1 command = actionInfo.m_CommandList[i];
            if (command.m_CommandType == CommandTypeE.Attack && !isPreview)
                continue;
            if (ProcessPoolManager.GetInstance().CreateProcess(command.m_CommandType) is not { } process)
                continue;
            process.GetControlEffectObject = findObject;
            process.GetControlEffectAction = findEffect;
            process.SetData(
                command,
                transform,
                position,
                SkillId,
                i,
                targetObjId,
                targetList,
                actionProcess,
                timeScale
            );
            process.isEnemyForPlayer = isEnemyForPlayer;
            process.actionName = actionInfo.m_Name;
            HasTrigger = command.m_Trigger;
            processList.Add(process);
        }
    }

    /// <param name="startTime">
    /// The seconds into the action at which to begin. The first step takes them as they are; later steps scale them.
    /// </param>
    public void Play(float startTime)
    {
        using Operation operation = new(this);
        this.startTime = VQ_Scheduler.GetTimer(false) - startTime;
        isDone = false;
        IsPlaying = true;
        OnStartSkill?.Invoke(SkillId);
        if (isReleased)
            return;
        OnMainHoldSkill?.Invoke(SkillId, true);
        isHoldLock = true;
        for (int i = 0; i < processList.Count; i++)
            processList[i].InternalUpdate(startTime);
    }

    public void Update()
    {
        if (isDone)
            return;
        using Operation operation = new(this);
        float time = (VQ_Scheduler.GetTimer(false) - startTime) * timeScale;
        var (allDone, anyLoop) = StepProcesses(time);
        if (isReleased)
            return;
        isDone = allDone || IsProcessTriggerAllOver(time, anyLoop);
        OnRunningSkill?.Invoke(SkillId);
        if (!isReleased && isHoldLock && time > actionInfo!.m_TotalHoldTime)
        {
            isHoldLock = false;
            OnMainHoldSkill?.Invoke(SkillId, false);
        }
    }

    /// <summary>Steps the commands up to the first with a break mark. The results leave out those after it.</summary>
    private (bool AllDone, bool AnyLoop) StepProcesses(float time)
    {
        bool allDone = true;
        bool anyLoop = false;
        for (int i = 0; i < processList.Count; i++)
        {
            ProcessBase process = processList[i];
            anyLoop |= process.isLoop;
            if (process.IsBreak)
            {
                foreach (ProcessBase other in processList)
                    other.IsBreak |= !other.IsRunning();
                break;
            }
            process.InternalUpdate(time);
            allDone &= process.IsDone();
        }
        return (allDone, anyLoop);
    }

    /// <summary>Whether the action is over because its time is up or its triggered commands have finished.</summary>
    public bool IsProcessTriggerAllOver(float time, bool isLoop)
    {
        if (!isLoop && time >= actionInfo!.m_TotalTime)
            return true;
        return HasTrigger && !processList.Exists(static one => !one.IsDone() && one.GetCommandInfo().m_Trigger);
    }

    public void SetProcessTrigger() => processList.ForEach(static process => process.SetProcessTrigger());

    /// <summary>Ends the running commands and drops the others. The action is done at its next step.</summary>
    public void Stop() => ClearProcess();

    /// <summary>Like <see cref="Stop"/>, but running commands get no end step.</summary>
    public void Break()
    {
        processList.ForEach(static process => process.SetDisable());
        ClearProcess();
    }

    public void ClearProcess()
    {
        using Operation operation = new(this);
        EndProcesses();
    }

    private void EndProcesses()
    {
        while (processList.Count > 0)
        {
            ProcessBase process = processList[0];
            process.InternalStop();
            if (processList.Count == 0)
                return; // The command's end notice has stopped this action again, and that call did the rest.
            processList.RemoveAt(0);
            process.StoreWhenIdle();
        }
    }

    /// <summary>Ends the commands, sends the end notice and returns the instance to its pool.</summary>
    internal void Release()
    {
        using Operation operation = new(this);
        isReleased = true;
        Generation++;
        EndProcesses();
        if (OnEndSkill is null)
            return;
        OnEndSkill(SkillId);
        ActionProcess.ResetComboTriggerEvent();
    }

    /// <summary>Keeps the instance out of its pool until it is disposed of.</summary>
    private readonly ref struct Operation
    {
        private readonly ProcessData action;

        public Operation(ProcessData action)
        {
            this.action = action;
            action.operations++;
        }

        public void Dispose()
        {
            if (--action.operations == 0 && action.isReleased)
                ActionProcess.processDataObjectPool.Recycle(action);
        }
    }
}
