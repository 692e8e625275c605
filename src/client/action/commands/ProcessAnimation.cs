/*
 * Plays the command's animation state, with an optional Boolean and speed change around it. Start
 * checks the state index, sets the Boolean, plays the state and then changes the speed; End clears
 * the Boolean and sets the speed to 1. PlayState picks the receiver: the scripts, or an animator
 * on the target when a preview shows a target animation. End uses the condition and targetType
 * that Start stored, so they must stay untouched in between.
 */
using System.Reflection;
using static SkillEditor.ActionEnum;

/// <summary>Asks the scripts to play an animation state, and sets the animation speed for its duration.</summary>
public sealed class ProcessAnimation : ProcessBase
{
    /// <summary>The state name of each <see cref="ControllerConditionE"/> value.</summary>
    private static readonly string[] AcitonNames = Array.ConvertAll(
        Enum.GetNames<ControllerConditionE>(),
        name => typeof(ControllerConditionE).GetField(name)!.GetCustomAttribute<RealityActionNameAttribute>()!.Name
    );

    private string condition = "";
    private int targetType;

    public override void Start()
    {
        isLoop = commandInfo.m_IsAnimationLoop;
        int animation = commandInfo.m_AnimationTriggerCondition;
        // The cast turns a negative index into a huge number, so this one comparison rejects -1 as
        // well as an index equal to the array's length.
        if ((uint)animation >= AcitonNames.Length)
            throw new InvalidDataException($"The action \"{actionName}\" asks for the unknown animation {animation}.");
        condition = AcitonNames[animation];
        targetType = commandInfo.m_AnimationTarget;
        if (commandInfo.m_AnimationBool)
            actionProcess.AnimationBoolHandle(condition, true, targetType);
        if (active)
            PlayState();
        // A speed of zero or less leaves the current speed alone. A speed of 1.5 at a timeScale of
        // 2 asks for 3.
        if (active && commandInfo.m_AnimationSpeed > 0f)
            actionProcess.AnimationSpeedChange(commandInfo.m_AnimationSpeed * timeScale);
    }

    private void PlayState()
    {
        if (actionProcess.IsPreview && commandInfo.m_IsTargetAnimation)
        {
            PlayOnTarget(actionProcess.GetFixedTargetPosition(skillId, -1));
            return;
        }
        float exitTime = isLoop ? -1f : commandInfo.m_DurationTime;
        actionProcess.AnimationHandle(condition, targetType, exitTime, commandInfo.m_AnimationMaskType);
    }

    private void PlayOnTarget(SceneNode? target)
    {
        // The caller looks up the target before this method is entered, so active is tested here,
        // after the lookup.
        if (!active || target == null)
            return;
        // "is var" matches even null and only names the result; the null test decides. If the
        // target has both animators, the plain one wins and the mask type is not used.
        if (target.GetComponent<PlayableAnimator>() is var plain && plain != null)
            plain.Play(condition);
        else if (target.GetComponent<PlayableLayerAnimator>() is var layered && layered != null)
            layered.Play(condition, commandInfo.m_AnimationMaskType);
    }

    public override void End()
    {
        if (commandInfo.m_AnimationBool)
            actionProcess.AnimationBoolHandle(condition, false, targetType);
        actionProcess.AnimationSpeedChange(1f);
    }

    public override void Reset()
    {
        condition = "";
        targetType = 0;
        base.Reset();
    }

    public override void StoreProcess() => Pools.processAnimationPool.Recycle(this);
}
