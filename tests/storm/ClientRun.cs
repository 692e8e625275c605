using System.Diagnostics;

namespace Storm;

/// <summary>
/// One start of the real program, without a window, by a player who agrees to everything. It ends when the game has run.
/// </summary>
internal sealed class ClientRun : IDisposable
{
    /// <summary>What the game's scripts print at the end, followed by what the client and the scripts say they are.</summary>
    private const string Whole = "> whole ";

    /// <summary>How long a start may take.</summary>
    public static TimeSpan Limit { get; set; }

    /// <summary>Log lines that begin a step in which an end is dangerous.</summary>
    private static readonly string[] Steps =
    [
        "FixRes",
        "fileMap.Count",
        "Start Downloading",
        "Strat Download",
        "Extract version",
        "ZipFile.Delete",
        "isNeedWrite",
        "writeFileName",
    ];

    private readonly Process process;
    private readonly List<string> log = [];
    private readonly ManualResetEventSlim due = new();
    private volatile string step = "the start";
    private int left;

    /// <param name="taps">The player's input, see docs/running.md.</param>
    /// <param name="moment">How many steps and requests it takes until <see cref="WaitForMoment"/> returns.</param>
    public ClientRun(string package, string data, string taps, int moment = int.MaxValue)
    {
        left = moment;
        string program = Path.Combine(AppContext.BaseDirectory, "Player");
        string[] arguments = ["--content", package, "--data", data, "--input", taps];
        string[] way = ["--headless", "--log", "--step", "0.25", "--frames", "12000"];
        // The signal makes sure that the program ends with this one, however that ends.
        process = Process.Start(
            new ProcessStartInfo("setpriv", ["--pdeathsig", "KILL", program, .. arguments, .. way])
            {
                RedirectStandardOutput = true,
                RedirectStandardError = true,
            }
        )!;
        process.OutputDataReceived += (_, line) => Hear(line.Data);
        process.ErrorDataReceived += (_, line) => Hear(line.Data);
        process.BeginOutputReadLine();
        process.BeginErrorReadLine();
    }

    public string[] Log
    {
        get
        {
            lock (log)
                return [.. log];
        }
    }

    private void Hear(string? line)
    {
        if (line is null)
            return;
        lock (log)
            log.Add(line);
        if (Array.Find(Steps, line.Contains) is not { } begun)
            return;
        step = begun;
        Count();
    }

    /// <summary>Counts a step or a request. Thread-safe.</summary>
    public void Count()
    {
        if (Interlocked.Decrement(ref left) == 0)
            due.Set();
    }

    /// <summary>Waits for the moment, or until the program ends by itself.</summary>
    /// <returns>The step that it was in.</returns>
    public string WaitForMoment()
    {
        long end = Environment.TickCount64 + (long)Limit.TotalMilliseconds / 6;
        while (!due.Wait(5) && !process.HasExited && Environment.TickCount64 < end) { }
        return process.HasExited ? "after its end" : $"at \"{step}\"";
    }

    public void Kill()
    {
        process.Kill();
        process.WaitForExit();
    }

    /// <summary>Lets the program run to its end.</summary>
    /// <returns>What the game reported, or what went wrong instead.</returns>
    public string Finish()
    {
        if (!process.WaitForExit(Limit))
        {
            Kill();
            return $"nothing after {Limit.TotalSeconds} seconds";
        }
        process.WaitForExit();
        string? whole = Log.LastOrDefault(line => line.StartsWith(Whole));
        return process.ExitCode != 0 ? $"exit code {process.ExitCode}" : whole?[Whole.Length..] ?? "no game";
    }

    public void Dispose()
    {
        if (!process.HasExited)
            Kill();
        process.Dispose();
        due.Dispose();
    }
}
