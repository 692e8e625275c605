/*
 * Shows one post-processing effect on the player's camera and removes it again. Start picks the
 * camera, and a null camera turns the later steps into no-ops. Sequence, DecalFade and FlowX are
 * enabled once in Start, while the other supported types only start a ramp there, and Update
 * enables them anew with the strength of the moment. End disables the effect, then forgets the
 * camera and releases the textures, and Reset repeats End in case it was skipped.
 */
using PostProcessingX;
using QualityX;
using VQ.AB;
using VQ.Manager;
using static SkillEditor.ActionEnum;

/// <summary>
/// Plays a screen effect on the local player's camera. The blurs and the simple flow are faded in and out from here;
/// the other effects get their times once and animate themselves.
/// </summary>
public sealed class ProcessPostProcessing : ProcessBase
{
    /// <summary>
    /// The ramp runs from Enter through Hold and Exit back to None, and never backwards. It stays
    /// at None for effects that animate themselves, which keeps Update out of their way.
    /// </summary>
    private enum Ramp
    {
        None,
        Enter,
        Hold,
        Exit,
    }

    /// <summary>The camera that shows the effect. Null before the start and after the end.</summary>
    private Camera? mainCamera;
    private Ramp ramp;
    private float m_timeStart;
    private Texture2D? texture1;
    private Texture2D? texture2;

    private PostProcessTypeE Type => (PostProcessTypeE)commandInfo.m_PostProcessType;

    /// <summary>
    /// Null marks a type that this process cannot show. Start then leaves the camera null, so the
    /// places that read the value with "!" are not reached for such a type.
    /// </summary>
    private EImageEffectType? EffectType =>
        Type switch
        {
            PostProcessTypeE.LensDistortionBlur => EImageEffectType.LensDistortionBlurX,
            PostProcessTypeE.Sequence => EImageEffectType.Sequence,
            PostProcessTypeE.RadialBlur => EImageEffectType.RadialBlurX,
            PostProcessTypeE.DirectionalBlur => EImageEffectType.DirectionalBlurX,
            PostProcessTypeE.DecalFade => EImageEffectType.DecalFade,
            PostProcessTypeE.FlowX => EImageEffectType.ScreenFlowX,
            PostProcessTypeE.FlowSimpleX => EImageEffectType.ScreenFlowSimpleX,
            _ => null,
        };

    /// <summary>The seconds of the fade-in, the hold and the fade-out.</summary>
    private Vector3 PhaseTimes
    {
        get
        {
            // The hold is what the two fades leave of the duration: a duration of 2 with fades of
            // 0.5 and 0.3 holds for 1.2. The subtraction is done in the command's own times,
            // before ToSeconds converts each part.
            float enter = commandInfo.m_PostProcessEnterTime;
            float exit = commandInfo.m_PostProcessEndTime;
            return new(ToSeconds(enter), ToSeconds(commandInfo.m_DurationTime - enter - exit), ToSeconds(exit));
        }
    }

    public override void Start()
    {
        mainCamera = IsLocalPlayer && EffectType is not null ? actionProcess.Camera : null;
        if (mainCamera == null)
            return;
        switch (Type)
        {
            case PostProcessTypeE.Sequence:
                SetSequence();
                break;
            case PostProcessTypeE.DecalFade:
                SetDecalFade();
                break;
            case PostProcessTypeE.FlowX:
                SetFlowX();
                break;
            default:
                // Nothing is visible yet for the three blurs and the simple flow. The first Update
                // enables them, measuring from this time.
                m_timeStart = Time.Now;
                ramp = Ramp.Enter;
                break;
        }
    }

    public override void Update()
    {
        if (ramp == Ramp.None || mainCamera == null)
            return;
        // The ramp advances even if the settings suppress the blur below, so a blur allowed
        // halfway appears at its current strength. The update that ends the ramp still passes on a
        // strength of 0, which leaves the effect enabled but without strength until End disables
        // it.
        float strength = AdvanceRamp(Time.Now - m_timeStart);
        if (Type == PostProcessTypeE.FlowSimpleX)
            SetFlowSimpleX(strength);
        else if (InPreview || QualitySettingX.Instance.m_SkillBlurReady)
            SetBlur(strength);
    }

    public override void End()
    {
        // A decal fade got its fade-out time in Start and is left to finish it after the command.
        // With a time scale of 0 it is disabled here like the others.
        bool fadesOutByItself = Type == PostProcessTypeE.DecalFade && timeScale != 0f;
        if (mainCamera != null && !fadesOutByItself)
            PostProcessingXController.Instance.Disable(mainCamera, EffectType!.Value);
        // Clearing the camera, the ramp and the textures makes a second End harmless, which Reset
        // relies on.
        mainCamera = null;
        ramp = Ramp.None;
        Unload(ref texture1);
        Unload(ref texture2);
    }

    public override void Reset()
    {
        DebugLog.Guard(End); // A broken action has skipped it, and it sends no notice.
        base.Reset();
    }

    public override void StoreProcess() => Pools.processPostProcessingPool.Recycle(this);

