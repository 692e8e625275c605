using Stage;

[assembly: Xunit.v3.Parallelization(Mode = Xunit.Sdk.ParallelMode.None)]

namespace Tests;

/// <summary>
/// A host for one test, headless unless it gets a size, stepped by the test itself. Every line of the log is kept.
/// </summary>
public abstract class HostTest : IDisposable
{
    protected readonly string Folder = Directory.CreateTempSubdirectory("stage-test-").FullName;
    protected readonly List<(LogKind Kind, string Text)> Log = [];
    protected readonly StageHost Host;

    protected HostTest(string? content = null, float? step = 0.02f, (int Width, int Height)? size = null)
    {
        if (StageHost.IsRunning)
            StageHost.Current.Dispose(); // of a test that failed in its constructor, and so was never disposed
        DebugLog.Received += Keep;
        Host = new StageHost(
            new HostOptions(
                content ?? Directory.CreateDirectory(Path.Combine(Folder, "content")).FullName,
                Path.Combine(Folder, "data")
            )
            {
                Step = step,
                Headless = size is null,
                Width = size?.Width ?? 1280,
                Height = size?.Height ?? 720,
            }
        );
    }

    private void Keep(string text, string trace, LogKind kind)
    {
        lock (Log)
            Log.Add((kind, text));
    }

    /// <summary>Safe while other threads write to the log.</summary>
    protected bool IsLogged(string text)
    {
        lock (Log)
            return Log.Exists(line => line.Text == text);
    }

    protected void Frames(int count)
    {
        while (count-- > 0)
            Host.Step();
    }

    /// <summary>Steps until the condition holds, or fails once the <see cref="Patience"/> is over.</summary>
    protected void StepUntil(Func<bool> condition, string what = "the condition") => Until(condition, Host.Step, what);

    private void Until(Func<bool> condition, Action run, string what)
    {
        Patience patience = new();
        while (!condition())
        {
            if (patience.IsOver)
                Assert.Fail($"{what} did not come about\n{LastLines()}");
            run();
        }
    }

    /// <summary>
    /// Like <see cref="StepUntil"/>, but keeps the frame rate, so that the time between frames serves what waits for it.
    /// </summary>
    protected void RunUntil(Func<bool> condition, string what = "the condition") =>
        Until(condition, Host.RunFrame, what);

    private string LastLines()
    {
        lock (Log)
            return string.Join('\n', Log.TakeLast(10));
    }

    /// <summary>Runs one more frame and returns a screenshot of it.</summary>
    protected Texture2D Shot()
    {
        Host.Step();
        Texture2D shot = Host.Graphics.Capture();
        KeepPicture(shot, $"{shot.Width}x{shot.Height}-{Host.Clock.FrameCount}");
        return shot;
    }

    /// <summary>Writes the picture into the folder that KEEP_PICTURES names, if it names one.</summary>
    protected void KeepPicture(Texture2D picture, string name)
    {
        if (Environment.GetEnvironmentVariable("KEEP_PICTURES") is { Length: > 0 } folder && folder != "new")
            File.WriteAllBytes(Path.Combine(folder, $"{GetType().Name}-{name}.png"), picture.EncodeToPng());
    }

    public virtual void Dispose()
    {
        Host.Dispose();
        DebugLog.Received -= Keep;
        Directory.Delete(Folder, true);
        GC.SuppressFinalize(this);
    }
}

/// <summary>
/// Lasts a minute. On a busy machine it lasts up to ten, until the tests have had some of the processor's time.
/// </summary>
public sealed class Patience
{
    private readonly long began = Environment.TickCount64;
    private readonly TimeSpan usedBefore = Environment.CpuUsage.TotalTime;

    public bool IsOver
    {
        get
        {
            long waited = Environment.TickCount64 - began;
            return waited >= 600_000
                || waited >= 60_000 && Environment.CpuUsage.TotalTime - usedBefore >= TimeSpan.FromSeconds(20);
        }
    }
}
