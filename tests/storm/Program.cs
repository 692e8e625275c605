using System.Globalization;

namespace Storm;

/// <summary>
/// Runs installations side by side until all rounds are done, or the time is up. The exit code is 1 if a round had a
/// difference or was not played.
/// </summary>
internal static class Program
{
    private const int RoundsInLife = 10;

    private static readonly Dictionary<string, int> Options = new()
    {
        ["--rounds"] = 200,
        ["--seed"] = 1,
        ["--lanes"] = Math.Max(1, Environment.ProcessorCount / 2),
        ["--minutes"] = 60,
        ["--patience"] = 90,
    };

    /// <summary>The script beside this program starts it, and gives the first four arguments.</summary>
    private static int Main(string[] args)
    {
        var (work, logs, content, power) = (args[0], args[1], args[2], args[3]);
        foreach (string[] option in args.Skip(4).Chunk(2))
        {
            bool fits =
                option is [var name, var value]
                && Options.ContainsKey(name)
                && int.TryParse(value, NumberStyles.None, null, out _);
            if (!fits)
            {
                Console.Error.WriteLine($"The options are {string.Join(", ", Options.Keys)}, each with a number.");
                return 2;
            }
            Options[option[0]] = int.Parse(option[1], CultureInfo.InvariantCulture);
        }
        int rounds = Options["--rounds"];
        ClientRun.Limit = TimeSpan.FromSeconds(Options["--patience"]);
        long end = Environment.TickCount64 + Options["--minutes"] * 60_000L;
        Machine machine = new(work, logs, content, power == "power");
        int lives = (rounds + RoundsInLife - 1) / RoundsInLife;
        int next = -1;
        int played = 0;
        int bad = 0;
        // Threads of their own, because the clients end with the thread that started them.
        Thread[] lanes =
        [
            .. Enumerable.Range(0, Math.Min(Options["--lanes"], lives)).Select(_ => new Thread(PlayLives)),
        ];
        Array.ForEach(lanes, lane => lane.Start());
        Array.ForEach(lanes, lane => lane.Join());
        Console.WriteLine($"{played} of {rounds} rounds played, {bad} with a difference");
        return bad == 0 && played == rounds ? 0 : 1;

        void PlayLives()
        {
            while (Interlocked.Increment(ref next) is var number && number < lives)
            {
                using Life life = new(Options["--seed"] + number, machine);
                int left = Math.Min(RoundsInLife, rounds - number * RoundsInLife);
                for (; left > 0 && Environment.TickCount64 < end; left--)
                {
                    if (!life.PlayRound())
                        Interlocked.Increment(ref bad);
                    if (Interlocked.Increment(ref played) % RoundsInLife == 0)
                        Console.WriteLine($"{played} rounds played");
                }
            }
        }
    }
}
