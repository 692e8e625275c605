/*
 * Gives each derived benchmark a fresh temporary folder and a host stepping 0.02 seconds a frame,
 * then calls Prepare, which can already use both; cleanup disposes the host before deleting the
 * folder.
 */
using BenchmarkDotNet.Attributes;
using Stage;

namespace Bench;

/// <summary>A benchmark with a headless host and a folder of its own.</summary>
public abstract class HeadlessBench
{
    protected string Folder { get; private set; } = "";
    protected StageHost Host { get; private set; } = null!;

    protected abstract void Prepare();

    [GlobalSetup]
    public void Start()
    {
        Folder = Directory.CreateTempSubdirectory("bench-").FullName;
        Host = new StageHost(new HostOptions(Folder, Path.Combine(Folder, "data")) { Step = 0.02f });
        Prepare();
    }

    [GlobalCleanup]
    public void End()
    {
        Host.Dispose();
        Directory.Delete(Folder, true);
    }
}
