/*
 * Pairs each animation that a command can ask for with the name of the animation state to play.
 * The name sits in an attribute on the enum's field, so code that holds a value has to read it by
 * reflection and not from the value's own text. The values are numbered by their place in the
 * list, from 0 for NORMAL1 to 138 for DoubleExpression20. A value inserted in between would
 * renumber those after it, and any number stored outside the code would then mean another
 * animation.
 */
namespace SkillEditor;

public static partial class ActionEnum
{
    /// <summary>The name of the animation state that a <see cref="ControllerConditionE"/> value plays.</summary>
    [AttributeUsage(AttributeTargets.Field)]
    public sealed class RealityActionNameAttribute(string name) : Attribute
    {
        /// <summary>
        /// Reached through the field's attributes: the field SKILL1 gives Skill01.
        /// </summary>
        public string Name => name;
    }

    /// <summary>The animations that an Animation command can ask for.</summary>
    public enum ControllerConditionE
    {
        /// <summary>
        /// This is 0, so a variable left at its default means this animation. NORMAL1 to NORMAL5
        /// play Attack01 to Attack05, a different word and not only a different case.
        /// </summary>
        [RealityActionName("Attack01")]
        NORMAL1,

        [RealityActionName("Attack02")]
        NORMAL2,

        [RealityActionName("Attack03")]
        NORMAL3,

        [RealityActionName("Attack04")]
        NORMAL4,

        [RealityActionName("Attack05")]
        NORMAL5,

        /// <summary>
        /// SKILL1 to SKILL10 are 5 to 14, the skill's number plus 4. The state names pad the number
        /// to two digits, so changing the case of the enum's name does not give them.
        /// </summary>
        [RealityActionName("Skill01")]
        SKILL1,

        [RealityActionName("Skill02")]
        SKILL2,

        [RealityActionName("Skill03")]
        SKILL3,

        [RealityActionName("Skill04")]
        SKILL4,

        [RealityActionName("Skill05")]
        SKILL5,

        [RealityActionName("Skill06")]
        SKILL6,

        [RealityActionName("Skill07")]
        SKILL7,

        [RealityActionName("Skill08")]
        SKILL8,

        [RealityActionName("Skill09")]
        SKILL9,

        [RealityActionName("Skill10")]
        SKILL10,

        /// <summary>
        /// RUN, IDLE and BIRTH are 15 to 17 and split the skills, so SKILL10 + 1 is RUN and not
        /// SKILL11.
        /// </summary>
        [RealityActionName("Run")]
        RUN,

        [RealityActionName("Idle")]
        IDLE,

        [RealityActionName("Birth")]
        BIRTH,

        /// <summary>
        /// From here to SKILL40 the value is the skill's number plus 7: SKILL11 is 18 and SKILL40
        /// is 47. Code that computes a value from a skill's number needs both offsets.
        /// </summary>
        [RealityActionName("Skill11")]
        SKILL11,

        [RealityActionName("Skill12")]
        SKILL12,

        [RealityActionName("Skill13")]
        SKILL13,

        [RealityActionName("Skill14")]
        SKILL14,

        [RealityActionName("Skill15")]
        SKILL15,

        [RealityActionName("Skill16")]
        SKILL16,

        [RealityActionName("Skill17")]
        SKILL17,

        [RealityActionName("Skill18")]
        SKILL18,

        [RealityActionName("Skill19")]
        SKILL19,

        [RealityActionName("Skill20")]
        SKILL20,

        [RealityActionName("Skill21")]
        SKILL21,

        [RealityActionName("Skill22")]
        SKILL22,

        [RealityActionName("Skill23")]
        SKILL23,

        [RealityActionName("Skill24")]
        SKILL24,

        [RealityActionName("Skill25")]
        SKILL25,

        [RealityActionName("Skill26")]
        SKILL26,

        [RealityActionName("Skill27")]
        SKILL27,

        [RealityActionName("Skill28")]
        SKILL28,

        [RealityActionName("Skill29")]
        SKILL29,

        [RealityActionName("Skill30")]
        SKILL30,

