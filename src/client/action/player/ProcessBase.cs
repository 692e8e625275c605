using VQ.Skill;
using static SkillEditor.ActionEnum;

/// <summary>
/// One running command of an action. The action's clock calls <see cref="Start"/> at the command's start time,
/// <see cref="Update"/> each frame and <see cref="End"/> after its duration. An error in them is logged, and a failed
/// start is tried again in the next frame.
/// </summary>
/// <remarks>
/// Any call into the scripts may stop or break the action. The command's fields stay valid until its step returns, but
/// it may have been ended by then, so it must check <see cref="active"/> before it goes on after such a call.
/// </remarks>
public abstract class ProcessBase : IResetable
{
    private enum Step
    {
        None,
        Starting,
        Updating,
        Ending,
    }

    /// <summary>A time that never passes. It is finite, so that whoever divides by it does not get NaN.</summary>
    internal const float Never = 1e9f;

    public int commandType;
    public int skillId;
    public string actionName = "";

    /// <summary>The index in the action's command list. Commands that were left out count too.</summary>
    public int segmentIndex;
    public Vector3 position;
    public int targetObjId = -1;
    public int[]? targetList;
    public float timeScale = 1f;
    public bool isEnemyForPlayer;
    public ColliderListener[]? allCollider;

    /// <summary>Finds the effect object that another command of the same action made.</summary>
    public Func<ControlObjectIdE, SceneObject?>? GetControlEffectObject;
    public Func<ControlObjectIdE, ProcessEffect?>? GetControlEffectAction;

    /// <summary>True once the command has started.</summary>
    public bool enable;

    /// <summary>False once the command has finished or was dropped.</summary>
    public bool active = true;

    /// <summary>True while the command waits for its trigger.</summary>
    public bool trigger;

    /// <summary>A looping command runs until its action is stopped.</summary>
    public bool isLoop;

    /// <summary>If set, the action no longer steps this command or those after it.</summary>
    public bool IsBreak;

    protected ActionCommandInfoWraperV1 commandInfo = null!;
    protected ActionProcess actionProcess = null!;

    /// <summary>The node that the action acts on.</summary>
    protected SceneNode? transform;

    private EffectHookManager? effectHookManager;
    private float triggerStartTime;

    /// <summary>The step that is on the call stack, if any.</summary>
    private Step step;
    private bool storeAfterStep;

    public EffectHookManager? EffectHookManager
    {
        get
        {
            if (effectHookManager == null && actionProcess != null)
                effectHookManager = actionProcess.GetComponent<EffectHookManager>();
            return effectHookManager;
        }
    }

    protected static ProcessPoolManager Pools => ProcessPoolManager.GetInstance();

    /// <summary>
    /// In a preview, effects bypass the instance cache and the client does some of the scripts' work.
    /// </summary>
    protected bool InPreview => ActionProcess.PREVIEWMODE || actionProcess.IsPreview;

    /// <summary>Only such a character's commands may change the camera, the screen or the scene's light.</summary>
    protected bool IsLocalPlayer => actionProcess.IsMainPlayer || actionProcess.IsPreview;

    public virtual void New()
    {
        trigger = false;
        isLoop = false;
        enable = false;
        active = true;
        skillId = 0;
        position = Vector3.Zero;
    }

    /// <summary>
    /// Called on return to the pool. A broken action skips <see cref="End"/>, so an override must silently release
    /// whatever the command still holds and clear its own fields, and then call this.
    /// </summary>
    public virtual void Reset()
    {
        GetControlEffectObject = null;
        GetControlEffectAction = null;
        transform = null;
        actionProcess = null!;
        allCollider = null;
        effectHookManager = null;
    }

    public virtual void Start() { }

    /// <summary>Called from the start time on, even while the command still waits for its trigger.</summary>
    public virtual void Update() { }

    public virtual void End() { }

    /// <summary>Returns the process to the pool of its class.</summary>
    public abstract void StoreProcess();

    public ActionCommandInfoWraperV1 GetCommandInfo() => commandInfo;

    public ActionProcess GetActionProcess() => actionProcess;

    public bool IsRunning() => enable && active;

    public bool IsDone() => enable && !active;

    public void SetDisable() => active = false;

    public void SetData(
        ActionCommandInfoWraperV1 commandInfo,
        SceneNode? transform,
        Vector3 position,
        int skillId,
        int segamentIndex,
        int targetObjId,
        int[]? targetList,
        ActionProcess actionProcess,
        float timeScale
    )
    {
        this.commandInfo = commandInfo;
        this.transform = transform;
        this.position = position;
        this.skillId = skillId;
        segmentIndex = segamentIndex;
        this.targetObjId = targetObjId;
        this.targetList = targetList;
        this.actionProcess = actionProcess;
        this.timeScale = timeScale;
        trigger = commandInfo.m_Trigger;
        IsBreak = false;
        isLoop = false;
    }

