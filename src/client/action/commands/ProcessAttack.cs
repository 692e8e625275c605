/*
 * Plays out a hit on the target that GetFixedTargetPosition returns. Start looks up the target,
 * shows the sound and hit effect, starts the moves, tells actionProcess that the attack has begun
 * and then flashes the target's rim; End sends the closing notice. The notices go out even without
 * a target, while everything shown needs one. The tween is the only state kept between calls, so
 * that Reset can finish it.
 */
using Tweening;
using VQ.AB;
using VQ.Manager;
using VQ.Skill;
using SoundType = SkillEditor.ActionEnum.SoundType;

/// <summary>
/// Shows what a hit does to the target. Only a preview builds it: in live play hits are left to the scripts.
/// </summary>
public sealed class ProcessAttack : ProcessBase
{
    /// <summary>The last knock-back that this command has started.</summary>
    private Tweener? _Tweener;

    public override void Start()
    {
        SceneNode? target = actionProcess.GetFixedTargetPosition(skillId, -1);
        // Tested after the lookup, and again after StartAttackSkillHandle, so that nothing more is
        // shown if one of those calls has cleared active.
        if (!active)
            return;
        if (target != null)
        {
            ShowHit(target);
            KnockBack(target);
        }
        actionProcess.StartAttackSkillHandle(skillId, segmentIndex);
        if (active && target != null && actionProcess.IsPreview && commandInfo.m_AttackFlash)
            FlashRim(target);
    }

    public override void End() => actionProcess.EndAttackSkillHandle(skillId, segmentIndex);

    public override void Reset()
    {
        // Completing the tween, not just stopping it, keeps the target from being left halfway
        // through a move.
        _Tweener?.Kill(complete: true);
        _Tweener = null;
        base.Reset();
    }

    public override void StoreProcess() => Pools.processAttackPool.Recycle(this);

    private void ShowHit(SceneNode target)
    {
        // Only the QUAVER type plays a sound here. Any other type skips the sound but still goes
        // on to the hit effect.
        if (commandInfo.m_AttackHitSound.Length > 0 && (SoundType)commandInfo.m_SoundType == SoundType.QUAVER)
            VQ_SoundManager.GetInstance().PlayOneShot(commandInfo.m_AttackHitSound, target.Owner);
        if (!commandInfo.m_AttackShowHitEffect || commandInfo.m_AttackHitEffectName.Length == 0)
            return;
        SceneObject? effect = VQ_SceneObject_AB.CreateInstantiateLua(commandInfo.m_AttackHitEffectName);
        SceneNode? hook = EffectHookManager.FindHook(target, commandInfo.m_AttackHitDummy);
        // Without a hook the effect keeps the position it was created with, and it still gets its
        // limited duration below.
        if (effect != null && hook != null)
            effect.Node.Position = hook.Position;
        VQ_SceneObject_AB.DestroyLua(effect, commandInfo.m_AttackHitEffectDuration);
    }

    private void KnockBack(SceneNode target)
    {
        if (transform == null)
            return;
        float distance = commandInfo.m_AttackBehaviourBackDistance;
        float speed = commandInfo.m_AttackBehaviourBackSpeed;
        // Measured once, before any tween starts, so both pulls below work from the same distance.
        // The flags are tested independently of each other, not as alternatives.
        float gap = Vector3.Distance(transform.Position, target.Position);
        if (commandInfo.m_AttackBehaviourBack)
            _Tweener = Throw(0f);
        if (commandInfo.m_AttackBehaviourDiaup)
            _Tweener = Throw(commandInfo.m_AttackBehaviourAirHeight);
        // With a gap of 5 and a distance of 2 the target is pulled by 3. At a gap of 2 or less it
        // is near enough and this pull is left out, while m_IsZoomIn asks for the whole gap of 5.
        if (commandInfo.m_AttackBehaviourZoom && distance < gap)
            _Tweener = Pull(gap - distance);
        if (commandInfo.m_IsZoomIn)
            _Tweener = Pull(gap);

        // Knock-back and launch share this call and differ only in height, which is 0 for the
        // knock-back. The direction is the forward axis of transform, not the line between the two
        // characters.
        Tweener? Throw(float height) =>
            ActionProcess.DiaupWithFixationDir(target, distance, transform.Forward, height, speed, skillId, true);

        // The target is taken to face the attacker.
        Tweener? Pull(float way) => ActionProcess.RepelWithFixationPos(target, way, speed, skillId, true);
    }

    private void FlashRim(SceneNode target)
    {
        if (target.Owner.TryGetComponent(out CharacterEffectController? effects))
            effects.SetRimEffect(
                ConvertColor(commandInfo.m_ModelEffectMainColor),
                commandInfo.m_ModelEffectRange,
                commandInfo.m_ModelEffectRimPower,
                commandInfo.m_ModelEffectLifeTime,
                commandInfo.m_ModelEffectEnterTime,
                commandInfo.m_ModelEffectIntervalTime
            );
    }
}
