/*
 * Keeps the callback fields that the notice and question methods read at the moment they run. The
 * Add and Remove methods combine delegates in the typed fields, while a plain assignment to a
 * field replaces all its listeners at once. Where a delegate returns a value, its listeners all
 * run in the order they were added, and the last one's answer counts. ClearSlots finds the fields
 * by reflection and empties them once the player is destroyed and its last action has been
 * removed.
 */
using System.Reflection;
using LuaRuntime;
using static SkillEditor.ActionEnum;

// The slots through which a player reports and asks. Client code fills the typed ones, scripts those ending in "Lua".
public partial class ActionProcess
{
    public delegate bool OnNextActionDelegate(int skiId, int targetId);
    /// <summary>
    /// Null is a valid answer. If the matching script function is alive, its answer replaces this
    /// one, even when it is nil.
    /// </summary>
    public delegate SceneNode? GetTransform(int skiId, int objId);
    /// <summary>
    /// Has the same shape as Converter&lt;int, bool&gt; but is a distinct type, so a stored
    /// delegate of one cannot be assigned to a slot of the other.
    /// </summary>
    public delegate bool GetResult(int skilId);
    /// <summary>
    /// Listeners get the two colliders first, whereas AttackHandle gives the script the skill and
    /// segment first and the colliders last.
    /// </summary>
    public delegate bool AttackFunc(
        ColliderListener? attackListener,
        ColliderListener? hitListener,
        int skillId,
        int segmentIndex
    );
    public delegate float OnTranslateZDelegate(int skiId, float expectationZ, int targetObjId);
    public delegate void OnCameraTranslateDelegate(
        float distance,
        bool canRotateX,
        float angleX,
        bool canRotateY,
        float angleY,
        float fov,
        float castTime,
        bool lockX,
        bool lockY,
        bool lockDistance,
        int distanceType
    );

    /// <summary>
    /// GetFields without flags returns public fields only, so a new public slot is picked up here
    /// by its type, while a private field or a property would keep its value when the slots are
    /// cleared. It returns static fields too: a public static delegate added to this class would be
    /// emptied along with one player's slots.
    /// </summary>
    private static readonly FieldInfo[] Slots = Array.FindAll(
        typeof(ActionProcess).GetFields(),
        slot => slot.FieldType == typeof(LuaFunction) || slot.FieldType.IsAssignableTo(typeof(Delegate))
    );

    public Action<int>? OnStartSkill;
    public Action<int>? OnRunningSkill;
    public Action<int>? OnEndSkill;
    public Action<int, int>? OnStartAttackSkill;
    public Action<int, int>? OnEndAttackSkill;
    /// <summary>
    /// With neither a listener nor a script function the answer is true, whereas OnCanUseSkill then
    /// gives false. A live script function has the last word, but the listeners are called all the
    /// same.
    /// </summary>
    public Converter<int, bool>? OnComboMoment;
    public Action<string, SceneNode?>? OnPlaySkillVo;
    public Action<string, float, int>? OnAnimation;
    public Action<string, bool>? OnAnimationBool;
    public Action<float>? OnAnimationSpeedChange;
    public Action<int, ConcealModeE>? OnHiddenWeapon;
    public Action<int, ConcealModeE>? OnShowWeapon;
    public Converter<int, Vector3>? OnWarningStart;
    /// <summary>
    /// The script is asked only while this is null, so a single listener silences
    /// OnGroundDetectionLua. OnAttack and OnTranslateZ silence their script functions in the same
    /// way.
    /// </summary>
    public Converter<int, Vector3>? OnGroundDetection;
    /// <summary>
    /// Called even when the script decides. If OnGetTargetLua is alive and answers nil, the target
    /// is null although a listener found one.
    /// </summary>
    public Converter<int, SceneObject?>? OnGetTarget;
    public AttackFunc? OnAttack;
    /// <summary>
    /// WhenStarted assigns FindAction here unless PREVIEWMODE is set, which drops any listener
    /// added earlier. Until then, outside PREVIEWMODE, GetSkillInfo looks the action up itself if
    /// this is null.
    /// </summary>
    public Converter<string, ActionSkillInfoWraperV1?>? OnGetSkillInfo;
    public OnNextActionDelegate? OnNextAction;
    public Action<int>? OnConditionEnd;
    public OnTranslateZDelegate? OnTranslateZ;
    public Action<int, bool>? OnTranslateLock;
    /// <summary>
    /// The values are the horizontal speed, the destination, and whether the vertical offset
    /// differs from 0.
    /// </summary>
    public Action<float, Vector3, bool>? OnTranslateStart;
    public Action? OnTranslateEnd;
    public OnCameraTranslateDelegate? OnCameraTranslate;
    public Action<bool, float>? OnCameraTranslateOver;
    public Action<int, float, float, bool>? OnSingingBarStart;
    public Action<int>? OnSingingBarEnd;
    public GetResult? OnCanUseSkill;
    public Action<int>? OnCanUseSkillEnd;
    public Action<int, int, bool>? OnCanMove;
    public GetTransform? OnGetFixedTargetPosition;
    public GetTransform? OnGetFixedTargetHook;
    /// <summary>
    /// The two numbers are a hook and a target type, not a skill and an object as in GetTransform.
    /// The compiler cannot tell them apart.
    /// </summary>
    public Func<int, int, SceneNode?>? OnGetHook;

