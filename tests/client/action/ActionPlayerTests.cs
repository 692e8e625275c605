/*
 * Plays small actions by Lua scripts and compares the notices that the player sends, frame by
 * frame. Begin runs a script in which play starts an action, under skill 7 unless told otherwise,
 * and listen makes the named notices record their name and arguments, with an optional answer to
 * return. Notices steps the given number of frames and returns what was recorded since it was last
 * called: text before the first bar came before any of these frames, and each bar starts a new
 * one. Order matters, since a key press or trigger before play counts differently from one after
 * it.
 */
using Stage;
using static SkillEditor.ActionEnum;

namespace Client.Tests;

public sealed class ActionPlayerTests : ActionTest
{
    /// <summary>
    /// With play 'Wait' p:Stop() the command ends while the script still runs (CanMove true), but
    /// EndSkill follows only in the first frame. After BreakSkill that CanMove true is missing, and
    /// ClearAll sends EndSkill at once. StopBySkillId(1) ends both actions under 1 and leaves the
    /// one under 2 running. An OnEndSkillLuaOverride is used for one end, and the next goes to the
    /// usual slot again.
    /// </summary>
    [Theory]
    // The notices of a whole action.
    [InlineData(
        "listen 'StartSkill MainHoldSkill RunningSkill Animation AnimationSpeedChange' play 'Cast'",
        "StartSkill 7, MainHoldSkill 7 true, Animation Skill01 0 0.05 2, AnimationSpeedChange 1 | RunningSkill 7 | RunningSkill 7, MainHoldSkill 7 false | AnimationSpeedChange 1, RunningSkill 7, EndSkill 7 |"
    )]
    // The total time cuts a command off. The start time is scaled only after the first pass.
    [InlineData("play 'Cut'", "| | CanMove 7 1 false | CanMove 7 1 true, EndSkill 7 |")]
    [InlineData("play('Cut', 7, true, 2, 0.02)", "| CanMove 7 1 false, CanMove 7 1 true, EndSkill 7 | | |")]
    [InlineData("play('Cut', 7, true, 1, 0.04)", "CanMove 7 1 false | CanMove 7 1 true, EndSkill 7 | | |")]
    // The ways to stop.
    [InlineData("play 'Wait' p:Stop()", "CanMove 7 0 false, CanMove 7 0 true | EndSkill 7 | | |")]
    [InlineData("play 'Wait' note(p:BreakSkill())", "CanMove 7 0 false, false | EndSkill 7 | | |")]
    [InlineData(
        "play('Cast', 1, false) p:Stop() play('Cast', 2, false) p:RemoveProcessDataBySkillId(2)",
        "EndSkill 2 | | | |"
    )]
    [InlineData("play('Loop', 1) play('Loop', 2) play('Loop', 1) p:StopBySkillId(1)", "| EndSkill 1, EndSkill 1 | | |")]
    [InlineData(
        "listen 'StartSkill' play 'Wait' play('Empty', 8, false) p:PlayAll()",
        "StartSkill 7, CanMove 7 0 false, StartSkill 7, StartSkill 8 | EndSkill 8 | | |"
    )]
    [InlineData(
        "play 'Wait' Stage.StageObject.Destroy(p.Owner)",
        "CanMove 7 0 false | CanMove 7 0 true, EndSkill 7 | | |"
    )]
    [InlineData(
        "p.OnEndSkillLuaOverride = function(_, id) note('once', id) end play('Empty', 1) play('Empty', 2)",
        "| once 1, EndSkill 2 | | |"
    )]
    // A command that its own start notice stops still gets its end, before the action's.
    [InlineData(
        "p.OnCanMoveLua = function(_, _, _, can) note(can) p:ClearAll() end play 'Wait'",
        "false, true, EndSkill 7 | | | |"
    )]
    [InlineData(
        "listen 'Animation' p.OnAnimationBoolLua = function(_, _, on) note(on) p:Stop() end play 'Loop'",
        "true, false | EndSkill 7 | | |"
    )]
    // An action that is replaced from inside its own step, and an end notice that always queues another.
    [InlineData(
        "p.OnRunningSkillLua = function(_, id) if id == 7 then p:ClearAll() play('Cut', 8) end end play 'Empty'",
        "| EndSkill 7 | | CanMove 8 1 false | CanMove 8 1 true, EndSkill 8"
    )]
    [InlineData(
        "p.OnEndSkillLua = function() play 'Cast' end play 'Cast' p:ClearAll() note(p:IsAllOver())",
        "true | | | |"
    )]
    // Commands.
    [InlineData(
        "listen 'Animation AnimationBool AnimationSpeedChange' play('Loop', 7, true, 2)",
        "AnimationBool DoubleExpression20 true 99, Animation DoubleExpression20 99 -1 2, AnimationSpeedChange 6 | | | |"
    )]
    [InlineData(
        "listen 'HoldSkill CanUseSkillEnd' listen('CanUseSkill', true) play 'Guard'",
        "| HoldSkill 7 true false true true 90 | HoldSkill 7 false false false false -1, CanUseSkill 7 | | CanUseSkillEnd 7, EndSkill 7"
    )]
    [InlineData("p.IsPreview = true play 'Guard'", "| | | |")]
    [InlineData("play 'Chain'", "| EndSkill 7 | | |")]
    [InlineData("p.OnNextAction = function() return true end play 'Chain'", "CanMove -1 0 false | EndSkill 7 | | |")]
    [InlineData(
        "p.OnNextActionLua = function() p:ClearAll() return true end play 'Chain'",
        "EndSkill 7, CanMove -1 0 false | | | |"
    )]
    [InlineData(
        "listen 'SingingBarEnd' p.OnSingingBarStartLua = function(_, id, _, ...) note(id, ...) end p.OnPlaySkillVOLua = function(_, name, node) note(name, node == p.Node) end play 'Sing'",
        "7 0.03125 true, Hum true | | SingingBarEnd 7, EndSkill 7 | |"
    )]
    public void Scripts_get_these_notices_in_four_frames(string script, string notices)
    {
        // These two are listened to first, so that a script can put functions of its own into the
        // same slots.
        Begin("listen 'EndSkill CanMove' " + script);
        Assert.Equal(notices, Notices(4));
        // An exception in a listener only reaches the log, so the log has to be checked as well.
        Assert.Empty(Errors);
    }

