/*
 * Turns the numeric type of an action command into a pooled process object that can run it.
 * ProcessData walks an action's command list and calls CreateProcess for each command it wants to
 * run, then fills the result through SetData and steps it with its own clock. When the action
 * drops the command, StoreWhenIdle leads to the process's StoreProcess, which puts it back in the
 * pool of its class. Both directions go through the one shared instance, so a process taken here
 * finds the same pool again on its return.
 */
using static SkillEditor.ActionEnum;

/// <summary>One pool for each class of command process. Pools only grow. Main thread only.</summary>
public sealed partial class ProcessPoolManager
{
    [PerHost]
    private static ProcessPoolManager? _instance;

    /// <summary>
    /// Each pool is typed by its concrete class, so a process has to go back to the field it was
    /// taken from. A further command class needs a pool here, an arm in the switch of CreateProcess
    /// and its own StoreProcess.
    /// </summary>
    internal readonly VQ_ObjectPool<ProcessAnimation> processAnimationPool = new();
    internal readonly VQ_ObjectPool<ProcessEffect> processEffectPool = new();
    internal readonly VQ_ObjectPool<ProcessGod> processGodPool = new();
    internal readonly VQ_ObjectPool<ProcessTranslate> processTranslatePool = new();
    internal readonly VQ_ObjectPool<ProcessAttack> processAttackPool = new();
    internal readonly VQ_ObjectPool<ProcessFlash> processFlashPool = new();
    internal readonly VQ_ObjectPool<ProcessCombo> processComboPool = new();
    internal readonly VQ_ObjectPool<ProcessHold> processHoldPool = new();
    internal readonly VQ_ObjectPool<ProcessMoment> processMomentPool = new();
    internal readonly VQ_ObjectPool<ProcessSound> processSoundPool = new();
    internal readonly VQ_ObjectPool<ProcessShake> processShakePool = new();
    internal readonly VQ_ObjectPool<ProcessNextAction> processNextActionPool = new();
    internal readonly VQ_ObjectPool<ProcessConceal> processConcealPool = new();
    internal readonly VQ_ObjectPool<ProcessWarning> processWarningPool = new();
    internal readonly VQ_ObjectPool<ProcessGroundDetection> processGroundDetectionPool = new();
    internal readonly VQ_ObjectPool<ProcessRadialBlur> processRadialBlurPool = new();
    internal readonly VQ_ObjectPool<ProcessCanUseSkill> processCanUseSkillPool = new();
    internal readonly VQ_ObjectPool<ProcessCanMove> processCanMovePool = new();
    internal readonly VQ_ObjectPool<ProcessPullTarget> processPullTargetPool = new();
    internal readonly VQ_ObjectPool<ProcessCondition> processConditionPool = new();
    internal readonly VQ_ObjectPool<ProcessRebound> processReboundPool = new();
    internal readonly VQ_ObjectPool<ProcessPostProcessing> processPostProcessingPool = new();
    internal readonly VQ_ObjectPool<ProcessModelEffect> processModelEffectPool = new();
    internal readonly VQ_ObjectPool<ProcessPointLight> processPointLightPool = new();
    internal readonly VQ_ObjectPool<ProcessCameraTranslate> processCameraTranslatePool = new();
    internal readonly VQ_ObjectPool<ProcessLinkEffect> processLinkEffectPool = new();
    internal readonly VQ_ObjectPool<ProcessRotate> processRotatePool = new();
    internal readonly VQ_ObjectPool<ProcessWeather> processWeatherPool = new();
    internal readonly VQ_ObjectPool<ProcessSing> processSingPool = new();
    internal readonly VQ_ObjectPool<ProcessGrassFlow> processGrassFlowPool = new();

    /// <summary>
    /// The instance is built on the first call. The check and the assignment take no lock, so two
    /// threads could each build a manager with separate pools, which is why the main thread rule
    /// matters.
    /// </summary>
    public static ProcessPoolManager GetInstance() => _instance ??= new();

    /// <summary>
    /// Takes a process from the pool of this command type. Returns null if the type has no process class.
    /// </summary>
    public ProcessBase? CreateProcess(int commandType)
    {
        // Only the matching arm runs, so a call touches one pool at most. For an unknown type
        // ProcessData skips the command but still counts its index: if the second of three
        // commands is unknown, the other two get segmentIndex 0 and 2.
        ProcessBase? process = commandType switch
        {
            CommandTypeE.Animation => processAnimationPool.New(),
            CommandTypeE.Effect => processEffectPool.New(),
            CommandTypeE.God => processGodPool.New(),
            CommandTypeE.Translate => processTranslatePool.New(),
            CommandTypeE.Attack => processAttackPool.New(),
            CommandTypeE.Moment => processMomentPool.New(),
            CommandTypeE.Flash => processFlashPool.New(),
            CommandTypeE.Combo => processComboPool.New(),
            CommandTypeE.Hold => processHoldPool.New(),
            CommandTypeE.Sound => processSoundPool.New(),
            CommandTypeE.Shake => processShakePool.New(),
            CommandTypeE.NextAction => processNextActionPool.New(),
            CommandTypeE.Conceal => processConcealPool.New(),
            CommandTypeE.Warning => processWarningPool.New(),
            CommandTypeE.GroundDetection => processGroundDetectionPool.New(),
            CommandTypeE.RadialBlur => processRadialBlurPool.New(),
            CommandTypeE.CanUseSkill => processCanUseSkillPool.New(),
            CommandTypeE.CanMove => processCanMovePool.New(),
            CommandTypeE.PullTarget => processPullTargetPool.New(),
            CommandTypeE.Condition => processConditionPool.New(),
            CommandTypeE.Sing => processSingPool.New(),
            CommandTypeE.Rebound => processReboundPool.New(),
            CommandTypeE.PostProcessing => processPostProcessingPool.New(),
            CommandTypeE.ModelEffect => processModelEffectPool.New(),
            CommandTypeE.PointLight => processPointLightPool.New(),
            CommandTypeE.CameraTranslate => processCameraTranslatePool.New(),
            CommandTypeE.LinkEffect => processLinkEffectPool.New(),
            CommandTypeE.Rotate => processRotatePool.New(),
            CommandTypeE.Weather => processWeatherPool.New(),
            CommandTypeE.GrassFlow => processGrassFlowPool.New(),
            _ => null,
        };
        // Set on every take, because New, Reset and SetData in ProcessBase leave this field alone.
        // With a null process the assignment is skipped.
        process?.commandType = commandType;
        // The process can't be stepped yet: InternalUpdate reads the start time from commandInfo,
        // which only SetData supplies.
        return process;
    }
}
