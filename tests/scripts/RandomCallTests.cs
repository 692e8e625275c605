using System.Diagnostics;
using System.Text;
using LuaRuntime;
using Stage;

namespace Scripts.Tests;

/// <summary>Whatever scripts call with whatever arguments, they get script errors, and the process lives.</summary>
public sealed class RandomCallTests
{
    /// <summary>The heap's limit does not cover what the graphics driver takes.</summary>
    private const long MostResidentBytes = 2L << 30;

    public static MatrixTheoryData<int, bool> Seeds =>
        new(Enumerable.Range(1, Environment.GetEnvironmentVariable("LONG_TESTS") == "1" ? 10 : 1), [false, true]);

    [Theory, MemberData(nameof(Seeds))]
    public async Task Random_calls_of_everything_never_end_the_process(int seed, bool drawn)
    {
        string folder = Directory.CreateTempSubdirectory("random-calls-").FullName;
        ProcessStartInfo start = new(
            Environment.ProcessPath!,
            ["-class", typeof(RandomCalls).FullName!, "-explicit", "only", "-noColor"]
        )
        {
            RedirectStandardOutput = true,
            RedirectStandardError = true,
            // Sizes are random too, and so are addresses: memory is bounded, and no request leaves the machine. The
            // window stays off the display, where it could take the pointer or the whole screen from other tests.
            Environment =
            {
                ["RANDOM_SEED"] = $"{seed}",
                ["RANDOM_DRAWN"] = drawn ? "1" : "0",
                ["SDL_VIDEO_DRIVER"] = "offscreen",
                ["TMPDIR"] = folder,
                ["DOTNET_GCHeapHardLimit"] = "30000000",
                ["http_proxy"] = "http://127.0.0.1:1",
                ["https_proxy"] = "http://127.0.0.1:1",
            },
        };
        using Process child = Process.Start(start)!;
        Task<string> output = child.StandardOutput.ReadToEndAsync();
        Task<string> errors = child.StandardError.ReadToEndAsync();
        Watch(child);
        string last = File.ReadAllText(Path.Combine(folder, RandomCalls.LastCall));
        Directory.Delete(folder, true);
        Assert.True(child.ExitCode == 0, $"ended with {child.ExitCode} after {last}\n{await output}\n{await errors}");
    }

    /// <summary>Waits for the child, and ends it when it hangs or grows.</summary>
    private static void Watch(Process child)
    {
        long end = Environment.TickCount64 + 300_000;
        while (!child.WaitForExit(50))
        {
            child.Refresh();
            long resident = 0;
            try
            {
                resident = child.WorkingSet64;
            }
            catch (InvalidOperationException) { } // it has just ended
            if (resident > MostResidentBytes || Environment.TickCount64 > end)
                child.Kill();
        }
    }
}

/// <summary>What the child process runs.</summary>
public sealed class RandomCalls()
    : ApiTest(Environment.GetEnvironmentVariable("RANDOM_DRAWN") == "1" ? (160, 90) : null)
{
    public const string LastCall = "last-call";
    private const int FrameCount = 40;
    private const int CallsAFrame = 200;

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
        using LuaFunction calls = State.DoString<LuaFunction>(
            File.ReadAllText(Repository.File("tests/scripts/RandomCalls.lua")),
            "RandomCalls.lua"
        );
        int good = 0;
        for (int frame = 0; frame < FrameCount; frame++)
        {
            good += calls.Invoke<int, int>(CallsAFrame);
            Tell($"frame {frame}");
            // The program logs what escapes a frame, and goes on.
            if (Record.Exception(Host.Step) is { } error)
                Console.Error.WriteLine($"frame {frame}: {error}");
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