    // These two can be set, but are never called.
    public Action<int, bool>? OnMainHoldSkill;
    public Action<int, bool>? OnHoldSkill;

    public LuaFunction? OnStartSkillLua;
    public LuaFunction? OnRunningSkillLua;
    public LuaFunction? OnMainHoldSkillLua;
    public LuaFunction? OnHoldSkillLua;
    public LuaFunction? OnEndSkillLua;
    public LuaFunction? OnStartAttackSkillLua;
    public LuaFunction? OnEndAttackSkillLua;
    public LuaFunction? OnComboMomentLua;
    /// <summary>
    /// This function, the three animation functions below and OnAttackLua are called only while a
    /// live table is attached. The other script slots need just a live function.
    /// </summary>
    public LuaFunction? OnPlaySkillVOLua;
    public LuaFunction? OnAnimationLua;
    public LuaFunction? OnAnimationBoolLua;
    public LuaFunction? OnAnimationSpeedChangeLua;
    public LuaFunction? OnHiddenWeaponLua;
    public LuaFunction? OnShowWeaponLua;
    public LuaFunction? OnWarningStartLua;
    public LuaFunction? OnGroundDetectionLua;
    public LuaFunction? OnGetTargetLua;
    public LuaFunction? OnAttackLua;
    public LuaFunction? OnGetSkillInfoLua;
    public LuaFunction? OnNextActionLua;
    public LuaFunction? OnConditionEndLua;
    /// <summary>
    /// Asked only if OnTranslateZ is null. If this is empty as well, TranslateZ answers 0.
    /// </summary>
    public LuaFunction? OnTranslateZLua;
    public LuaFunction? OnTranslateLockLua;
    public LuaFunction? OnTranslateStartLua;
    public LuaFunction? OnTranslateEndLua;
    public LuaFunction? OnCameraTranslateLua;
    public LuaFunction? OnCameraTranslateOverLua;
    public LuaFunction? OnSingingBarStartLua;
    public LuaFunction? OnSingingBarEndLua;
    public LuaFunction? OnGravityStartLua;
    public LuaFunction? OnCanUseSkillLua;
    public LuaFunction? OnCanUseSkillEndLua;
    public LuaFunction? OnCanMoveLua;
    public LuaFunction? OnGetFixedTargetPositionLua;
    public LuaFunction? OnGetFixedTargetHookLua;
    public LuaFunction? OnGetHookLua;
    public LuaFunction? OnStartSkillRotateLua;
    public LuaFunction? OnEndSkillRotateLua;

    // Each of these is called once in place of the regular slot, and then cleared.
    public LuaFunction? OnStartSkillLuaOverride;
    /// <summary>
    /// Not tied to a skill: the next end notice of any action of this player uses it up. As Stop
    /// leaves the end notices to the next frame, another action may end first and take an override
    /// that was meant for the stopped one.
    /// </summary>
    public LuaFunction? OnEndSkillLuaOverride;

