using System.Runtime.CompilerServices;
using LuaRuntime;

// Questions that commands ask. A script may answer nil for an object. Where a Boolean, a number or a vector is needed,
// a missing answer throws, as does an answer of the wrong type.
public partial class ActionProcess
{
    // For these three the script is only asked if the typed slot is empty.

    public float TranslateZ(int skillId, float expectationZ, int targetObjId) =>
        OnTranslateZ?.Invoke(skillId, expectationZ, targetObjId)
        ?? (
            IsSet(OnTranslateZLua)
                ? Answer<float>(Call(OnTranslateZLua).With(skillId).With(expectationZ).With(targetObjId))
                : 0f
        );

    public Vector3 GetGroundDetection(int skillid) =>
        OnGroundDetection?.Invoke(skillid) ?? Ask(OnGroundDetectionLua, skillid, Vector3.Zero);

    public bool AttackHandle(
        ColliderListener? attackListener,
        ColliderListener? hitListener,
        int skillId,
        int segmentIndex
    ) =>
        OnAttack?.Invoke(attackListener, hitListener, skillId, segmentIndex)
        ?? (
            IsSet(IfAttached(OnAttackLua))
            && Answer<bool>(Call(OnAttackLua).With(skillId).With(segmentIndex).With(attackListener).With(hitListener))
        );

    // For these both slots are asked, and the script's answer counts.

    public bool NextAction(int skillId, int targetId)
    {
        bool typed = OnNextAction?.Invoke(skillId, targetId) ?? false;
        return IsSet(OnNextActionLua) ? Answer<bool>(Call(OnNextActionLua).With(skillId).With(targetId)) : typed;
    }

    public bool CanUseSkill(int skillid) => Ask(OnCanUseSkillLua, skillid, OnCanUseSkill?.Invoke(skillid) ?? false);

    public bool ComboMomentHandle(int skillId) =>
        Ask(OnComboMomentLua, skillId, OnComboMoment?.Invoke(skillId) ?? true);

    public Vector3 WarningStart(int skillId) =>
        Ask(OnWarningStartLua, skillId, OnWarningStart?.Invoke(skillId) ?? Vector3.Zero);

    public SceneNode? GetFixedTargetPosition(int skillId, int objId) =>
        AskForNode(OnGetFixedTargetPositionLua, skillId, objId, OnGetFixedTargetPosition?.Invoke(skillId, objId));

    public SceneNode? GetFixedTargetHook(int skillId, int objId) =>
        AskForNode(OnGetFixedTargetHookLua, skillId, objId, OnGetFixedTargetHook?.Invoke(skillId, objId));

    public SceneNode? GetFixedHook(int hook, int targetType) =>
        AskForNode(OnGetHookLua, hook, targetType, OnGetHook?.Invoke(hook, targetType));

    public SceneObject? GetTarget(int skillId)
    {
        SceneObject? typed = OnGetTarget?.Invoke(skillId);
        return IsSet(OnGetTargetLua) ? Call(OnGetTargetLua).With(skillId).End<SceneObject?>() : typed;
    }

    /// <summary>The script's function is called too, but its answer is not used.</summary>
    public ActionSkillInfoWraperV1? GetSkillInfo(string skillName)
    {
        // An action may be added, and ask for its successor, before the first frame has installed the lookup.
        ActionSkillInfoWraperV1? action =
            OnGetSkillInfo is null && !hasStarted && !PREVIEWMODE
                ? FindAction(skillName)
                : OnGetSkillInfo?.Invoke(skillName);
        Call(OnGetSkillInfoLua).With(skillName).End();
        return action;
    }

    private T Ask<T>(LuaFunction? slot, int skillId, T otherwise, [CallerMemberName] string question = "")
        where T : struct => IsSet(slot) ? Answer<T>(Call(slot).With(skillId), question) : otherwise;

    private SceneNode? AskForNode(LuaFunction? slot, int first, int second, SceneNode? otherwise) =>
        IsSet(slot) ? Call(slot).With(first).With(second).End<SceneNode?>() : otherwise;

    private static T Answer<T>(ScriptCall call, [CallerMemberName] string question = "")
        where T : struct => call.End<T?>() ?? throw new LuaException($"the script gave no answer to {question}");
}
