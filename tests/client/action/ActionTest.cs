using Stage;

namespace Client.Tests;

/// <summary>
/// The running game with the actions below and one character, whose player is "p" to the scripts. Frames take 0.02 s,
/// and the actions' times lie between frames, so that rounding decides nothing.
/// </summary>
/// <param name="sources">Further content.</param>
public abstract class ActionTest((int, int)? size = null, params (string Path, string Text)[] sources)
    : GameTest(size, [.. Actions.Select(Source), .. Others, .. sources])
{
    private static readonly (string Name, string Fields, string Commands)[] Actions =
    [
        ("Empty", "", ""),
        (
            "Cast",
            """ "TotalTime": 1, "TotalHoldTime": 0.03 """,
            """{ "CommandType": "Animation", "DurationTime": 0.05, "AnimationTriggerCondition": "SKILL1" }"""
        ),
        (
            "Loop",
            "",
            """{ "CommandType": "Animation", "IsAnimationLoop": true, "AnimationBool": true, "AnimationTriggerCondition": 138, "AnimationTarget": "Mount", "AnimationSpeed": 3 }"""
        ),
        ("Wait", """ "TotalTime": 9 """, """{ "CommandType": "CanMove", "DurationTime": 9 }"""),
        (
            "Cut",
            """ "TotalTime": 0.05 """,
            """{ "CommandType": "CanMove", "StartTime": 0.03, "DurationTime": 9, "CanMoveType": "NotJoystick" }"""
        ),
        (
            "Guard",
            """ "TotalTime": 9 """,
            """
            { "CommandType": "Attack", "DurationTime": 0.11 }, { "CommandType": "BeforeShaking", "DurationTime": 9 }, { "DurationTime": 9 },
            { "CommandType": "God", "DurationTime": 0.01 },
            { "CommandType": "Hold", "StartTime": 0.01, "DurationTime": 0.02, "IsHoldRotate": false, "HoldAngleSpeed": 90 },
            { "CommandType": "CanUseSkill", "StartTime": 0.03, "DurationTime": 0.04 }
            """
        ),
        (
            "Gated",
            """ "TotalTime": 9 """,
            """
            { "CommandType": "Moment", "DurationTime": 9 },
            { "CommandType": "CanMove", "Trigger": true, "TriggerIndex": 2, "DurationTime": 0.03 }
            """
        ),
        ("Chain", """ "TotalTime": 9 """, """{ "CommandType": "NextAction", "NextActionName": "Wait" }"""),
        ("Endless", "", """{ "CommandType": "NextAction", "NextActionName": "Endless" }"""),
        (
            "Twins",
            """ "TotalTime": 9 """,
            """{ "CommandType": "NextAction", "NextActionName": "Twins" }, { "CommandType": "NextAction", "NextActionName": "Twins" }"""
        ),
        ("Combo", """ "TotalTime": 9 """, """{ "CommandType": "Combo", "DurationTime": 0.07 }"""),
        (
            "Sing",
            """ "TotalTime": 9 """,
            """
            { "CommandType": "Sing", "DurationTime": 0.03125, "SingCanBreak": true },
            { "CommandType": "Sound", "SoundType": "SkillVO", "SoundName": "Hum" }
            """
        ),
        (
            "Hum",
            """ "TotalTime": 9 """,
            """
            { "CommandType": "Sound", "SoundType": "QUAVER", "SoundName": "Hum", "DurationTime": 0.09, "SoundBreakLock": 0.05,
              "SoundDistanceOverride": true, "SoundDistanceMin": 2, "SoundDistanceMax": 7 }
            """
        ),
        (
            "Branch",
            """ "TotalTime": 9 """,
            """
            { "CommandType": "Condition", "ConditionName": " Kind ", "ConditionType": "GreaterEqual", "ConditionIntV": 3, "ConditionTriggerName": "Go" },
            { "CommandType": "CanMove", "StartTime": 0.03 }
            """
        ),
        (
            "KeyPad",
            """ "TotalTime": 9 """,
            """{ "CommandType": "Condition", "ConditionNameType": "KeyPad", "ConditionName": "Key", "DurationTime": 0.03 }"""
        ),
    ];

    private static readonly (string, string)[] Others =
    [
        ("pack.json", """{ "archives": {} }"""),
        ("Noise.bank.json", """{ "Events": { "Hum": { "Sounds": ["sounds/click"], "Loop": true } } }"""),
        (
            "Moves.asset.json",
            """
            { "class": "AnimatorController", "Parameters": { "Kind": 0, "Key": true, "Go": "Trigger" }, "Layers": [
              { "Name": "Base", "States": [{ "Name": "Idle" }, { "Name": "Gone" }], "Transitions": [{ "To": "Gone", "When": ["Go"], "Fade": 0 }] } ] }
            """
        ),
        ("Hero.template.json", """{ "name": "Hero", "ActionProcess": {}, "Animator": { "Controller": "Moves" } }"""),
        (
            "scripts/Logic/GameMain.lua",
            """
            GameMain = { StartUp = function() print("> StartUp") end, OnApplicationFocus = function() end }
            me, notices = {}, {}

            function note(...)
                local words = {}
                for i = 1, select("#", ...) do
                    local value = select(i, ...)
                    if type(value) == "table" and value.z then value = string.format("(%.4g %.4g %.4g)", value.x + 0, value.y + 0, value.z + 0) end
                    words[i] = type(value) == "number" and string.format("%g", value) or tostring(value)
                end
                table.insert(notices, table.concat(words, " "))
            end

            -- Records the calls of the named slots, which return the answer.
            function listen(names, answer)
                for name in names:gmatch("%S+") do
                    p["On" .. name .. "Lua"] = function(self, ...)
                        assert(self == me)
                        note(name, ...)
                        return answer
                    end
                end
            end

            function play(name, id, ...) p:AddAction(name, id or 7, Vector3.New(0, 0, 0), -1, nil, ...) end
            """
        ),
    ];

    protected ActionProcess Player { get; private set; } = null!;

    protected static (string, string) Source((string Name, string Fields, string Commands) action) =>
        ($"actions/{action.Name}.action.json", $$"""{ "CommandList": [{{action.Commands}}], {{action.Fields}} }""");

    /// <summary>Starts the game, makes the character and runs the script.</summary>
    protected void Begin(string script = "")
    {
        StartGame();
        StepUntil(VQ.Manager.VQ_ResourceManager.IsLoadActionFinish);
        Log.Clear();
        NewCharacter();
        Lua.DoString(script);
    }

    protected virtual void NewCharacter() => TakeOver(Spawn("Hero"));

    protected void TakeOver(SceneObject character)
    {
        Lua["p"] = Player = character.GetComponent<ActionProcess>()!;
        Lua.DoString("p:Attach(me)");
    }

    protected static SceneObject Spawn(string template) =>
        StageObject.Instantiate(VQ.Manager.VQ_ResourceManager.LoadAsset<SceneObject>(template)!);

    /// <summary>Runs frames, and returns the notices since the last call. A "|" stands before each frame.</summary>
    protected string Notices(int frames = 0)
    {
        while (frames-- > 0)
        {
            Lua.DoString("note('|')");
            Frames(1);
        }
        Lua.DoString("text, notices = table.concat(notices, ', '), {}");
        return ((string)Lua["text"]!).Replace(", |", " |").Replace("|,", "|");
    }

    protected string[] Errors =>
        [.. Log.Where(line => line.Kind is LogKind.Error or LogKind.Exception).Select(line => line.Text)];
}
