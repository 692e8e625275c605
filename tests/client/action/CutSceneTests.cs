using Stage;
using Stage.Content;

namespace Client.Tests;

public sealed class CutSceneTests : GameTest
{
    private static readonly (string, string)[] Sources =
    [
        (
            "Arrival.asset.json",
            """
            { "class": "Timeline", "Tracks": [
              { "class": "TimeLineButtonTrack", "Clips": [{ "class": "TimeLineButtonAsset", "Duration": 3 }] },
              { "class": "TimeLineFadeTrack", "Clips": [{ "class": "TimeLineFadeAsset", "Duration": 0.5, "StartAlpha": 1, "EndAlpha": 0,
                "TLFadeBehaviour": { "_TimeLineFade": "@curtain" } }] },
              { "class": "TimeLineDialogueTrack", "Clips": [
                { "class": "TimeLineDialogueAsset", "Start": 0.5, "Duration": 1, "TLDialogueBehaviour": { "Id": 11 } },
                { "class": "TimeLineDialogueAsset", "Start": 1.5, "Duration": 0.5, "TLDialogueBehaviour": { "Id": 12 } } ] },
              { "Clips": [
                { "class": "TimeLineDialogBubbleAsset", "Start": 0.6, "Duration": 0.6, "dialogBubbleID": 4, "tLPLAYERSTATUS": "MASTER", "tLineCamera": "@eye" },
                { "class": "TimeLinePlayActionAsset", "Start": 0.7, "Duration": 0.6, "_tlaction": "IDEL" },
                { "class": "TimeLineCameraShakeAsset", "Start": 0.8, "Duration": 1, "ShakeCount": 50 },
                { "class": "TimeLineHideTitleAsset", "Duration": 1 },
                { "class": "TimeLineCurrencyAsset", "Start": 2.1, "Duration": 0.1, "TLCurrencyBehaviour": { "_IntEvents": [5], "_StrEvents": ["roar"] } },
                { "class": "TimeLineShowBossNameAsset", "Start": 2.5, "Duration": 0.2 } ] } ] }
            """
        ),
        (
            "Cut.template.json",
            """
            { "Director": { "Timeline": "Arrival", "Bindings": [["eye", "#Eye"], ["curtain", "#Curtain"]] }, "TimeLineControl": { "PDirector": "#", "timeLineID": 7 },
              "children": [{ "name": "Eye", "Camera": {}, "CameraShake": {} }, { "name": "Curtain", "TimeLineFade": {} }] }
            """
        ),
    ];

    private readonly CameraShake shake;
    private int taken;

    public CutSceneTests()
        : base(Sources)
    {
        StartGame();
        SceneObject scene = StageObject.Instantiate(PackagedResources.Load<SceneObject>("Cut")!);
        shake = scene.GetComponentInChildren<CameraShake>()!;
        Lua["control"] = scene.GetComponent<TimeLine.TimeLineControl>();
        Lua.DoString(
            """
            local function text(value)
                if type(value) == "table" then return "colour" end
                if type(value) ~= "userdata" then return tostring(value) end
                return value.Name or "[" .. table.concat(value:ToTable(), ",") .. "]"
            end
            function note(name)
                return function(...)
                    local words = { name }
                    for i = 1, select("#", ...) do words[i + 1] = text((select(i, ...))) end
                    print("> " .. table.concat(words, " "))
                end
            end
            VQ.Manager.VQ_TimeLineManager.GetInstance():Attach(setmetatable({}, { __index = function(_, name) return note((name:gsub("^Show", ""):gsub("^TimeLine", ""))) end }))
            control.OnPauseAction = note "paused"
            control.OnPlayEndAction = note "ended"
            """
        );
        taken = Heard.Length;
    }

    private string After(string script, int frames)
    {
        Lua.DoString(script);
        Frames(frames);
        string[] heard = Heard[taken..];
        taken += heard.Length;
        return string.Join("; ", heard);
    }

    [Fact]
    public void Played_paused_skipped_and_played_again_it_calls_the_scripts_in_order()
    {
        const string opening =
            "DialogBubble -1 false 2 Eye; SkipButton true 7; StartAlphaFade colour 1 0 0.5; Dialogue 11; DialogBubble 4 true 2 Eye; PlayAction 1 true 0";
        Assert.Equal(opening, After("control:Play()", 50));
        Assert.True(shake.IsShaking);
        Assert.Equal(
            "SkipButton false 7; Dialogue -1; DialogBubble -1 false 2 Eye; paused 7",
            After("control:Pause()", 20)
        );
        Assert.False(shake.IsShaking);
        Assert.Equal(
            "SkipButton true 7; Dialogue 11; PlayAction 0 false 0; PlayAction 1 true 0",
            After("assert(control:IsPaused()) control:Play()", 2)
        );
        SceneObject curtain = SceneObject.Find("Curtain")!;
        Assert.Equal("SkipButton false 7; Dialogue -1; BossName false 7; ended 7", After("control:Stop()", 2));
        Assert.False(curtain.ActiveInHierarchy);

        Assert.Equal(opening, After("assert(control.IsEnd and not control.OnPlayEndAction) control:Play()", 50));
        Assert.Equal(
            "DialogBubble -1 false 2 Eye; Dialogue -1; Dialogue 12; Dialogue -1; CurrencyProcessFrame [5] [roar] []; CurrencyPause [5] [roar] []; "
                + "BossName true 7; BossName false 7; SkipButton false 7; BossName false 7",
            After("assert(not control.IsEnd)", 110)
        );
    }

    [Fact]
    public void An_end_handler_may_start_the_next_run_and_set_its_own_successor()
    {
        string heard = After(
            "control.OnPlayEndAction = function() control.OnPlayEndAction = note 'second end' control:Play() end control:Play()",
            320
        );
        Assert.EndsWith("second end 7", heard);
    }

    [Fact]
    public void Events_go_to_the_table_attached_last_and_survive_its_errors_and_gaps()
    {
        const string script = """
            local manager, handlers = VQ.Manager.VQ_TimeLineManager.GetInstance(), { ShowSkipButton = 5 }
            manager:Attach(handlers)
            manager:Attach(handlers)
            handlers.StartAlphaFade = function() error "on purpose" end
            handlers.ShowDialogue = note "line"
            control:Play()
            """;
        Assert.Equal("line 11", After(script, 50));
    }

    [Fact]
    public void One_shake_of_an_action_runs_at_a_time_and_a_destroyed_camera_opens_the_gate()
    {
        Camera camera = shake.GetComponent<Camera>()!;
        List<string> ended = [];
        ActionProcess.CameraShake(0.1f, 0, 1, 1, 0, () => ended.Add("no count"), camera);
        ActionProcess.CameraShake(0.1f, 2, 1, 1, 0, () => ended.Add("first"), camera);
        ActionProcess.CameraShake(0.1f, 1, 1, 1, 0, () => ended.Add("refused"), camera);
        Frames(15);
        Assert.Equal(["first"], ended);
        shake.Shake(); // A cut-scene's shake is none of the gate's business.
        Assert.True(ActionProcess.IsRunShake);
        ActionProcess.CameraShakeByTime(0.1f, 0, 30, 0, 1, 1, 0, null, camera);
        Assert.False(ActionProcess.IsRunShake);
        StageObject.DestroyNow(camera.Owner);
        Assert.True(ActionProcess.IsRunShake);
    }
}
