/*
 * Starts one of three effects on the character's object and leaves it to run in the matching
 * controller component. Start picks a helper by m_ModelEffectType, and the helper converts the
 * command's times to seconds and passes them on; an unknown type does nothing. No state is kept
 * here, so End reads the type again to choose what to break off. A texture fade is not touched by
 * End.
 */
using QualityX;
using static SkillEditor.ActionEnum;

/// <summary>Plays after-images, a rim flash or a texture fade on the character's model.</summary>
public sealed class ProcessModelEffect : ProcessBase
{
    private ModelEffectE Type => (ModelEffectE)commandInfo.m_ModelEffectType;

    public override void Start()
    {
        switch (Type)
        {
            case ModelEffectE.MotionShadow:
                StartMotionShadow();
                break;
            case ModelEffectE.RimEffect:
                StartRim();
                break;
            case ModelEffectE.TextureFade:
                StartTextureFade();
                break;
        }
    }

    /// <summary>Ends any after-images or rim flashes of the character, not only this command's.</summary>
    public override void End()
    {
        SceneObject model = actionProcess.Owner;
        if (Type == ModelEffectE.MotionShadow && model.TryGetComponent(out MotionShadowController? shadows))
            shadows.BreakMotionShadow();
        // After-images are broken off in either case, but a rim flash only if m_ModelEffectBreak
        // is set. Otherwise it is left to the times that StartRim gave it.
        bool breaksRim = Type == ModelEffectE.RimEffect && commandInfo.m_ModelEffectBreak;
        if (breaksRim && model.TryGetComponent(out CharacterEffectController? effects))
            effects.ResetRimEffect();
    }

    public override void StoreProcess() => Pools.processModelEffectPool.Recycle(this);

    private void StartMotionShadow()
    {
        int count = commandInfo.m_ModelEffectNum;
        // A count below 1 has no image to show, and it would make the total time below shorter
        // than a single life.
        if (count < 1 || QualitySettingX.Instance.Quality is QualityXLevel.LOW or QualityXLevel.NONE)
            return;
        if (!actionProcess.Owner.TryGetComponent(out MotionShadowController? shadows))
            return;
        float life = ToSeconds(commandInfo.m_ModelEffectLifeTime);
        float interval = ToSeconds(commandInfo.m_ModelEffectIntervalTime);
        // The first image needs no wait, so the total has one interval fewer than images: a life
        // of 0.5, an interval of 0.1 and a count of 4 give 0.5 + 0.1 * 3 = 0.8 seconds.
        shadows.StartMotionShadow(
            life + interval * (count - 1),
            life,
            interval,
            count,
            ConvertColor(commandInfo.m_ModelEffectMainColor),
            ConvertColor(commandInfo.m_ModelEffectRimColor),
            commandInfo.m_ModelEffectRimPower,
            commandInfo.m_ModelEffectAlpha
        );
    }

    private void StartRim()
    {
        // The flash lasts for the command's duration; m_ModelEffectLifeTime is used only for
        // after-images.
        if (actionProcess.Owner.TryGetComponent(out CharacterEffectController? effects))
            effects.SetRimEffect(
                ConvertColor(commandInfo.m_ModelEffectMainColor),
                commandInfo.m_ModelEffectRange,
                commandInfo.m_ModelEffectRimPower,
                ToSeconds(commandInfo.m_DurationTime),
                ToSeconds(commandInfo.m_ModelEffectEnterTime),
                ToSeconds(commandInfo.m_ModelEffectIntervalTime)
            );
    }

    private void StartTextureFade()
    {
        // m_ModelEffectNum is a switch here, not a count: 1 passes true and any other number
        // false. A missing controller is logged, whereas the other two effects skip it silently.
        if (actionProcess.Owner.TryGetComponent(out RenderCrossFadeController? fade))
            fade.StartRenderTextureFade(ToSeconds(commandInfo.m_DurationTime), commandInfo.m_ModelEffectNum == 1);
        else
            DebugLog.Error(
                $"There isn't any [RenderCrossFadeController] Component on Object [{actionProcess.Name}], Please Check!!!!!!"
            );
    }
}