        [RealityActionName("Skill31")]
        SKILL31,

        [RealityActionName("Skill32")]
        SKILL32,

        [RealityActionName("Skill33")]
        SKILL33,

        [RealityActionName("Skill34")]
        SKILL34,

        [RealityActionName("Skill35")]
        SKILL35,

        [RealityActionName("Skill36")]
        SKILL36,

        [RealityActionName("Skill37")]
        SKILL37,

        [RealityActionName("Skill38")]
        SKILL38,

        [RealityActionName("Skill39")]
        SKILL39,

        [RealityActionName("Skill40")]
        SKILL40,

        [RealityActionName("Looting")]
        LOOTING,

        [RealityActionName("Throw")]
        THROW,

        [RealityActionName("Roll")]
        ROLL,

        [RealityActionName("Shifa")]
        SHIFA,

        [RealityActionName("Knockdoor")]
        KNOCKDOOR,

        [RealityActionName("Hit")]
        HIT,

        [RealityActionName("Down")]
        DOWN,

        /// <summary>
        /// The casing follows no single rule: Getup here, but LevelUp and JumpUp below. Copy a
        /// state's name instead of deriving it.
        /// </summary>
        [RealityActionName("Getup")]
        GETUP,

        [RealityActionName("Dizzy")]
        DIZZY,

        /// <summary>
        /// MOTION01 to MOTION08 are 57 to 64; the series goes on at MOTION09, further down, with
        /// another offset.
        /// </summary>
        [RealityActionName("Motion01")]
        MOTION01,

        [RealityActionName("Motion02")]
        MOTION02,

        [RealityActionName("Motion03")]
        MOTION03,

        [RealityActionName("Motion04")]
        MOTION04,

        [RealityActionName("Motion05")]
        MOTION05,

        [RealityActionName("Motion06")]
        MOTION06,

        [RealityActionName("Motion07")]
        MOTION07,

        [RealityActionName("Motion08")]
        MOTION08,

        [RealityActionName("RollBack")]
        ROLLBACK,

        [RealityActionName("Horn")]
        HORN,

        [RealityActionName("Read")]
        READ,

        [RealityActionName("Die")]
        DIE,

        [RealityActionName("Dig")]
        DIG,

        [RealityActionName("Fish")]
        FISH,

        [RealityActionName("Drug")]
        DRUG,

        [RealityActionName("HitHard")]
        HITHARD,

        [RealityActionName("LevelUp")]
        LEVELUP,

        [RealityActionName("HuDong")]
        HUDONG,

        [RealityActionName("TeleportDown")]
        TELEPORTDOWN,

        [RealityActionName("TeleportUp")]
        TELEPORTUP,

        /// <summary>
        /// The three Banyun values are spelled just like their states, as are Pelor, Kneeldown and
        /// the DoubleExpression values; the others differ at least in case.
        /// </summary>
        [RealityActionName("Banyun")]
        Banyun,

        [RealityActionName("Banyun_Up")]
        Banyun_Up,

        [RealityActionName("Banyun_Down")]
        Banyun_Down,

        [RealityActionName("JumpUp")]
        JUMPUP,

        [RealityActionName("Looting_L")]
        LOOTING_L,

        /// <summary>
        /// EMOTE01 to EMOTE09 are 82 to 90, the emote's number plus 81.
        /// </summary>
        [RealityActionName("Emote01")]
        EMOTE01,

        [RealityActionName("Emote02")]
        EMOTE02,

        [RealityActionName("Emote03")]
        EMOTE03,

        [RealityActionName("Emote04")]
        EMOTE04,

        [RealityActionName("Emote05")]
        EMOTE05,

        [RealityActionName("Emote06")]
        EMOTE06,

        [RealityActionName("Emote07")]
        EMOTE07,

        [RealityActionName("Emote08")]
        EMOTE08,

        [RealityActionName("Emote09")]
        EMOTE09,

