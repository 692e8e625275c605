using Stage;

namespace Client.Tests;

/// <summary>The starter game as players get it: everything came as an update, and all assets lie in archives.</summary>
public sealed class ShippedStarterTests : GameTest
{
    [Fact]
    public void The_recorded_session_plays_to_its_end_without_a_complaint()
    {
        Download("", Repository.File("starter"));
        StringWriter errors = new();
        using (new Player.Terminal(TextWriter.Null, errors, "logs"))
        {
            InputReplay input = InputReplay.Parse(File.ReadLines(Repository.File("tests/play/starter.txt")));
            Player.ClientProgram.Start(Host);
            StepUntil(() =>
            {
                input.Step();
                return Host.WantsToEnd;
            });
        }
        Assert.Equal("", errors.ToString());
        Assert.True(SceneObject.Find("Knight") != null);
    }
}