    /// <summary>
    /// A null listener changes nothing, and one added twice is called twice. Delegates are
    /// immutable, so a listener added during a notice is first called in the next one.
    /// </summary>
    public void AddAnimationListener(Action<string, float, int>? listener) => OnAnimation += listener;

    /// <summary>
    /// Takes out one occurrence, the last that matches in target and method. A lambda written anew
    /// does not match the one that was added, so the caller has to keep the delegate. Removing the
    /// last listener leaves the slot null.
    /// </summary>
    public void RemoveAnimationListener(Action<string, float, int>? listener) => OnAnimation -= listener;

    /// <summary>
    /// A caller detaches this with -= on the public field, or leaves it there until ClearSlots.
    /// </summary>
    public void AddAnimationBoolListener(Action<string, bool>? listener) => OnAnimationBool += listener;

    public void AddAnimationSpeedListener(Action<float>? listener) => OnAnimationSpeedChange += listener;

    /// <summary>
    /// The first listener takes the question away from the script, and its false is final:
    /// AttackHandle turns to OnAttackLua only when there is no listener at all.
    /// </summary>
    public void AddSkillAttackListener(AttackFunc? listener) => OnAttack += listener;

    /// <summary>
    /// Once the last listener is gone, AttackHandle asks the script again.
    /// </summary>
    public void RemoveSkillAttackListener(AttackFunc? listener) => OnAttack -= listener;

    /// <summary>
    /// Add this after the player has started, or the assignment in WhenStarted replaces it. It then
    /// runs after FindAction and its answer counts, so a null from it hides an action that
    /// FindAction found.
    /// </summary>
    public void AddGetSkillInfoListener(Converter<string, ActionSkillInfoWraperV1?>? listener) =>
        OnGetSkillInfo += listener;

    /// <summary>
    /// With FindAction installed and one listener added, removal makes FindAction's answer count
    /// again.
    /// </summary>
    public void RemoveGetSkillInfoListener(Converter<string, ActionSkillInfoWraperV1?>? listener) =>
        OnGetSkillInfo -= listener;

    public void AddOnGetTargetListener(Converter<int, SceneObject?>? listener) => OnGetTarget += listener;

    public void RemoveOnGetTargetListener(Converter<int, SceneObject?>? listener) => OnGetTarget -= listener;

    public void AddSkillStartListener(Action<int>? listener) => OnStartSkill += listener;

    public void RemoveSkillStartListener(Action<int>? listener) => OnStartSkill -= listener;

    public void AddSkillRunningListener(Action<int>? listener) => OnRunningSkill += listener;

    public void RemoveSkillRunningListener(Action<int>? listener) => OnRunningSkill -= listener;

    public void AddSkillHoldListener(Action<int, bool>? listener) => OnHoldSkill += listener;

    public void RemoveSkillHoldListener(Action<int, bool>? listener) => OnHoldSkill -= listener;

    public void AddSkillEndListener(Action<int>? listener) => OnEndSkill += listener;

    public void RemoveSkillEndListener(Action<int>? listener) => OnEndSkill -= listener;

    public void AddHiddenWeaponListener(Action<int, ConcealModeE>? listener) => OnHiddenWeapon += listener;

    public void RemoveHiddenWeaponListener(Action<int, ConcealModeE>? listener) => OnHiddenWeapon -= listener;

    public void AddShowWeaponListener(Action<int, ConcealModeE>? listener) => OnShowWeapon += listener;

    public void RemoveShowWeaponListener(Action<int, ConcealModeE>? listener) => OnShowWeapon -= listener;

    public void AddWarningStartListener(Converter<int, Vector3>? listener) => OnWarningStart += listener;

    public void RemoveWarningStartListener(Converter<int, Vector3>? listener) => OnWarningStart -= listener;

    public void AddGetFixedTargetPositionListener(GetTransform? listener) => OnGetFixedTargetPosition += listener;

    public void RemoveGetFixedTargetPositionListener(GetTransform? listener) => OnGetFixedTargetPosition -= listener;

