using System.Diagnostics;
using System.Globalization;
using System.Text.RegularExpressions;

namespace Bench;

/// <summary>
/// The first session of a player whose driver has never drawn the game, and the same with the cache that it leaves. Both
/// are played from recorded input. Run it from the project's root, with a screen.
/// </summary>
internal static partial class FirstSession
{
    private const string Input = "bench/first-session.txt";
    private const string CacheVariable = "MESA_SHADER_CACHE_DIR";
    private const int LongFrame = 100;

    public static void Run()
    {
        string folder = Directory.CreateTempSubdirectory("bench-").FullName;
        string cache = Directory.CreateDirectory(folder + "/cache").FullName;
        Console.WriteLine(
            $"| driver cache | town after | its main thread till then | afterwards | frames over {LongFrame} ms | longest | new in the cache |"
        );
        foreach (string state in (string[])["empty", "full"])
            Console.WriteLine($"| {state} | {Play(folder + "/" + state, cache)} |");
        Directory.Delete(folder, true);
    }

    private static string Play(string data, string cache)
    {
        int cached = CountFiles(cache);
        Stopwatch watch = Stopwatch.StartNew();
        using Process program = Process.Start(
            // With a tier of its own choice, a slow machine would draw something else.
            new ProcessStartInfo(
                "./play",
                ["--log", "--data", data, "--input", Input, "--slow", $"{LongFrame}", "--set", "Quality=2"]
            )
            {
                RedirectStandardOutput = true,
                RedirectStandardError = true,
                Environment = { [CacheVariable] = cache },
            }
        )!;
        double townAfter = 0;
        double processorTillTown = 0;
        double processor = 0;
        List<int> longFrames = [];
        program.OutputDataReceived += (_, line) =>
        {
            if (line.Data?.StartsWith("In the town", StringComparison.Ordinal) == true)
                (townAfter, processorTillTown) = (watch.Elapsed.TotalSeconds, MainThreadSeconds(program.Id));
        };
        program.ErrorDataReceived += (_, line) =>
        {
            if (townAfter > 0 && Frame().Match(line.Data ?? "") is { Success: true } frame)
                longFrames.Add(int.Parse(frame.Groups[1].Value, CultureInfo.InvariantCulture));
        };
        program.BeginOutputReadLine();
        program.BeginErrorReadLine();
        while (!program.WaitForExit(100))
            processor = Math.Max(processor, MainThreadSeconds(program.Id));
        program.WaitForExit(); // until both streams have ended
        return string.Create(
            CultureInfo.InvariantCulture,
            $"{townAfter:0.0} s | {processorTillTown:0.0} s | {processor - processorTillTown:0.0} s | {longFrames.Count} | {longFrames.DefaultIfEmpty().Max()} ms | {CountFiles(cache) - cached}"
        );
    }

    /// <summary>The processor time of a program's main thread, or 0 once it has ended.</summary>
    private static double MainThreadSeconds(int id)
    {
        try
        {
            string times = File.ReadAllText($"/proc/{id}/task/{id}/schedstat");
            return long.Parse(times.Split(' ')[0], CultureInfo.InvariantCulture) * 1e-9;
        }
        catch (IOException)
        {
            return 0;
        }
    }

    private static int CountFiles(string folder) =>
        Directory.EnumerateFiles(folder, "*", SearchOption.AllDirectories).Count();

    [GeneratedRegex(@"^Frame .* took (\d+) ms:")]
    private static partial Regex Frame();
}
