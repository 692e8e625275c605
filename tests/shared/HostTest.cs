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

    /// <summary>Steps until the condition holds; fails after a real minute, which a busy machine may need.</summary>
    protected void StepUntil(Func<bool> condition, string what = "the condition") => Until(condition, Host.Step, what);

    private void Until(Func<bool> condition, Action run, string what)
    {
        long end = Environment.TickCount64 + 60_000;
        while (!condition())
        {
            if (Environment.TickCount64 >= end)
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