    [Fact]
    public void Queries_follow_the_running_commands()
    {
        Begin("play 'Guard'");
        List<string> states = [];
        // The state is read before each step, so the third text shows it after two frames: the
        // hold is over and the window for another skill is open.
        for (int frame = 0; frame < 3; frame++, Frames(1))
            states.Add(
                $"{Player.IsSkillCanBeAttack()} {Player.IsCanMove()} {Player.IsHolding()} {Player.IsCanUseSkillRuning()}"
            );
        Assert.Equal(["False False True False", "True True True False", "True True False True"], states);
    }

    [Fact]
    public void A_gated_command_waits_for_exactly_its_trigger_and_then_ends_the_action()
    {
        Begin("listen 'EndSkill CanMove' play 'Gated' p:SetProcessTrigger(Vector3.Up)");
        Lua.DoString("p.RecordDic:Set(7, { EffectLockPostion = Vector3.Up })");
        Assert.Equal(Vector3.Up, Player.RecordDic[7].EffectLockPostion);
        // One trigger after play is not enough; the second, set below, starts the command in the
        // next frame.
        Assert.Equal("| | |", Notices(3));
        Player.SetProcessTrigger(Vector3.Up);
        Assert.Equal("| CanMove 7 0 false | | CanMove 7 0 true, EndSkill 7", Notices(3));
        // The end of the action resets the trigger's count and position and drops what was
        // recorded for its skill.
        Assert.Equal((0, Vector3.Zero, 0), (Player.TriggerIndex, Player.triggerPos, Player.RecordDic.Count));

        Lua.DoString(
            "for i = 1, 2 do p:SetProcessTrigger(Vector3.Up) end play 'Gated' p:SetProcessTrigger(Vector3.Up)"
        );
        // Two triggers before play and one after it start nothing, so early triggers do not make
        // up for missing ones.
        Assert.Equal("| |", Notices(2));
    }

    [Fact]
    public void A_combo_window_reports_the_second_press_once_and_again_in_its_next_use()
    {
        Begin("listen('ComboMoment', true) ActionProcess.BindKey(7, 50) ActionProcess.BindKey(7, 51)");
        for (int use = 0; use < 2; use++)
        {
            // This press comes before play and does not count as the second one, hence the frame
            // without a notice.
            Lua.DoString("ActionProcess.SetComboTriggerEvent(50) play 'Combo'");
            Assert.Equal("|", Notices(1));
            Lua.DoString("ActionProcess.SetComboTriggerEvent(50)");
            Assert.Equal("| ComboMoment 7", Notices(1));
            Assert.True(ActionProcess.IsAllorCombo(50));
            // A third press in the same window brings no further notice. Two frames later the key
            // is no longer held as a combo, so the next round starts like the first.
            ActionProcess.SetComboTriggerEvent(50);
            Assert.Equal("| |", Notices(2));
            Assert.False(ActionProcess.IsContainComobo(50));
        }
    }

