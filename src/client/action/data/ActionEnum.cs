/*
 * Gives names to the numbers that action commands, colliders and character hooks carry. Members
 * without a written value count up by one from the member before, starting at zero, so a new
 * member belongs at the end of its list: inserting one shifts every number below it and changes
 * what stored files mean. Nothing here validates a number, and casting an unlisted one to an enum
 * does not throw, so code that reads these values has to cope with strangers. Command types are
 * plain integer constants that double as indexes into the label table, while the other groups are
 * enums.
 */
namespace SkillEditor;

/// <summary>
/// The enumerations of action files. Files store the numbers, so the order of the values must not change.
/// </summary>
public static partial class ActionEnum
{
    /// <summary>The command types. Any other number, such as the default of -1, is no command.</summary>
    public static class CommandTypeE
    {
        /// <summary>
        /// Being integer constants, these compare with a command's stored type without a cast. A
        /// new type takes the next number, 31, and needs its label appended at the same index,
        /// because a lookup past the last label throws.
        /// </summary>
        public const int Animation = 0;
        public const int Effect = 1;
        public const int God = 2;
        public const int Translate = 3;
        public const int Attack = 4;
        public const int Moment = 5;
        public const int Flash = 6;
        public const int Combo = 7;
        public const int Hold = 8;
        public const int Sound = 9;
        public const int Shake = 10;
        public const int NextAction = 11;
        public const int Conceal = 12;
        public const int Warning = 13;
        public const int GroundDetection = 14;
        public const int RadialBlur = 15;
        public const int CanUseSkill = 16;
        public const int CanMove = 17;
        public const int PullTarget = 18;
        public const int Condition = 19;
        public const int Sing = 20;
        public const int BeforeShaking = 21;
        public const int Rebound = 22;
        public const int PostProcessing = 23;
        public const int ModelEffect = 24;
        public const int PointLight = 25;
        /// <summary>
        /// ToShowCommandList deletes the commands of this type from the record itself, so
        /// everything that shares the record loses them.
        /// </summary>
        public const int CameraTranslate = 26;
        public const int LinkEffect = 27;
        public const int Rotate = 28;
        public const int Weather = 29;
        public const int GrassFlow = 30;
    }

    /// <summary>Labels for authoring tools, indexed by command type.</summary>
    public static readonly string[] commandTypeCnNameLookUp =
    [
        "动画",
        "特效",
        "无敌",
        "位移",
        "攻击",
        "瞬间",
        "闪现",
        "连击",
        "硬直",
        "声音",
        "震屏",
        "后续动作",
        "隐藏",
        "预警",
        "地面检测",
        "径向模糊",
        "可用技能",
        "可移动",
        "拉拽目标",
        "条件",
        "吟唱",
        "前摇",
        "弹射",
        "后处理",
        "模型特效",
        "点光源",
        "镜头移动",
        "连线特效",
        "旋转",
        "天气",
        "草地摆动",
    ];

    /// <summary>
    /// Zero is the actor, and each effect's value equals the digit in its name, so EFFECT3 is 3.
    /// ActorAttackPartE numbers the same effect names differently, so casting between the two gives
    /// a wrong part.
    /// </summary>
    public enum ControlObjectIdE
    {
        ACTOR,
        EFFECT1,
        EFFECT2,
        EFFECT3,
        EFFECT4,
        EFFECT5,
        EFFECT6,
        EFFECT7,
        EFFECT8,
        EFFECT9,
        EFFECT10,
    }

    public enum DiaupTargetTypeE
    {
        Monster,
        OtherPlayer,
        /// <summary>
        /// This is 2, not a bit mask of the two members above, whose values are 0 and 1. Test it by
        /// equality.
        /// </summary>
        OtherPlayerOrMonster,
    }

    public enum ConditionNameType
    {
        AnimationParameters,
        KeyPad,
    }

    public enum ConditionType
    {
        /// <summary>
        /// The strict comparisons come before the inclusive ones: Less is 2 and GreaterEqual is 3.
        /// </summary>
        Equal,
        Greater,
        Less,
        GreaterEqual,
        LessEqual,
    }

    public enum EffectDirectionLockType
    {
        Normal,
        Lock,
        UnLock,
    }

    public enum EffectCollisionTypeE
    {
        Normal,
        DestroyCollisionObject,
    }

    public enum EffectBulletTypeE
    {
        Normal,
        One,
        Trajectory,
        Multiple,
        VerySlow,
    }

    public enum CanMoveTypeE
    {
        NotPlayRunAnimation,
        NotJoystick,
    }

    public enum TranslateWrapModeE
    {
        Once,
        PingPong,
    }

    public enum ConcealTypeE
    {
        Conceal,
        Show,
    }

    public enum ConcealModeE
    {
        EMPTY,
        ACTOR,
        LEFT,
        RIGHT,
        /// <summary>
        /// A separate value, 4, not LEFT and RIGHT combined: 2 | 3 is 3, which is RIGHT again.
        /// </summary>
        DOUBLE,
    }

    public enum ComboTriggerEventE
    {
        Normal,
        KeyUp,
    }

