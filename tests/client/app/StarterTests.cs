using System.Text.RegularExpressions;
using Stage;
using VQEngine.Logger;

namespace Client.Tests;

/// <summary>The starter game, and the examples that the documents run in it.</summary>
public sealed class StarterTests : GameTest
{
    private static readonly string Starter = Repository.File("starter");

    private readonly List<string> complaints = [];
    private readonly List<string> printed = [];
    private bool expectsComplaints;

    public StarterTests()
        : base([
            .. Directory
                .EnumerateFiles(Starter, "*", SearchOption.AllDirectories)
                .Select(file => (Path.GetRelativePath(Starter, file), File.ReadAllText(file))),
            ("Dark.scene.json", """{ "objects": [{ "name": "Rock", "MeshRenderer": {} }] }"""),
        ])
    {
        DebugLog.Hinted += complaints.Add;
        LuaRuntime.LuaState.Printed = printed.Add;
        Player.ClientProgram.Start(Host);
        StepUntil(() => SceneObject.Find("Content/Jump") != null, "the list");
        Frames(10); // the first item is selected a few frames later
    }

    [Fact]
    public void The_button_plays_the_chosen_move()
    {
        Animator knight = StageObject.FindOne<Animator>()!;
        foreach (var (move, state) in new[] { ("Jump", "Attack02"), ("Swing", "Attack01") })
        {
            Replay(20, $"0 click Content/{move}", "0 click Play");
            Assert.True(knight.GetCurrentAnimatorStateInfo(0).IsName(state), move);
            Frames(40);
            Assert.True(knight.GetCurrentAnimatorStateInfo(0).IsName("Idle"));
        }
        Assert.Equal(["The move is over", "The move is over"], printed);
        Assert.Contains(Log, line => line.Text.StartsWith("Load Bank;") && line.Text.Contains("Moves"));
    }

    [Theory]
    [InlineData("loading", "frame Ground")]
    [InlineData("tweens", "arrived bowed 100")]
    [InlineData("gameplay", "Knight hit The move is over best 5", "0 hold 0.2 RightArrow")]
    public void The_examples_of_a_page_run(string page, string expected, string input = "")
    {
        string text = File.ReadAllText(Repository.File($"docs/content/{page}.md"));
        foreach (Match example in Regex.Matches(text, "```lua\n(.*?)```", RegexOptions.Singleline))
        {
            Lua.DoString(example.Groups[1].Value, page);
            Replay(60, input);
        }
        Assert.Equal(expected, string.Join(' ', printed));
    }

    [Theory]
    [InlineData("knight.SetActive(true)", "Mine:2: no overload for method takes '1' arguments")]
    [InlineData(
        "knight.Node:ShakeRotation(0.25, 12)",
        "Mine:2: Stage.SceneNode.ShakeRotation takes (number, Vector3, [number], [boolean]), but was given (number, number)."
    )]
    [InlineData("UpdateBeat:Add(function() knight.x.y = 1 end)", "Mine:2: attempt to index field 'x' (a nil value)")]
    [InlineData(
        "VQ.Manager.VQ_SoundManager.GetInstance():PlayVoice('Wosh')",
        "Mine:2: No bank has the sound \"Wosh\"."
    )]
    [InlineData(
        "knight:GetComponent(ActionProcess):AddAction('Jum', 1, Vector3.Zero, -1)",
        "Mine:2: There is no action \"Jum\"."
    )]
    [InlineData(
        "knight:GetComponent(Stage.Animator):SetFloat('Sped', 1)",
        "Mine:2: The animator of Knight has no parameter \"Sped\"."
    )]
    [InlineData(
        "knight:AddComponent(Stage.AnimationPlayer):CrossFade('Rum')",
        "Mine:2: The animation player of Knight has no clip \"Rum\"."
    )]
    [InlineData(
        "Stage.SceneObject.Find('Ground'):GetComponent(Stage.MeshRenderer).Material:SetColor('_Colour', Color.Red)",
        "Mine:2: The shader \"Stage/Lit\" has no \"_Colour\"."
    )]
    [InlineData(
        "Stage.Scenes.SceneManager.LoadSceneAsync('Yrd')",
        "Mine:2: The scene \"Yrd\" does not exist, or its archive has not been opened."
    )]
    [InlineData(
        "Stage.Scenes.SceneManager.LoadScene('Dark')",
        "The scene \"Dark\" has no camera: it stays black until a script adds one."
    )]
    [InlineData(
        "UpdateBeat:Add(knight.Updat)",
        "Mine:2: Add was given nil in place of a function. Is its name misspelt?"
    )]
    [InlineData(
        "require('MovesView').OnButtonClick = nil",
        "A button was clicked, but the table of MovesView has no function OnButtonClick."
    )]
    public void The_terminal_tells_a_mistake_with_its_line_and_without_the_runtimes_frames(
        string mistake,
        string expected
    )
    {
        StringWriter errors = new();
        using (new Player.Terminal(TextWriter.Null, errors, "logs"))
        {
            Lua.DoString(
                $"local knight = Stage.SceneObject.Find('Knight')\nStartRoutine(function() Wait(0) {mistake} end)",
                "Mine"
            );
            Frames(3);
            Replay(3, "0 click Play");
        }
        Assert.Equal(expected, errors.ToString().Split('\n')[0]);
        Assert.DoesNotMatch(@"traceback|\[C\]|ScriptBeat|\.lua|Routines:|Beats:", errors.ToString());
        expectsComplaints = true;
    }

    private void Replay(int frames, params string[] lines)
    {
        InputReplay input = InputReplay.Parse(lines);
        for (int frame = 0; frame < frames; frame++)
        {
            input.Step();
            Host.Step();
        }
    }

    public override void Dispose()
    {
        base.Dispose();
        DebugLog.Hinted -= complaints.Add;
        LuaRuntime.LuaState.Printed = null;
        complaints.AddRange(
            Log.Where(line => line.Kind is LogKind.Error or LogKind.Exception)
                .Select(line => line.Text)
                .Where(text => !RoutineErrors.Include(text))
        );
        Assert.True(expectsComplaints || complaints.Count == 0, string.Join('\n', complaints));
    }
}