    [Theory]
    [InlineData(2, "| | CanMove 7 0 false, CanMove 7 0 true, EndSkill 7", "Idle")]
    [InlineData(3, "| EndSkill 7 |", "Gone")]
    public void A_condition_that_holds_breaks_off_the_action(int kind, string notices, string state)
    {
        Begin("listen 'EndSkill CanMove'");
        Animator animator = Player.GetComponent<Animator>()!;
        // Set before play, because the condition can already act in the first frame: with 3 the
        // action ends there, while with 2 its command still starts and ends in the second frame.
        animator.SetInteger("Kind", kind);
        Lua.DoString("play 'Branch'");
        Assert.Equal(notices, Notices(2));
        Assert.True(animator.GetCurrentAnimatorStateInfo(0).IsName(state));
    }

    [Fact]
    public void A_key_pad_condition_mirrors_the_combo_key()
    {
        Begin("listen 'ConditionEnd' ActionProcess.BindKey(7, 1) ActionProcess.SetComboTriggerEvent(1) play 'KeyPad'");
        Animator animator = Player.GetComponent<Animator>()!;
        // The press before play leaves the parameter false; only the one below turns it on and
        // ends the condition.
        Assert.False(animator.GetBool("Key"));
        ActionProcess.SetComboTriggerEvent(1);
        Assert.Equal("| | ConditionEnd 7", Notices(2));
        Assert.True(animator.GetBool("Key"));
    }

    [Theory]
    [InlineData(1, "Stop", false)]
    [InlineData(1, "Break", false)]
    [InlineData(3, "Stop", true)]
    public void A_sound_plays_on_only_after_its_break_lock(int frames, string stop, bool playsOn)
    {
        Begin("play 'Hum'");
        List<StageAudio.EventInstance> sounds = [];
        VQ.Manager.VQ_SoundManager.GetInstance().SearchAllSound((_, sound) => sounds.Add(sound));
        // Finding exactly one sound also guards the end of the test, where silence would otherwise
        // prove nothing.
        Assert.Equal(7f, Assert.Single(sounds).GetProperty(StageAudio.EventProperty.MaximumDistance));
        Frames(frames);
        // Stopped after one frame the sound falls silent, but after three frames it is past its
        // lock and goes on although the action was stopped.
        Lua.DoString($"p:{stop}()");
        Frames(2);
        Assert.Equal(playsOn, global::Tests.Recording.Of(Host, 10).Peak > 0f);
    }

    [Fact]
    public void Errors_are_logged_and_the_other_actions_go_on()
    {
        Begin("listen 'EndSkill NextAction' play 'Nothing' play('Chain', 1) play('Empty', 2)");
        // Throws in each running notice. EndSkill 2 still arrives, so a listener's exception does
        // not keep an action from going on.
        Player.AddSkillRunningListener(id => throw new InvalidOperationException($"running {id}"));
        Assert.Equal("NextAction 1 -1 | NextAction 1 -1, EndSkill 2", Notices(1));
        // NextAction is listened to without an answer. The nil is logged once for the question
        // during the script and once for the one in the frame.
        Assert.Collection(
            Errors,
            error => Assert.Equal("=================AddAction Is Null", error),
            error => Assert.Contains("no answer to NextAction", error),
            error => Assert.Contains("no answer to NextAction", error),
            error => Assert.EndsWith("running 1", error),
            error => Assert.EndsWith("running 2", error)
        );
    }

    [Theory]
    [InlineData("listen('NextAction', true) play 'Endless'")]
    [InlineData("listen('NextAction', true) play 'Twins'")]
    [InlineData("p.OnEndSkillLua = function() play 'Empty' end play 'Empty'")]
    public void Actions_that_follow_each_other_without_end_do_not_hang_the_frame(string script)
    {
        Begin(script);
        // Getting here is the main test, since an unbounded chain would keep Begin from returning.
        // The player still has work, so the rest of the chain is left to later frames.
        Assert.False(Player.IsAllOver());
        Frames(2);
    }

