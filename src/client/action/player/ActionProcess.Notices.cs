/*
 * Tells client listeners and scripts what a player's actions are doing. A public method takes the
 * values of one event, invokes the typed delegate if the event has one, and then builds a script
 * call: Call checks the slot and puts the attached table first, With adds the values in the order
 * in which the function receives them, and End closes the chain. The start, running and end
 * notices go through RaiseGuarded, so the script hears of them even after a listener's error; in
 * the other notices such an error leaves the method before the script call.
 */
using LuaRuntime;
using static SkillEditor.ActionEnum;

// Notices go to the typed slot first, and then to the script's function.
public partial class ActionProcess
{
    /// <summary>
    /// AddAction registers this with the actions it queues. The override is looked up only after
    /// the typed listeners have run, so one that a listener sets here already serves this same
    /// notice.
    /// </summary>
    public void StartSkillHandle(int skillId)
    {
        RaiseGuarded(OnStartSkill, skillId);
        Call(TakeOverride(ref OnStartSkillLuaOverride) ?? OnStartSkillLua).With(skillId).End();
    }

    public void RunningSkillHandle(int skillId)
    {
        RaiseGuarded(OnRunningSkill, skillId);
        Call(OnRunningSkillLua).With(skillId).End();
    }

    public void MainHoldSkillHandle(int skillId, bool IsHoldStart) =>
        Call(OnMainHoldSkillLua).With(skillId).With(IsHoldStart).End();

    /// <summary>
    /// RemoveProcess brings this about by releasing an action that has already left the list, so
    /// IsAllOver can be true in here. After the player's destruction the slots are kept until the
    /// outermost removal is done; otherwise this notice would find them empty.
    /// </summary>
    public void EndSkillHandle(int skillId)
    {
        RaiseGuarded(OnEndSkill, skillId);
        Call(TakeOverride(ref OnEndSkillLuaOverride) ?? OnEndSkillLua).With(skillId).End();
    }

    public void HoldSkillHandle(
        int skillId,
        bool IsHoldJoystick,
        bool IsHoldRotate,
        bool IsHoldCurrentSki,
        bool IsHoldOtherSki,
        float angleSpeed
    ) =>
        Call(OnHoldSkillLua)
            .With(skillId)
            .With(IsHoldJoystick)
            .With(IsHoldRotate)
            .With(IsHoldCurrentSki)
            .With(IsHoldOtherSki)
            .With(angleSpeed)
            .End();

    public void StartAttackSkillHandle(int skillId, int segment)
    {
        OnStartAttackSkill?.Invoke(skillId, segment);
        Call(OnStartAttackSkillLua).With(skillId).With(segment).End();
    }

    public void EndAttackSkillHandle(int skillId, int segment)
    {
        OnEndAttackSkill?.Invoke(skillId, segment);
        Call(OnEndAttackSkillLua).With(skillId).With(segment).End();
    }

    public void AnimationHandle(string condition, int targetType, float exitTime, int layerMask)
    {
        // Typed listeners are not told the target type. The script gets it as the second value,
        // before the exit time.
        OnAnimation?.Invoke(condition, exitTime, layerMask);
        Call(IfAttached(OnAnimationLua)).With(condition).With(targetType).With(exitTime).With(layerMask).End();
    }

    public void AnimationBoolHandle(string condition, bool val, int targetType)
    {
        OnAnimationBool?.Invoke(condition, val);
        Call(IfAttached(OnAnimationBoolLua)).With(condition).With(val).With(targetType).End();
    }

    public void AnimationSpeedChange(float speed)
    {
        OnAnimationSpeedChange?.Invoke(speed);
        Call(IfAttached(OnAnimationSpeedChangeLua)).With(speed).End();
    }

    public void PlaySkillVOHandle(string soundName, SceneNode? transform)
    {
        OnPlaySkillVo?.Invoke(soundName, transform);
        Call(IfAttached(OnPlaySkillVOLua)).With(soundName).With(transform).End();
    }

    public void HiddenWeaponHandle(int skillId, ConcealModeE weaponMode)
    {
        OnHiddenWeapon?.Invoke(skillId, weaponMode);
        Call(OnHiddenWeaponLua).With(skillId).With(weaponMode).End();
    }

    public void ShowWeaponHandle(int skillId, ConcealModeE weaponMode)
    {
        OnShowWeapon?.Invoke(skillId, weaponMode);
        Call(OnShowWeaponLua).With(skillId).With(weaponMode).End();
    }

    public void ConditionEnd(int skillId)
    {
        OnConditionEnd?.Invoke(skillId);
        Call(OnConditionEndLua).With(skillId).End();
    }

    public void TranslateLock(int skillId, bool isStart)
    {
        OnTranslateLock?.Invoke(skillId, isStart);
        Call(OnTranslateLockLua).With(skillId).With(isStart).End();
    }