    /// <summary>Lets the command start if the player's trigger count is exactly the one that it waits for.</summary>
    public void SetProcessTrigger()
    {
        if (trigger && commandInfo.m_TriggerIndex == actionProcess.TriggerIndex)
            trigger = false;
    }

    /// <summary>Starts the command now, whatever its start time.</summary>
    public void Play() =>
        RunStep(
            static (process, _) =>
            {
                process.active = true;
                process.RunStart();
            }
        );

    /// <param name="passTime">The action's time.</param>
    public void InternalUpdate(float passTime)
    {
        // A script that calls PlayAll from inside this command's step must not step it a second time.
        if (!active || passTime < commandInfo.m_StartTime || step != Step.None)
            return;
        RunStep(static (process, time) => process.Advance(time), passTime);
    }

    /// <summary>
    /// Ends the command if it is running. That includes a command whose own start notice stops it: the scripts have
    /// been told to lock or show something, and need the notice that undoes it.
    /// </summary>
    public void InternalStop()
    {
        bool needsEnd = active && (enable || step == Step.Starting) && step != Step.Ending;
        active = false;
        if (needsEnd)
            RunStep(static (process, _) => process.RunEnd());
    }

    /// <summary>Returns the process to its pool as soon as it is not inside one of its own steps.</summary>
    internal void StoreWhenIdle()
    {
        storeAfterStep = step != Step.None;
        if (!storeAfterStep)
            StoreProcess();
    }

    /// <summary>Converts a span of action time to seconds. With a time scale of 0 or NaN it lasts for ever.</summary>
    protected float ToSeconds(float actionTime)
    {
        float seconds = actionTime == 0f ? 0f : actionTime / timeScale;
        return float.IsFinite(seconds) ? MathF.Min(seconds, Never) : Never;
    }

    /// <summary>
    /// Asks the scripts for the action's target. A preview player has a target of its own to fall back on.
    /// </summary>
    protected SceneNode? AskForTarget()
    {
        ActionProcess player = actionProcess;
        int skill = skillId;
        SceneNode? target = player.GetFixedTargetHook(skill, targetObjId);
        if (target != null || !player.IsPreview || !active)
            return target;
        SceneObject? previewed = player.GetTarget(skill);
        return previewed != null ? previewed.Node : null;
    }

    private void Advance(float passTime)
    {
        if (!enable && !trigger)
        {
            triggerStartTime = passTime;
            RunStart();
        }
        step = Step.Updating;
        if (active)
            Update();
        if (isLoop || !IsRunning() || !HasRunItsTime(passTime))
            return;
        // A triggered command only counts as finished once End has succeeded, so a failed End is tried again.
        active = commandInfo.m_Trigger;
        RunEnd();
        active = false;
    }

    private bool HasRunItsTime(float passTime) =>
        passTime >= (commandInfo.m_Trigger ? triggerStartTime : commandInfo.m_StartTime) + commandInfo.m_DurationTime;

    private void RunStart()
    {
        step = Step.Starting;
        Start();
        enable = true;
    }

    private void RunEnd()
    {
        step = Step.Ending;
        End();
    }

    private void RunStep(Action<ProcessBase, float> body, float passTime = 0f)
    {
        Step outer = step;
        try
        {
            body(this, passTime);
        }
        catch (Exception error)
        {
            DebugLog.Error(error);
        }
        step = outer;
        if (storeAfterStep)
            StoreWhenIdle();
    }

    public static Vector2 ConvertV2(ActionV2WraperV1 value) => new(value.m_X, value.m_Y);

    public static Vector3 ConvertV3(ActionV3WraperV1 value) => new(value.m_X, value.m_Y, value.m_Z);

    public static Color ConvertColor(ActionV3WraperV1 value) => new(value.m_X, value.m_Y, value.m_Z, 1f);

    public static Color ConvertColor(ActionV4WraperV1 value) => new(value.m_X, value.m_Y, value.m_Z, value.m_W);

    public static ControlObjectIdE ConvertActorPartToControlObjectID(ActorAttackPartE actorPart) =>
        ControlObjectIdE.EFFECT1 + (actorPart - ActorAttackPartE.EFFECT1);

    /// <summary>The tangent mode is dropped: it only tells an editor how it computed the tangents.</summary>
    public static AnimationCurve ConvertAnimation(List<ActionKeyFrameWraperV1> keys) =>
        new([
            .. keys.Select(key => new Keyframe(key.m_FrameTime, key.m_FrameValue, key.m_InTangent, key.m_OutTangent)),
        ]);
}