    /// <summary>The time scale multiplies the strength of the two slopes, and does not shorten them.</summary>
    private float AdvanceRamp(float elapsed)
    {
        // These times are compared with the elapsed time as they are, without ToSeconds. With a
        // duration of 2, both fades 0.5 and a time scale of 1, the strength is 0.5 at 0.25. At 1.6
        // it is still 1, but the ramp moves on to Exit, so an update at 1.75 gives 0.5, and one at
        // 2 or later gives 0 and ends the ramp. Each call moves at most one phase on, so a long
        // frame still passes through Hold. A fade of 0 is skipped, which also avoids dividing by
        // it.
        float enter = commandInfo.m_PostProcessEnterTime;
        float exit = commandInfo.m_PostProcessEndTime;
        float duration = commandInfo.m_DurationTime;
        (ramp, float strength) = ramp switch
        {
            Ramp.Enter when enter > 0f && elapsed <= enter => (Ramp.Enter, elapsed / enter * timeScale),
            Ramp.Enter => (Ramp.Hold, 1f),
            Ramp.Hold => (elapsed > duration - exit ? Ramp.Exit : Ramp.Hold, 1f),
            _ when exit > 0f && elapsed < duration => (Ramp.Exit, (duration - elapsed) / exit * timeScale),
            _ => (Ramp.None, 0f),
        };
        return strength;
    }

    private void SetBlur(float strength)
    {
        // The strength scales the power of each blur, but the extra parameter only for the lens
        // distortion. Radial blur is what remains for the last branch, since Update sends the
        // simple flow elsewhere.
        float power = commandInfo.m_PostProcessPower * strength;
        if (Type == PostProcessTypeE.LensDistortionBlur)
            Enable(commandInfo.m_PostProcessRange, power, commandInfo.m_PostProcessParam * strength);
        else if (Type == PostProcessTypeE.DirectionalBlur)
            Enable(power, commandInfo.m_PostProcessParam);
        else
            SetRadialBlur(power);
    }

    private void SetRadialBlur(float power)
    {
        // The effect would keep following the hook of an earlier command if it got none, so it always gets one or null.
        bool follows = commandInfo.m_PostProcessFollowHook && EffectHookManager != null;
        Enable(
            power,
            ConvertV2(commandInfo.m_PostProcessPosition),
            commandInfo.m_PostProcessIsOpen,
            commandInfo.m_PostProcessParam,
            commandInfo.m_PostProcessParamSize,
            follows ? EffectHookManager!.GetHook(commandInfo.m_EffectBoneHook) : null
        );
    }

    /// <summary>
    /// The frame times are passed on as stored, without ToSeconds, and the effect is not touched
    /// again until End.
    /// </summary>
    private void SetSequence() =>
        Enable(
            commandInfo.m_PostProcessTextureName,
            ConvertColor(commandInfo.m_PostProcessColor),
            commandInfo.m_PostProcessPower,
            commandInfo.m_PostProcessColume,
            commandInfo.m_PostProcessRow,
            commandInfo.m_PostProcessIndexArray.ToArray(),
            commandInfo.m_PostProcessTimeArray.ToArray(),
            commandInfo.m_PostProcessLoop
        );

    private void SetDecalFade()
    {
        if (commandInfo.m_PostProcessTextureName.Length == 0)
        {
            LogMissingTexture(nameof(SetDecalFade));
            return;
        }
        Vector3 times = PhaseTimes;
        Enable(
            commandInfo.m_PostProcessTextureName,
            ConvertColor(commandInfo.m_PostProcessColor),
            times.X,
            times.Y,
            times.Z,
            commandInfo.m_PostProcessIsOpen,
            ConvertAnimation(commandInfo.m_PostProcessAnimationEnter),
            ConvertAnimation(commandInfo.m_PostProcessAnimationExit)
        );
    }

    private void SetFlowX()
    {
        // Both textures go into fields before the check, so if just one of them loads, End still
        // unloads it.
        texture1 = VQ_ResourceManager.LoadAsset<Texture2D>(commandInfo.m_PostProcessTextureName);
        texture2 = VQ_ResourceManager.LoadAsset<Texture2D>(commandInfo.m_PostProcessTextureName2);
        if (texture1 == null || texture2 == null)
        {
            LogMissingTexture(nameof(SetFlowX));
            return;
        }
        Enable(
            PhaseTimes,
            commandInfo.m_PostProcessParam,
            commandInfo.m_PostProcessParamSize,
            ConvertColor(commandInfo.m_PostProcessBottomColor),
            ConvertColor(commandInfo.m_PostProcessTopColor),
            ConvertColor(commandInfo.m_PostProcessColor),
            commandInfo.m_PostProcessRange,
            commandInfo.m_PostProcessPower,
            texture1,
            texture2
        );
    }

    private void SetFlowSimpleX(float strength)
    {
        // The flow's x and y stay the same during the ramp. Only the third number follows the
        // strength, so it reaches 0 when the ramp ends.
        Vector2 flow = ConvertV2(commandInfo.m_PostProcessPosition);
        if (commandInfo.m_PostProcessTextureName.Length == 0)
            LogMissingTexture(nameof(SetFlowSimpleX));
        else
            Enable(
                commandInfo.m_PostProcessTextureName,
                new Vector4(flow.X, flow.Y, commandInfo.m_PostProcessParam * strength, 0f)
            );
    }

    /// <summary>
    /// The values travel as an untyped array, so the compiler cannot check their number, order or
    /// types against the effect. Change a call only together with the effect that reads it.
    /// </summary>
    private void Enable(params object?[] values) =>
        PostProcessingXController.Instance.Enable(mainCamera, EffectType!.Value, values);

    private void LogMissingTexture(string step) =>
        DebugLog.Error($"{step} 引用贴图是空!!!   {commandInfo.m_SkillActionName}");

    /// <summary>
    /// The field is emptied through the reference even if nothing could be unloaded, so the same
    /// texture is not released twice.
    /// </summary>
    private static void Unload(ref Texture2D? texture)
    {
        // During shutdown the manager may be gone, and must not be created again.
        if (texture != null && VQ_ResourceManager_AB.HasInstance)
            VQ_ResourceManager.GetInstance().UnloadAsset(texture);
        texture = null;
    }
}
