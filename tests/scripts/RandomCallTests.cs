using System.Diagnostics;
using System.Text;
using LuaRuntime;
using Stage;
using Tests;

namespace Scripts.Tests;

/// <summary>Whatever scripts call with whatever arguments, they get script errors, and the process lives.</summary>
public sealed class RandomCallTests
{
    public static TheoryData<int> Seeds => [.. Enumerable.Range(1, Environment.GetEnvironmentVariable("LONG_TESTS") == "1" ? 10 : 1)];

    [Theory, MemberData(nameof(Seeds))]
    public async Task Random_calls_of_everything_never_end_the_process(int seed)
    {
        string folder = Directory.CreateTempSubdirectory("random-calls-").FullName;
        ProcessStartInfo start = new(Environment.ProcessPath!, ["-class", typeof(RandomCalls).FullName!, "-explicit", "only", "-noColor"])
        {
            RedirectStandardOutput = true, RedirectStandardError = true,
            // Sizes are random too, and so are addresses: memory is bounded, and no request leaves the machine.
            Environment =
            {
                ["RANDOM_SEED"] = $"{seed}", ["TMPDIR"] = folder, ["DOTNET_GCHeapHardLimit"] = "30000000",
                ["http_proxy"] = "http://127.0.0.1:1", ["https_proxy"] = "http://127.0.0.1:1",
            },
        };
        using Process child = Process.Start(start)!;
        using Timer limit = new(_ => child.Kill(), null, 300_000, Timeout.Infinite);
        Task<string> errors = child.StandardError.ReadToEndAsync();
        string output = await child.StandardOutput.ReadToEndAsync();
        await child.WaitForExitAsync();
        string last = File.ReadAllText(Path.Combine(folder, RandomCalls.LastCall));
        Directory.Delete(folder, true);
        Assert.True(child.ExitCode == 0, $"ended with {child.ExitCode} after {last}\n{output}\n{await errors}");
    }
}

/// <summary>What the child process runs.</summary>
public sealed class RandomCalls : ApiTest
{
    public const string LastCall = "last-call";
    private const int FrameCount = 40, CallsAFrame = 200;

    [Fact(Explicit = true)]
    public void All()
    {
        // Random texts are taken for paths too.
        Environment.CurrentDirectory = Path.GetTempPath();
        using FileStream last = new(LastCall, FileMode.Create, FileAccess.Write, FileShare.Read, 0);
        new ScriptRegistry(State).Function("tell", s => Script.Done(() => Tell(Script.To<string>(s, 1))));
        JavaBridge.World = new Phone.PhoneWorld();
        State["seed"] = int.Parse(Environment.GetEnvironmentVariable("RANDOM_SEED")!);
        State["ui"] = new SceneObject("ui", typeof(RectNode), typeof(Canvas), typeof(Stage.UI.Image)).Node;
        using LuaFunction calls = State.DoString<LuaFunction>(File.ReadAllText(Repository.File("tests/scripts/RandomCalls.lua")), "RandomCalls.lua");
        int good = 0;
        for (int frame = 0; frame < FrameCount; frame++)
        {
            good += calls.Invoke<int, int>(CallsAFrame);
            Tell($"frame {frame}");
            // The program logs what escapes a frame, and goes on.
            if (Record.Exception(Host.Step) is { } error) Console.Error.WriteLine($"frame {frame}: {error}");
            State.ReleaseQueued();
        }
        Assert.DoesNotContain(Log, line => line.Text.StartsWith("RandomCalls.lua") && !line.Text.Contains("mine"));
        Assert.InRange(good, FrameCount * CallsAFrame / 2, FrameCount * CallsAFrame);

        void Tell(string call)
        {
            last.Position = 0;
            last.Write(Encoding.UTF8.GetBytes(call.PadRight(300)));
        }
    }
}