    [Fact]
    public void Each_question_has_its_rule_for_whose_answer_counts()
    {
        Begin();
        // Without a listener a question has a fixed answer: true for ComboMoment, false for
        // CanUseSkill and 0 for TranslateZ.
        Assert.Equal(
            (true, false, 0f),
            (Player.ComboMomentHandle(1), Player.CanUseSkill(1), Player.TranslateZ(1, 2f, 3))
        );
        Lua.DoString(
            """
            listen('TranslateZ', 5) listen('Attack CanUseSkill GetSkillInfo', true) listen('GetTarget', p.Owner)
            listen('WarningStart GroundDetection', Vector3.Up) listen('GetHook GetFixedTargetHook', p.Node)
            listen 'GetFixedTargetPosition'
            """
        );
        Assert.Equal(
            (5f, Vector3.Up, true),
            (Player.TranslateZ(1, 2f, 3), Player.GetGroundDetection(1), Player.AttackHandle(null, null, 1, 2))
        );
        Assert.Equal("TranslateZ 1 2 3, GroundDetection 1, Attack 1 2 nil nil", Notices());

        // For these three a typed listener wins and the Lua function is not asked at all, hence
        // the empty record below.
        Player.AddTranslateZListener((_, z, _) => z);
        Player.AddGroundDetectionListener(_ => Vector3.Right);
        Player.AddSkillAttackListener((_, _, _, _) => false);
        Assert.Equal(
            (2f, Vector3.Right, false),
            (Player.TranslateZ(1, 2f, 3), Player.GetGroundDetection(1), Player.AttackHandle(null, null, 1, 2))
        );
        Assert.Equal("", Notices());

        // Here Lua is asked in spite of a typed listener, and its answer counts: true beats false,
        // Up beats Right, and nil even beats a node, so GetFixedTargetPosition gives null.
        Player.AddIsCanUseSkillListener(_ => false);
        Player.AddWarningStartListener(_ => Vector3.Right);
        Player.AddGetFixedTargetPositionListener((_, _) => Player.Node);
        Assert.Equal(
            (true, Vector3.Up, null),
            (Player.CanUseSkill(1), Player.WarningStart(1), Player.GetFixedTargetPosition(1, 2))
        );
        Assert.Equal(
            (Player.Node, Player.Node, Player.Owner),
            (Player.GetFixedHook(3, 4), Player.GetFixedTargetHook(5, 6), Player.GetTarget(7))
        );
        // The Lua function answers true, which is no skill info, so the caller gets null instead
        // of an exception.
        Assert.Null(Player.GetSkillInfo("None"));
        Assert.Equal(
            "CanUseSkill 1, WarningStart 1, GetFixedTargetPosition 1 2, GetHook 3 4, GetFixedTargetHook 5 6, GetTarget 7, GetSkillInfo None",
            Notices()
        );
    }

    [Fact]
    public void Notices_reach_the_typed_slot_first_and_some_need_an_attached_table()
    {
        Begin(
            """
            listen 'StartAttackSkill EndAttackSkill TranslateLock TranslateEnd GravityStart CameraTranslate CameraTranslateOver'
            listen 'StartSkillRotate EndSkillRotate Animation'
            p.OnTranslateStartLua = function(_, speed, to, ...) note(speed, to.y, ...) end
            p.OnHiddenWeaponLua = function(_, id, mode) note('hide', id, mode:ToInt()) end
            p.OnShowWeaponLua = function(_, id, mode) note('show', id, mode:ToInt()) end
            """
        );
        // The typed slot gets three arguments and runs first; the Lua function gets the full list.
        Player.OnTranslateStart = (_, _, isVertical) => Lua.DoString($"note 'typed {isVertical}'");
        Player.TranslateStart(10f, Vector3.Up, 0.5f, 2f, -1, 3);
        Player.TranslateLock(1, true);
        Player.ProcessGravityStart(true);
        Player.TranslateEnd();
        Assert.Equal("typed True, 10 1 0.5 2 -1 3, TranslateLock 1 true, GravityStart true, TranslateEnd", Notices());
        Player.CameraTranslate(1f, true, 2f, false, 3f, 4f, 5f, true, false, false, 6);
        Player.CameraTranslateOver(true, 2f);
        Assert.Equal("CameraTranslate 1 true 2 false 3 4 5 true false false 6, CameraTranslateOver true 2", Notices());
        Player.StartAttackSkillHandle(1, 2);
        Player.EndAttackSkillHandle(3, 4);
        Player.StartSkillRotateHandle(1f, 2f, 3, 4);
        Player.EndSkillRotateHandle();
        Assert.Equal("StartAttackSkill 1 2, EndAttackSkill 3 4, StartSkillRotate 1 2 3 4, EndSkillRotate", Notices());

        // Without an attached table the Animation notice is dropped, although listen has set a
        // function for it, while the weapon notices still reach theirs. Their modes arrive as enum
        // values, 2 for LEFT and 4 for DOUBLE.
        Player.Attach(null);
        Player.AnimationHandle("Run", 0, 1f, 2);
        Player.HiddenWeaponHandle(1, ConcealModeE.LEFT);
        Player.ShowWeaponHandle(1, ConcealModeE.DOUBLE);
        Assert.Equal("hide 1 2, show 1 4", Notices());
        Assert.Empty(Errors);
    }
}
