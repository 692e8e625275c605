using System.Text.RegularExpressions;
using Stage;
using Tests;

namespace Client.Tests;

/// <summary>The starter game, and the examples that the documents run in it.</summary>
public sealed class StarterTests : GameTest
{
    private static readonly string Starter = Repository.File("starter");

    private readonly List<string> complaints = [];
    private readonly List<string> printed = [];

    public StarterTests()
        : base([
            .. Directory
                .EnumerateFiles(Starter, "*", SearchOption.AllDirectories)
                .Select(file => (Path.GetRelativePath(Starter, file), File.ReadAllText(file))),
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
            InputReplay input = InputReplay.Parse([$"0 click Content/{move}", "0 click Play"]);
            for (int frame = 0; frame < 20; frame++)
            {
                input.Step();
                Host.Step();
            }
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
    public void The_examples_of_a_page_run(string page, string expected)
    {
        string text = File.ReadAllText(Repository.File($"docs/content/{page}.md"));
        foreach (Match example in Regex.Matches(text, "```lua\n(.*?)```", RegexOptions.Singleline))
        {
            Lua.DoString(example.Groups[1].Value, page);
            Frames(60);
        }
        Assert.Equal(expected, string.Join(' ', printed));
    }

    public override void Dispose()
    {
        base.Dispose();
        DebugLog.Hinted -= complaints.Add;
        LuaRuntime.LuaState.Printed = null;
        complaints.AddRange(
            Log.Where(line => line.Kind is LogKind.Error or LogKind.Exception)
                .Select(line => line.Text)
                .Where(text => !Player.Terminal.IsRoutine(text))
        );
        Assert.True(complaints.Count == 0, string.Join('\n', complaints));
    }
}
