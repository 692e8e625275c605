using Player;
using Stage;
using Stage.UI;

namespace Scripts.Tests;

/// <summary>
/// A player of the sample, who does everything by touch and keys. An error in the log, or content that is not found,
/// fails the test.
/// </summary>
public abstract class SampleTest : HostTest
{
    protected const string Hero = "Person 6";

    protected readonly SampleSite Site;

    private readonly List<string> hints = [];
    private bool wasServerStopped;

    protected SampleTest((int Width, int Height)? window = null)
        : base(SampleSite.Package, 0.04f, window)
    {
        DebugLog.Hinted += hints.Add;
        Site = new(Host.Options.Data);
        ClientProgram.Start(Host);
    }

    /// <summary>Each step is a line of an input file without its time.</summary>
    protected void Do(params string[] steps) => Replay(steps.Select(step => "0 " + step));

    protected void Replay(IEnumerable<string> lines)
    {
        foreach (string line in lines)
        {
            InputReplay input = InputReplay.Parse([line]);
            StepUntil(
                () =>
                {
                    input.Step();
                    return input.IsDone;
                },
                line
            );
            Frames(2);
        }
    }

    protected void EnterTown()
    {
        Replay(SampleSite.FirstSteps);
        Do("click SafeArea/Skip", "click Window/Done");
    }

    /// <summary>The complaints that follow do not fail the test.</summary>
    protected void StopServer()
    {
        wasServerStopped = true;
        Site.Game.Dispose();
    }

    private bool IsExpected(string complaint) =>
        wasServerStopped && (complaint.StartsWith("No connection to ") || complaint.Contains("server"));

    protected static bool IsThere(string path) => SceneObject.Find(path) != null;

    protected static Vector3 PlaceOf(string path) => SceneObject.Find(path)!.Node.Position;

    /// <summary>The texts that show on and below an object.</summary>
    protected static string TextOf(string path) =>
        string.Join(
            '|',
            SceneObject
                .Find(path)!
                .GetComponentsInChildren<Text>()
                .Where(text => text.Enabled && text.TextValue != "")
                .Select(text => text.TextValue)
        );

    public override void Dispose()
    {
        base.Dispose();
        Site.Dispose();
        DebugLog.Hinted -= hints.Add;
        string[] complaints =
        [
            .. Log.Where(line => line.Kind is LogKind.Error or LogKind.Exception)
                .Select(line => line.Text)
                .Where(SampleSite.IsRealError),
            .. hints,
        ];
        string[] faults = [.. complaints.Distinct().Where(complaint => !IsExpected(complaint))];
        Assert.True(faults.Length == 0, string.Join('\n', faults));
    }
}
