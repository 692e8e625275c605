using BenchmarkDotNet.Attributes;
using BenchmarkDotNet.Engines;
using LuaRuntime;
using ScriptApi;
using Stage;

namespace Bench;

/// <summary>
/// The whole script API going into a new state, once in a new process as at the program's start: most of it is
/// compiling. Measured in the same process, only the first run would count.
/// </summary>
[SimpleJob(RunStrategy.ColdStart, launchCount: 8, warmupCount: 0, iterationCount: 1)]
public class ScriptRegistration
{
    private string folder = "";
    private StageHost host = null!;
    private LuaState state = null!;

    [IterationSetup]
    public void Start()
    {
        folder = Directory.CreateTempSubdirectory("bench-").FullName;
        host = new StageHost(new HostOptions(folder, folder));
        state = new LuaState();
    }

    [Benchmark]
    public void Register()
    {
        LuaBinder.Install();
        LuaBinder.Bind(state);
        DelegateFactory.Init();
    }

    [IterationCleanup]
    public void End()
    {
        state.Dispose();
        host.Dispose();
        Directory.Delete(folder, true);
    }
}