    public void TranslateStart(
        float horiSpeed,
        Vector3 horiDest,
        float vertTime,
        float vertOffset,
        int targetID,
        int cmdIndex
    )
    {
        // Typed listeners learn only whether there is an offset: -1.5 gives true, 0 gives false.
        // Its size and time, the target and the command index go to the script alone.
        OnTranslateStart?.Invoke(horiSpeed, horiDest, vertOffset != 0f);
        Call(OnTranslateStartLua)
            .With(horiSpeed)
            .With(horiDest)
            .With(vertTime)
            .With(vertOffset)
            .With(targetID)
            .With(cmdIndex)
            .End();
    }

    public void TranslateEnd()
    {
        OnTranslateEnd?.Invoke();
        Call(OnTranslateEndLua).End();
    }

    /// <summary>
    /// There is no typed slot for this, so without a live function in OnGravityStartLua nothing
    /// happens.
    /// </summary>
    public void ProcessGravityStart(bool disableGravity) => Call(OnGravityStartLua).With(disableGravity).End();

    /// <summary>Despite their names, the three "unlock" arguments are the command's lock flags.</summary>
    public void CameraTranslate(
        float distance,
        bool canRotateX,
        float angleX,
        bool canRotateY,
        float angleY,
        float fov,
        float castTime,
        bool unlockX,
        bool unlockY,
        bool unlockDistance,
        int distanceType
    )
    {
        // Both sides get the eleven values in the same order. Neighbours often share a type, so a
        // swapped pair would still compile.
        OnCameraTranslate?.Invoke(
            distance,
            canRotateX,
            angleX,
            canRotateY,
            angleY,
            fov,
            castTime,
            unlockX,
            unlockY,
            unlockDistance,
            distanceType
        );
        Call(OnCameraTranslateLua)
            .With(distance)
            .With(canRotateX)
            .With(angleX)
            .With(canRotateY)
            .With(angleY)
            .With(fov)
            .With(castTime)
            .With(unlockX)
            .With(unlockY)
            .With(unlockDistance)
            .With(distanceType)
            .End();
    }

    public void CameraTranslateOver(bool needRecover, float recoverTime)
    {
        OnCameraTranslateOver?.Invoke(needRecover, recoverTime);
        Call(OnCameraTranslateOverLua).With(needRecover).With(recoverTime).End();
    }

    public void SingingBarStart(int skiId, float startTime, float duration, bool canBreak)
    {
        OnSingingBarStart?.Invoke(skiId, startTime, duration, canBreak);
        Call(OnSingingBarStartLua).With(skiId).With(startTime).With(duration).With(canBreak).End();
    }

    public void SingingBarEnd(int skiId)
    {
        OnSingingBarEnd?.Invoke(skiId);
        Call(OnSingingBarEndLua).With(skiId).End();
    }

    public void CanUseSkillEnd(int skillId)
    {
        OnCanUseSkillEnd?.Invoke(skillId);
        Call(OnCanUseSkillEndLua).With(skillId).End();
    }

    public void CanMovel(int skillid, int canMoveType, bool isCan)
    {
        OnCanMove?.Invoke(skillid, canMoveType, isCan);
        Call(OnCanMoveLua).With(skillid).With(canMoveType).With(isCan).End();
    }

    public void StartSkillRotateHandle(float angleSpeed, float duration, int followType, int targetID) =>
        Call(OnStartSkillRotateLua).With(angleSpeed).With(duration).With(followType).With(targetID).End();

    public void EndSkillRotateHandle() => Call(OnEndSkillRotateLua).End();

    /// <summary>
    /// Begins a call with the attached table as first argument. For an empty slot the call does nothing.
    /// </summary>
    private ScriptCall Call(LuaFunction? slot) => IsSet(slot) ? slot!.Begin().With(_LuaTable) : default;

    /// <summary>
    /// A function that is no longer alive counts as an empty slot, so a question falls back to the
    /// typed answer or a default and does not call it.
    /// </summary>
    private static bool IsSet(LuaFunction? slot) => slot is { IsAlive: true };

    /// <summary>
    /// Null makes Call return the empty call. Notices that skip this check are sent even when no
    /// live table is attached.
    /// </summary>
    private LuaFunction? IfAttached(LuaFunction? slot) => _LuaTable is { IsAlive: true } ? slot : null;

    /// <summary>
    /// The slot is emptied before the function runs, so an override set from inside that call is
    /// kept for the next notice. A dead override stays in the slot, and the null returned for it
    /// sends the caller to the regular function.
    /// </summary>
    private static LuaFunction? TakeOverride(ref LuaFunction? slot) =>
        IsSet(slot) ? Interlocked.Exchange(ref slot, null) : null;

    /// <summary>
    /// Raises a notice of the action itself. No command's step guards these, and a listener's error must not keep the
    /// other actions from being stepped.
    /// </summary>
    private static void RaiseGuarded(Action<int>? listeners, int skillId)
    {
        // One catch covers the whole chain of listeners: if the second of three throws, the first
        // has run, the third is skipped, and the script call after this method still follows. That
        // script call itself lies outside the guard.
        try
        {
            listeners?.Invoke(skillId);
        }
        catch (Exception error)
        {
            DebugLog.Exception(error);
        }
    }
}