    public void AddGetFixedTargetHookListener(GetTransform? listener) => OnGetFixedTargetHook += listener;

    public void RemoveGetFixedTargetHookListener(GetTransform? listener) => OnGetFixedTargetHook -= listener;

    public void AddStartAttackSkillListener(Action<int, int>? listener) => OnStartAttackSkill += listener;

    public void RemoveStartAttackSkillListener(Action<int, int>? listener) => OnStartAttackSkill -= listener;

    public void AddEndAttackSkillListener(Action<int, int>? listener) => OnEndAttackSkill += listener;

    public void RemoveEndAttackSkillListener(Action<int, int>? listener) => OnEndAttackSkill -= listener;

    /// <summary>
    /// The last listener decides: if the first answers true and the second false, the typed answer
    /// is false.
    /// </summary>
    public void AddComboMomentListener(Converter<int, bool>? listener) => OnComboMoment += listener;

    public void RemoveComboMomentListener(Converter<int, bool>? listener) => OnComboMoment -= listener;

    public void AddPlaySKillVOListener(Action<string, SceneNode?>? listener) => OnPlaySkillVo += listener;

    public void AddGetHookListener(Func<int, int, SceneNode?>? listener) => OnGetHook += listener;

    public void RemoveGetHookListener(Func<int, int, SceneNode?>? listener) => OnGetHook -= listener;

    public void AddConditionEndListener(Action<int>? listener) => OnConditionEnd += listener;

    public void RemoveConditionEndListener(Action<int>? listener) => OnConditionEnd -= listener;

    /// <summary>
    /// NextAction uses the last listener's answer only while OnNextActionLua is empty or dead.
    /// </summary>
    public void AddNextActionListener(OnNextActionDelegate? listener) => OnNextAction += listener;

    public void RemoveNextActionListener(OnNextActionDelegate? listener) => OnNextAction -= listener;

    /// <summary>Despite its name, this listens to the end of a CanUseSkill command.</summary>
    public void AddGetFixedTargetListener(Action<int>? listener) => OnCanUseSkillEnd += listener;

    /// <summary>
    /// Works on OnCanUseSkillEnd, so it does not touch the listeners of the fixed target position
    /// or hook.
    /// </summary>
    public void RemoveGetFixedTargetListener(Action<int>? listener) => OnCanUseSkillEnd -= listener;

    public void AddCanMoveListener(Action<int, int, bool>? listener) => OnCanMove += listener;

    public void RemoveCanMoveListener(Action<int, int, bool>? listener) => OnCanMove -= listener;

    /// <summary>
    /// These listeners answer whether a skill can be used, while those in OnCanUseSkillEnd are only
    /// told of an end.
    /// </summary>
    public void AddIsCanUseSkillListener(GetResult? listener) => OnCanUseSkill += listener;

    public void RemoveIsCanUseSkillListener(GetResult? listener) => OnCanUseSkill -= listener;

    public void AddGroundDetectionListener(Converter<int, Vector3>? listener) => OnGroundDetection += listener;

    public void RemoveGroundDetectionListener(Converter<int, Vector3>? listener) => OnGroundDetection -= listener;

    /// <summary>
    /// With several listeners the results are not added up: answers of 2 and 5 give 5.
    /// </summary>
    public void AddTranslateZListener(OnTranslateZDelegate? listener) => OnTranslateZ += listener;

    public void RemoveTranslateZListener(OnTranslateZDelegate? listener) => OnTranslateZ -= listener;

    /// <summary>Lets go of everything that the scripts gave, so that the garbage collectors can free it.</summary>
    private void ClearSlots()
    {
        // The table is a private field and so not among Slots; it has to be dropped separately.
        _LuaTable = null;
        // Typed and script slots are emptied alike, which also releases the listeners' targets. A
        // second run changes nothing, and one does occur: removing the last action can clear the
        // slots just before WhenDestroyed checks again. A later notice reaches nobody, and a later
        // question gets its default.
        foreach (FieldInfo slot in Slots)
            slot.SetValue(this, null);
    }
}