    public enum TranslateTargetE
    {
        Normal,
        Target,
        Hit,
        CustomPosition,
        AttackRange,
        TrackTarget,
        ArcToTarget,
        BlockCharge,
        TrapTarget,
    }

    public enum WarningScaleModeE
    {
        Centre,
        Progress,
    }

    public enum WarningLockAxleE
    {
        Unlock,
        Y,
        YZ,
    }

    public enum PostProcessTypeE
    {
        LensDistortionBlur,
        Sequence,
        /// <summary>
        /// This is 2, whereas the command type of the same name is 15.
        /// </summary>
        RadialBlur,
        DirectionalBlur,
        DecalFade,
        BloomHDR,
        FlowX,
        FlowSimpleX,
    }

    public enum ModelEffectE
    {
        MotionShadow,
        RimEffect,
        TextureFade,
    }

    public enum CameraTranslateTypeE
    {
        Absolutely,
        BaseOnRole,
        BaseOnCamera,
    }

    public enum CameraTranslateDisntanceTypeE
    {
        Ratio,
        /// <summary>
        /// Absolutely is 1 here but 0 in CameraTranslateTypeE, so the two settings cannot share a
        /// number.
        /// </summary>
        Absolutely,
    }

    public enum CameraShakeTypeE
    {
        ShakeByCount,
        ShakeByTime,
    }

    public enum SoundType
    {
        Normal,
        QUAVER,
        SkillVO,
        PlayOneShot,
    }

    public enum RotateFollowTypeE
    {
        NONE,
        LIMIT_SPEED,
        DIRECT,
    }

    public enum WarningBaseE
    {
        CASTER,
        TARGET,
        POS,
    }

    public enum WarningShapeE
    {
        /// <summary>
        /// Counting starts at 1 and RING is 4, so an unset value of zero matches no shape.
        /// </summary>
        CIRCLE = 1,
        SECTOR,
        RECT,
        RING,
    }

    public enum WeatherTypeE
    {
        THUNDER,
    }

    public enum AnimationTargetTypeE
    {
        ACTOR,
        HerbE,
        FISH,
        DIG,
        /// <summary>
        /// The explicit value leaves 4 to 98 free. A member added after this one without a value
        /// would become 100.
        /// </summary>
        Mount = 99,
    }

    public enum LightTypeE
    {
        POINTLIGHT,
        MAINLIGHT,
    }

    public enum TextureFadeTypeE
    {
        ORIGIN,
        TARGET,
    }

    public enum AnimationMaskTypeE
    {
        /// <summary>
        /// Starts at 1, so Full is 2 and zero is neither mask.
        /// </summary>
        HalfBody = 1,
        Full,
    }

    /// <summary>The parts of a character, or its effects, that can carry an attack collider.</summary>
    public enum ActorAttackPartE
    {
        LEFT_ARM,
        RIGHT_ARM,
        LEFT_LEG,
        RIGHT_LEG,
        /// <summary>
        /// The right weapon comes first, unlike the arms and legs, where left does.
        /// </summary>
        RIGHT_WEAPON,
        LEFT_WEAPON,
        BODY,
        HEAD,
        GROUP1,
        GROUP2,
        GROUP3,
        GROUP4,
        GROUP5,
        /// <summary>
        /// The effects start at 13, so effect n is n + 12 and EFFECT10 is 22.
        /// </summary>
        EFFECT1,
        EFFECT2,
        EFFECT3,
        EFFECT4,
        EFFECT5,
        EFFECT6,
        EFFECT7,
        EFFECT8,
        EFFECT9,
        EFFECT10,
        Charge1,
        Charge2,
        Charge3,
        Charge4,
        Charge5,
    }

    /// <summary>The attachment points of a character model.</summary>
    public enum BoneHookE
    {
        /// <summary>
        /// Hooks are found by number or by member name, since GetHook turns the enum value into
        /// text. Renaming a member therefore breaks the lookup of hooks listed under the old name.
        /// Zero is a real hook, so a listener whose hook was never set counts as this one.
        /// </summary>
        H_Foot_L,
        H_Foot_R,
        H_Hand_L,
        H_Hand_R,
        H_Head,
        H_Hit,
        H_Mount,
        H_Wing,
        H_WP_BOW,
        H_WP_WND,
        H_WP_STF,
        H_WP_HRM,
        H_WP_SLD,
        H_WP_TAX,
        H_WP_OSW,
        H_WP_SCY,
        H_WP_DGR_L,
        H_WP_DGR_R,
        H_World_01,
        H_World_02,
        H_World_03,
        H_Camera,
        H_Mouth,
        H_Nose,
        H_Eye,
        H_MountFoot_L,
        H_MountFoot_R,
        H_Mount01,
        H_Shoulder_L,
        H_Shoulder_R,
        H_Arm_L,
        H_Arm_R,
        H_Forearm_L,
        H_Forearm_R,
        H_Thigh_L,
        H_Thigh_R,
        H_Leg_L,
        H_Leg_R,
        Bone_WP_Hand_L,
        Bone_WP_Hand_R,
        H_Bip,
    }
}
