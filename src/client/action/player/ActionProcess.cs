using LuaRuntime;

/// <summary>
/// Queues and plays the combat actions of one character. The commands of an action compute and ask; the scripts, which
/// fill this player's slots, act. A script may call any operation of the player from inside any notice.
/// </summary>
public partial class ActionProcess : ScriptComponent
{
    /// <summary>
    /// Limits how many actions may follow others inside one call or one frame. Without it an action that follows itself
    /// at once would overflow the stack or never let the frame end.
    /// </summary>
    private const int MaxChain = 100;

    [PerHost]
    internal static readonly VQ_ObjectPool<ProcessData> processDataObjectPool = new();

    /// <summary>The node that the commands act on. Null is the player's own.</summary>
    public SceneNode? Handle;

    /// <summary>In a preview the client itself does some of what the scripts do in live play.</summary>
    public bool IsPreview;

    /// <summary>For the scripts' own use.</summary>
    public int actorId;

    /// <summary>Whether this player's Shake commands shake the camera.</summary>
    public bool IsShake;
    public bool IsMainPlayer;
    public bool dontShowEffectGameSetting;

    /// <summary>The position that was given with the last trigger.</summary>
    [NotAuthored]
    public Vector3 triggerPos;

    [Authored]
    private Camera? m_camera;
    private readonly List<ProcessData> processDataList = [];
    private LuaTable? _LuaTable;

    /// <summary>The index of the action that this frame steps next. Removing an earlier action moves it.</summary>
    private int nextToStep;
    private int nestedPlays;
    private bool isStepping;

    /// <summary>How many actions have followed others since the outermost call or the frame began.</summary>
    private int followers;
    private int nestedRemovals;
    private int nestedClears;
    private bool hasStarted;
    private bool wasDestroyed;

    /// <summary>The direction and position to which an effect is locked.</summary>
    public struct RecordInfo
    {
        public Vector3 EffectLockDirAngle;
        public Vector3 EffectLockPostion;
    }

    /// <summary>Filled by the scripts, by skill ID. An entry is removed together with its action.</summary>
    public Dictionary<int, RecordInfo> RecordDic { get; } = [];

    /// <summary>The number of triggers that were raised since the last reset.</summary>
    public int TriggerIndex { get; private set; }

    /// <summary>The camera of the camera and screen commands. Without one of its own it is the main camera.</summary>
    [NotAuthored]
    public Camera? Camera
    {
        get => m_camera != null ? m_camera : Stage.Camera.Main;
        set => m_camera = value;
    }

    private bool RefusesActions => wasDestroyed || nestedClears > 0;

    /// <summary>Sets the table that every script slot gets as its first argument.</summary>
    public void Attach(LuaTable? luaScript) => _LuaTable = luaScript;

    /// <summary>
    /// Queues an action. With <paramref name="autoPlay"/> its start notice and its first commands run inside this call.
    /// An unknown name is logged.
    /// </summary>
    public void AddAction(
        string actionName,
        int skillId,
        Vector3 position,
        int targetObjId,
        int[]? targetList = null,
        bool autoPlay = true,
        float timeScale = 1f,
        float startTime = 0f,
        bool isEnemyForPlayer = false
    )
    {
        if (RefusesActions)
            return;
        if (FindAction(actionName) is { } action)
            AddAction(
                action,
                position,
                targetObjId,
                autoPlay,
                null,
                skillId,
                targetList,
                timeScale,
                startTime,
                isEnemyForPlayer
            );
        else
        {
            DebugLog.Hint(
                VQ.Manager.VQ_ResourceManager.IsLoadActionFinish()
                    ? $"There is no action \"{actionName}\"."
                    : $"The action \"{actionName}\" cannot be played before IsLoadActionFinish() is true."
            );
            DebugLog.Error("=================AddAction Is Null");
        }
    }

    /// <summary>This overload is internal because scripts only name actions, and never hold their records.</summary>
    internal void AddAction(
        ActionSkillInfoWraperV1 actionInfo,
        Vector3 position,
        int targetObjId,
        bool autoPlay = false,
        int[]? ignoreList = null,
        int skillId = -1,
        int[]? targetList = null,
        float timeScale = 1f,
        float startTime = 0f,
        bool isEnemyForPlayer = false
    )
    {
        if (RefusesActions)
            return;
        if (nestedPlays == 0 && !isStepping)
            followers = 0;
        else if (followers >= MaxChain)
        {
            if (followers++ == MaxChain)
                DebugLog.Error(
                    $"The action \"{actionInfo.m_Name}\" is left out: actions start each other without end."
                );
            return;
        }
        else
            followers++;
        actionInfo.m_IsSing = false;
        ProcessData action = processDataObjectPool.New();
        action.RegisterActionHandle(StartSkillHandle, RunningSkillHandle, EndSkillHandle, MainHoldSkillHandle);
        SceneNode owner = Handle != null ? Handle : Node;
        action.SetAction(
            actionInfo,
            owner,
            position,
            ignoreList,
            skillId,
            targetObjId,
            targetList,
            this,
            isEnemyForPlayer,
            timeScale
        );
        processDataList.Add(action);
        if (!autoPlay)
            return;
        nestedPlays++;
        try
        {
            action.Play(startTime);
        }
        finally
        {
            nestedPlays--;
        }
    }

