/*
 * Checks how skill commands move things: the character, effects in flight, rebounds, turns and the
 * motion helpers behind them. The constructor builds each action from JSON fragments, and a test
 * then starts the scene with a Lua script, advances the clock and compares positions or the
 * notices that the script recorded. Character moves are mostly checked through the arguments
 * handed to scripts, whereas flights are checked by where the effect is. Unless a script moves
 * them, the player stands at the origin and the foe at (0, 0, 6).
 */
using Stage;

namespace Client.Tests;

public sealed class MovementCommandTests()
    : CommandTest(
        Move("Dash", """ "TranslateOffset": [5, 0, 0] """),
        Move("Leap", """ "TranslateOffset": [5, 2, 3], "TranslateDisableGravity": true """),
        Move("Close", """ "TranslateTargetType": "Target", "TranslateOffset": [1, 0, 0] """),
        Move("Blink", """ "TranslateTargetType": "CustomPosition", "TranslatePositionOffset": [1, 2, -4] """),
        Move("Reach", """ "TranslateTargetType": "AttackRange", "TranslateOffset": [3, 0, 0] """),
        Move("Stalk", """ "TranslateTargetType": "TrackTarget", "TranslateOffset": [3, 2, 4] """),
        Move("Charge", """ "TranslateTargetType": "BlockCharge", "TranslateOffset": [3, 0, 4] """),
        Flight("Bolt", """ "TranslateTargetType": "Hit", "TranslateOffset": [4, 1, 10] """),
        Flight("Seeker", """ "TranslateTargetType": "TrackTarget", "TranslateOffset": [0, 0, 10] """),
        Flight(
            "Volley",
            """ "TranslateTargetType": "ArcToTarget", "TranslateOffset": [3, 0.2, 0], "TranslateMidPoints": [[0, 1, 1.5], [1, 0, 1.5]] """
        ),
        Flight(
            "Lob",
            """ "TranslateTargetType": "ArcToTarget", "TranslateFollow": true, "TranslateMidPoints": [[0, 2, 3]] """
        ),
        Action(
            "Bounce",
            """{ "CommandType": "Rebound", "ReboundEffect": "Spark", "ReboundIntervalTime": 0.2, "AttackHitDummy": "H_Hit" }"""
        ),
        Action("Spin", """{ "CommandType": "Rotate", "DurationTime": 0.49, "RotateAngleSpeed": -50 }"""),
        Action(
            "Face",
            """{ "CommandType": "Rotate", "DurationTime": 0.49, "RotateAngleSpeed": -50, "RotateFollowType": "LIMIT_SPEED" }"""
        )
    )
{
    // The fixed 0.5 s is what turns a distance into the expected speed: Dash covers 5, so 5 / 0.5
    // gives 10, and 20 at time scale 2. Changing the duration changes most expected notices below.
    private static (string, string) Move(string name, string fields) =>
        Action(name, $$"""{ "CommandType": "Translate", "DurationTime": 0.5, {{fields}} }""");

    /// <summary>The effect starts at the hit point, (0, 1, 0), and lingers for 0.2 s after its flight.</summary>
    private static (string, string) Flight(string name, string fields) =>
        Action(
            name,
            $$"""
            { "CommandType": "Effect", "DurationTime": 2, "EffectName": "Spark", "EffectBoneHook": "H_Hit", "EffectStayInLocalSpace": true,
              "EffectControlObjectId": "EFFECT2", "EffectBulletDestroyDelay": 0.2 },
            { "CommandType": "Translate", "DurationTime": 0.4, "TranslateControlId": "EFFECT2", {{fields}} }
            """
        );

    // The first number is the speed and the bracket the destination. Speed follows the horizontal
    // distance alone: with the foe at (0, 7, 6), Close expects 6 / 0.5 = 12 despite the height.
    // Leap's 0.25 is its 0.5 s at scale 2. Blink adds its offset (1, 2, -4) to the given point (0,
    // 0, 4), which leads to x 1 and z 0. Reach sends its start notice only in the rows where a
    // script listens to TranslateZ. Empty rows expect neither of the two notices.
    [Theory]
    [InlineData("play 'Dash'", "TranslateStart 10 (0 0 5) 0 0 -1 0")]
    [InlineData("play('Dash', 7, true, 2)", "TranslateStart 20 (0 0 5) 0 0 -1 0")]
    [InlineData("play('Leap', 7, true, 2)", "GravityStart true, TranslateStart 6 (0 0 5) 0.25 2 -1 0")]
    [InlineData("play 'Close'", "TranslateStart 2 (0 0 1) 0 0 -1 0")]
    [InlineData("foe.Position = Vector3.New(20, 7, 0) attack 'Close'", "TranslateStart 40 (20 1 0) 0 0 -1 0")]
    [InlineData("foe.Position = Vector3.New(0, 7, 6) attack 'Close'", "TranslateStart 12 (0 7 6) 0 0 -1 0")]
    [InlineData("p:AddAction('Blink', 7, Vector3.New(0, 0, 4), -1)", "TranslateStart 2 (1 -1000 0) 0.5 2 -1 0")]
    [InlineData(
        "p.Node.Position = Vector3.New(20, 0, 0) listen('TranslateZ', 2) attack 'Reach'",
        "TranslateZ 7 3 1, TranslateStart 1 (20 0 2) 0 0 -1 0"
    )]
    [InlineData("listen('TranslateZ', 2) attack 'Reach'", "TranslateZ 7 3 1, TranslateStart 1 (0 0 0) 0 0 -1 0")]
    [InlineData("attack 'Stalk'", "TranslateStart 4 (0 0 3) 0 0 1 0")]
    [InlineData("attack 'Reach'", "")]
    [InlineData("attack 'Charge'", "")]
    [InlineData("attack 'Bolt'", "")]
    [InlineData("p.IsPreview = true play 'Dash'", "")]
    public void The_scripts_are_told_where_to_move_the_character(string script, string expected)
    {
        Begin("listen 'GravityStart TranslateStart' " + script);
        Assert.Equal(expected, Notices());
        Assert.Empty(Errors);
    }

    [Theory]
    [InlineData("Dash", "TranslateEnd, TranslateLock 7 false")]
    [InlineData("Charge", "TranslateLock 7 false")]
    public void A_move_holds_its_lock_for_its_scaled_duration(string action, string end)
    {
        // Scale 2 shortens the 0.5 s to 0.25 s, so at 0.24 s the lock must still be held and one
        // more frame must release it. Charge releases it too, though it sends no TranslateEnd.
        Begin($"listen 'TranslateEnd TranslateLock' play('{action}', 7, true, 2)");
        Seconds(0.24);
        Assert.Equal("TranslateLock 7 true", Notices());
        Assert.Equal("| " + end, Notices(1));
    }

    // Flights go at speed 10, or along an arc in a fixed 0.4 s, and the effect stays 0.2 s longer.
    // Bolt needs 6 / 10 = 0.6 s to reach the foe, hence 0.8. Played without a target it heads 4
    // ahead and 1 up, a length of 4.12, hence about 0.62. For Lob, halfway along a quadratic curve
    // is a quarter of the start (0, 1, 0), half of the middle (0, 3, 3) and a quarter of the end
    // (4, 1, 6), which gives (1, 2, 3).
    [Theory]
    [InlineData("attack 'Bolt'", 0, 1, 2, 0.8)]
    [InlineData("p.IsPreview = true attack 'Bolt'", 0, 1, 2, 0.8)]
    [InlineData("play 'Bolt'", 0, 1.485, 1.94, 0.62)]
    [InlineData("attack 'Seeker' foe.Position = Vector3.New(4, 0, 0)", 2, 1, 0, 0.6)]
    [InlineData("attack 'Lob' foe.Position = Vector3.New(4, 0, 6)", 1, 2, 3, 0.62)]
    public void A_flight_outlives_its_action_and_returns_the_effect_after_arriving(
        string script,
        float x,
        float y,
        float z,
        double gone
    )
    {
        // Clearing the actions and playing another right after the launch proves that the flight
        // no longer depends on the action that began it. The foe is also moved only after the
        // launch, so Seeker and Lob must follow it.
        Begin(script + " p:ClearAll() play 'Dash'");
        Seconds(0.2);
        AssertAt(x, y, z, Assert.Single(Shown("Spark")).Position, 0.21f);
        // The two waits bracket the expected end: the effect must still show 0.06 s before it and
        // be gone 0.06 s after it.
        Seconds(gone - 0.26);
        Assert.Single(Shown("Spark"));
        Seconds(0.12);
        Assert.Empty(Shown("Spark"));
        Assert.Empty(Errors);
    }

    [Fact]
    public void A_chase_that_never_arrives_ends_once_after_ten_seconds()
    {
        Begin();
        int ends = 0;
        // At speed 0.1 the foe, 6 away, would take a minute to reach, so only the time limit can
        // end the chase. The counter also catches a callback that runs twice.
        new SceneObject("Snail").AddComponent<Translate>().Init(0.1f, Foe, default, (_, _) => ends++);
        Seconds(9.9);
        Assert.Equal(0, ends);
        Seconds(0.2);
        Assert.Equal(1, ends);
    }

    [Fact]
    public void A_volley_launches_one_effect_for_each_mid_point_and_stretches_them_to_the_target()
    {
        Begin("attack 'Volley'");
        Seconds(0.2);
        SceneNode[] sparks = [.. Shown("Spark").OrderByDescending(spark => spark.Position.Z)];
        // The mid points are scaled by the real distance over the first offset value, 6 / 3 = 2.
        // The first, (0, 1, 1.5), becomes (0, 2, 3) from the start, and half of that bend shows
        // midway: (0, 2, 3). The second spark is still at the hit point, as the offset's 0.2
        // delays its launch.
        AssertAt(0, 2, 3, sparks[0].Position, 0.05f);
        AssertAt(0, 1, 0, sparks[1].Position, 0.05f);
        Seconds(0.2);
        AssertAt(0, 1, 6, sparks[0].Position, 0.05f);
        AssertAt(1, 1, 3, sparks[1].Position, 0.05f);
    }

    [Theory]
    [InlineData("foe", true)]
    [InlineData("hook(foe, 3)", false)] // It has no hooks, which ends the chain.
    public void A_rebound_hops_over_the_known_targets_and_leaves_no_effect(string last, bool hopsAgain)
    {
        // Identifier 2 resolves to nil and must be skipped without ending the chain, so the first
        // hop leads from the foe to the player.
        Begin(
            $$"""
            local targets = { foe, nil, p.Node, {{last}} }
            p.OnGetFixedTargetHookLua = function(_, _, id) return targets[id] end
            p:AddAction('Bounce', 7, Vector3.Zero, 1, { 1, 2, 3, 4 })
            """
        );
        AssertAt(0, 1, 6, Assert.Single(Shown("Spark")).Position);
        Seconds(0.1);
        // Half of the 0.2 s interval has passed, yet three quarters of the way from z 6 to z 0 is
        // done, so the hop isn't at constant speed.
        AssertAt(0, 1, 1.5f, Shown("Spark")[0].Position);
        Seconds(0.2);
        // By 0.3 s the first hop is over; a spark is left only if the fourth target can be
        // reached.
        Assert.Equal(hopsAgain, Shown("Spark").Length == 1);
        Seconds(0.2);
        Assert.Empty(Shown("Spark"));
    }

    // Scripts receive the same kind of notices with or without a preview; only the yaw differs.
    // Spin turns by its signed rate, about -50 * 0.49 = -24.5 plus up to a step or so, which the
    // tolerance allows for. Face turns towards the foe on the positive side in spite of the
    // negative rate, and without a target it stays put.
    [Theory]
    [InlineData("attack 'Spin'", "-50 0.49 0 1", 0)]
    [InlineData("p.IsPreview = true attack 'Spin'", "-50 0.49 0 1", -26)]
    [InlineData("p.IsPreview = true attack 'Face'", "-50 0.49 1 1", 26)]
    [InlineData("p.IsPreview = true play 'Face'", "-50 0.49 1 -1", 0)]
    public void Only_a_preview_turns_the_character_itself(string script, string told, float yaw)
    {
        Begin("foe.Position = Vector3.New(5, 3, 0) listen 'StartSkillRotate EndSkillRotate' " + script);
        Seconds(1);
        Assert.Equal($"StartSkillRotate {told}, EndSkillRotate", Notices());
        Assert.Equal(yaw, Maths.DeltaAngle(0, Player.Node.EulerAngles.Y), 1.1f);
    }

    // Each row gives a point on the way, then the end 1.04 s later. A repel over 8 at speed 4
    // takes 2 s, so it is at 4 after one. With speed 0 nothing moves and the callback doesn't run.
    // The Diaup rows peak at height 2 midway. In the last row the second MoveBy replaces the
    // first, so "done" is told once and the end is 4, not 9.
    [Theory]
    [InlineData("RepelWithFixationPos(V(8, 0, 0), o, 4, 0, done)", 1, 4, 0, 0, 8, 0, 0, "done")]
    [InlineData("RepelWithFixationPos(o, 8, 4, 0)", 1, 0, 0, 4, 0, 0, 8, "")]
    [InlineData("RepelWithFixationPos(V(8, 0, 0), o, 0, 0, done)", 1, 0, 0, 0, 0, 0, 0, "")]
    [InlineData("RepelWithCircle(V(3, 0, 0), o, 8, 4, 0)", 1, -4, 0, 0, -8, 0, 0, "")]
    [InlineData("RepelWithFixationDir(V(2, 0, 0), o, V(0, 0, 1), 4, 2, 0)", 1, 1, 0, 2, 2, 0, 4, "")]
    [InlineData("FlyingWithFixationPos(o, V(0, 6, 0), 3)", 1, 0, 3, 0, 0, 6, 0, "")]
    [InlineData("DiaupWithFixationPos(o, V(4, 0, 0), 2, 1)", 0.3, 2, 2, 0, 4, 0, 0, "")]
    [InlineData("DiaupWithFixationPos(o, V(4, 0, 0), 5, 2, 5, 0, done)", 0.3, 2, 2, 0, 4, 0, 0, "done")]
    [InlineData("DiaupWithFixationDir(o, 4, V(0, 0, 1), 2, 4, 0)", 0.3, 0, 2, 2, 0, 0, 4, "")]
    [InlineData("DiaupWithCircle(V(-0.01, 0, 0), o, 4, 2, 4, 0)", 0.3, 2, 2, 0, 4, 0, 0, "")]
    [InlineData("ArcWithFixationPos(o, V(0, 3, 0), V(4, 0, 0), 4)", 0.3, 2, 0, 3, 4, 0, 0, "")]
    [InlineData("MoveBy(o, 9, 1, done) ActionProcess.MoveBy(o, 4, 2, done)", 1, 0, 3, 0, 0, 4, 0, "done")]
    public void The_motion_helpers_pass_a_point_and_end_at_another(
        string call,
        double seconds,
        float x,
        float y,
        float z,
        float endX,
        float endY,
        float endZ,
        string told
    )
    {
        // The prefix covers only the first call, so a row with a second call has to spell out
        // ActionProcess itself.
        Begin($"local V, o, done = Vector3.New, p.Node, function() note 'done' end ActionProcess.{call}");
        Seconds(seconds);
        AssertAt(x, y, z, Player.Node.Position, 0.2f);
        Assert.Equal("", Notices());
        Seconds(1.04);
        AssertAt(endX, endY, endZ, Player.Node.Position, 0.02f);
        Assert.Equal(told, Notices());
    }

    // Distance 1 at speed 4 takes 0.25 s, just inside the wait of 0.26 s. A limited foe isn't
    // pushed, but the end callback still runs; with speed 0 and no limit it doesn't. The lift is
    // reported in each row.
    [Theory]
    [InlineData(false, 4, -1, "lift 3 0.75 5 7, over")]
    [InlineData(true, 0, 0, "lift 3 0.75 5 7, over")]
    [InlineData(false, 0, 0, "lift 3 0.75 5 7")]
    public void A_hit_knocks_back_and_lifts(bool isLimited, float speed, float x, string told)
    {
        Begin();
        Lua["hit"] = new ActionProcess.PlayAttackBehaviourParameter(
            new()
            {
                m_AttackBehaviourBack = true,
                m_AttackBehaviourBackDistance = 1,
                m_AttackBehaviourBackSpeed = speed,
                m_AttackBehaviourAir = true,
                m_AttackBehaviourAirHeight = 3,
                m_AttackBehaviourAirSpeed = 2,
                m_AttackBehaviourAirDurationTime = 5,
            }
        )
        {
            BackDir = 2,
        };
        Lua["limited"] = isLimited;
        Lua.DoString(
            "ActionProcess.PlayAttackBehaviour(foe, nil, 7, hit, function() note 'over' end, function(_, ...) note('lift', ...) end, function() return limited end)"
        );
        Seconds(0.26);
        AssertAt(x, 0, 6, Foe.Position);
        Assert.Equal(told, Notices());
    }

    [Fact]
    public void A_node_is_found_by_a_part_of_its_name()
    {
        Begin(
            "note(ActionProcess.FindObjWithRecursively(foe, 'd').Name, ActionProcess.FindObjWithRecursively(foe, 'hand'))"
        );
        Assert.Equal("Body nil", Notices());
    }
}