        /// <summary>
        /// TALK, CATCH and CATCHLOADING are 91 to 93, so a range test from EMOTE01 to EMOTE20 would
        /// take them in too.
        /// </summary>
        [RealityActionName("Talk")]
        TALK,

        [RealityActionName("Catch")]
        CATCH,

        [RealityActionName("CatchLoading")]
        CATCHLOADING,

        /// <summary>
        /// From here to EMOTE20 the offset is 84: EMOTE10 is 94 and EMOTE20 is 104.
        /// </summary>
        [RealityActionName("Emote10")]
        EMOTE10,

        [RealityActionName("Emote11")]
        EMOTE11,

        [RealityActionName("Emote12")]
        EMOTE12,

        [RealityActionName("Emote13")]
        EMOTE13,

        [RealityActionName("Emote14")]
        EMOTE14,

        [RealityActionName("Emote15")]
        EMOTE15,

        [RealityActionName("Emote16")]
        EMOTE16,

        [RealityActionName("Emote17")]
        EMOTE17,

        [RealityActionName("Emote18")]
        EMOTE18,

        [RealityActionName("Emote19")]
        EMOTE19,

        [RealityActionName("Emote20")]
        EMOTE20,

        /// <summary>
        /// MOTION09 to MOTION20 are 105 to 116, the motion's number plus 96. A range from MOTION01
        /// to MOTION20 would also cover the emotes and much else.
        /// </summary>
        [RealityActionName("Motion09")]
        MOTION09,

        [RealityActionName("Motion10")]
        MOTION10,

        [RealityActionName("Motion11")]
        MOTION11,

        [RealityActionName("Motion12")]
        MOTION12,

        [RealityActionName("Motion13")]
        MOTION13,

        [RealityActionName("Motion14")]
        MOTION14,

        [RealityActionName("Motion15")]
        MOTION15,

        [RealityActionName("Motion16")]
        MOTION16,

        [RealityActionName("Motion17")]
        MOTION17,

        [RealityActionName("Motion18")]
        MOTION18,

        [RealityActionName("Motion19")]
        MOTION19,

        [RealityActionName("Motion20")]
        MOTION20,

        [RealityActionName("Pelor")]
        Pelor,

        [RealityActionName("Kneeldown")]
        Kneeldown,

        /// <summary>
        /// The twenty DoubleExpression values are unbroken, so one offset, 118, serves them all:
        /// DoubleExpression05 is 123.
        /// </summary>
        [RealityActionName("DoubleExpression01")]
        DoubleExpression01,

        [RealityActionName("DoubleExpression02")]
        DoubleExpression02,

        [RealityActionName("DoubleExpression03")]
        DoubleExpression03,

        [RealityActionName("DoubleExpression04")]
        DoubleExpression04,

        [RealityActionName("DoubleExpression05")]
        DoubleExpression05,

        [RealityActionName("DoubleExpression06")]
        DoubleExpression06,

        [RealityActionName("DoubleExpression07")]
        DoubleExpression07,

        [RealityActionName("DoubleExpression08")]
        DoubleExpression08,

        [RealityActionName("DoubleExpression09")]
        DoubleExpression09,

        [RealityActionName("DoubleExpression10")]
        DoubleExpression10,

        [RealityActionName("DoubleExpression11")]
        DoubleExpression11,

        [RealityActionName("DoubleExpression12")]
        DoubleExpression12,

        [RealityActionName("DoubleExpression13")]
        DoubleExpression13,

        [RealityActionName("DoubleExpression14")]
        DoubleExpression14,

        [RealityActionName("DoubleExpression15")]
        DoubleExpression15,

        [RealityActionName("DoubleExpression16")]
        DoubleExpression16,

        [RealityActionName("DoubleExpression17")]
        DoubleExpression17,

        [RealityActionName("DoubleExpression18")]
        DoubleExpression18,

        [RealityActionName("DoubleExpression19")]
        DoubleExpression19,

        /// <summary>
        /// This is 138, the highest value; one added after it leaves the existing numbers as they
        /// are.
        /// </summary>
        [RealityActionName("DoubleExpression20")]
        DoubleExpression20,
    }
}