    /// <summary>Plays every action from time 0, including those that are playing already.</summary>
    public void PlayAll() => ForEachAction(static action => action.Play(0f));

    /// <summary>Ends the commands of all actions. The end notices follow in the next frame.</summary>
    public void Stop() => ForEachAction(static action => action.Stop());

    public void StopBySkillId(int skillId) => ForEachActionOf(skillId, static action => action.Stop());

    /// <summary>Like <see cref="Stop"/>, but the commands send no notices of their own end.</summary>
    public void Break() => ForEachAction(static action => action.Break());

    /// <summary>The same as <see cref="Break"/>. Always returns false.</summary>
    public bool BreakSkill()
    {
        Break();
        return false;
    }

    /// <summary>Removes all actions, with their end notices. Actions that those notices add are ignored.</summary>
    public void ClearAll()
    {
        nestedClears++;
        try
        {
            while (processDataList.Count > 0)
                RemoveProcess(processDataList[0]);
        }
        finally
        {
            nestedClears--;
        }
    }

    public void RemoveProcessDataBySkillId(int skillId) => ForEachActionOf(skillId, RemoveProcess);

    /// <summary>Removes an action and sends its end notice. Does nothing if it is not in this player's list.</summary>
    public void RemoveProcess(ProcessData processData)
    {
        int index = processDataList.IndexOf(processData);
        if (index < 0)
            return;
        processDataList.RemoveAt(index);
        if (index < nextToStep)
            nextToStep--;
        RecordDic.Remove(processData.SkillId);
        nestedRemovals++;
        try
        {
            processData.Release();
        }
        finally
        {
            nestedRemovals--;
        }
        ClearSlotsIfDestroyed();
    }

    /// <summary>
    /// Raises the next trigger. The commands that wait for exactly its number start at their next step.
    /// </summary>
    public void SetProcessTrigger(Vector3 pos)
    {
        triggerPos = pos;
        TriggerIndex++;
        processDataList.ForEach(static action => action.SetProcessTrigger());
    }

    public void TriggerReset()
    {
        triggerPos = Vector3.Zero;
        TriggerIndex = 0;
    }

    public bool IsAllOver() => processDataList.Count == 0;

    /// <summary>True if the first Hold command of every action has started.</summary>
    public bool IsHoldOver() => processDataList.TrueForAll(static action => action.IsHoldOver());

    public bool IsCanMove() => IsHoldOver();

    /// <summary>True while any Hold command has not finished.</summary>
    public bool IsHolding() => processDataList.Exists(static action => !action.IsHoldDone());

    /// <summary>True if all CanUseSkill commands are running, or there are none.</summary>
    public bool IsCanUseSkillRuning() => processDataList.TrueForAll(static action => action.IsCanUseSkill());

    /// <summary>False while a God command runs.</summary>
    public bool IsSkillCanBeAttack() => processDataList.TrueForAll(static action => action.IsSkillCanBeAttack());

    /// <summary>The skill's effects that are not attached. An entry is null where none has been made yet.</summary>
    public SceneObject?[] GetAllWorldStayEffect(int skillId) =>
        [.. processDataList.Where(action => action.SkillId == skillId).SelectMany(one => one.GetAllWorldStayEffect())];

    /// <summary>Does nothing. Scripts still call it.</summary>
    public void SetLinkEffectTarget(int idFrom, int idTo) { }

    protected override void WhenStarted()
    {
        hasStarted = true;
        if (!PREVIEWMODE)
            OnGetSkillInfo = FindAction;
    }

    protected override void EachFrame()
    {
        followers = 0;
        isStepping = true;
        try
        {
            for (nextToStep = 0; nextToStep < processDataList.Count; )
                Step(processDataList[nextToStep++]);
        }
        finally
        {
            isStepping = false;
        }
    }

    protected override void WhenDestroyed()
    {
        wasDestroyed = true;
        ClearAll();
        ClearSlotsIfDestroyed();
    }

    private void Step(ProcessData action)
    {
        if (!action.IsPlaying)
            return;
        action.Update();
        if (!action.IsDone())
            return;
        bool hadTrigger = action.HasTrigger;
        RemoveProcess(action);
        if (hadTrigger)
            TriggerReset();
    }

    /// <summary>
    /// A command's end notice may destroy the character. The action's own end notice is still due then.
    /// </summary>
    private void ClearSlotsIfDestroyed()
    {
        if (wasDestroyed && nestedRemovals == 0 && IsAllOver())
            ClearSlots();
    }

    private static ActionSkillInfoWraperV1? FindAction(string name) =>
        VQ_BinaryConfig.GetInstance().GetActionData(name);

    private void ForEachAction(Action<ProcessData> operation) => ForEach(processDataList, operation);

    /// <summary>Goes from the last action of this skill to the first.</summary>
    private void ForEachActionOf(int skillId, Action<ProcessData> operation) =>
        ForEach(processDataList.Where(action => action.SkillId == skillId).Reverse(), operation);

    /// <summary>Skips the actions that notices add or remove on the way, even if their instance is reused.</summary>
    private static void ForEach(IEnumerable<ProcessData> actions, Action<ProcessData> operation)
    {
        foreach (var (action, generation) in actions.Select(action => (action, action.Generation)).ToArray())
            if (action.Generation == generation)
                operation(action);
    }
}
