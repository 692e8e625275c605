using System.Globalization;

namespace Storm;

/// <summary>Runs installations side by side until all rounds are done. The exit code is 1 if any had a difference.</summary>
internal static class Program
{
    private const int RoundsInLife = 10;

    private static int Main(string[] args)
    {
        if (args is not [var work, var logs, var content, var power, .. var options])
            return 2;
        int rounds = Option("--rounds", 200);
        int first = Option("--seed", 1);
        int lanes = Option("--lanes", Math.Max(1, Environment.ProcessorCount / 2));
        Machine machine = new(work, logs, content, power == "power");
        int lives = (rounds + RoundsInLife - 1) / RoundsInLife;
        int next = -1;
        int bad = 0;
        // Threads of their own, because the clients end with the thread that started them.
        Thread[] threads =
        [
            .. Enumerable
                .Range(0, Math.Min(lanes, lives))
                .Select(_ => new Thread(() =>
                {
                    while (Interlocked.Increment(ref next) is var life && life < lives)
                    {
                        using Life one = new(first + life, machine);
                        Interlocked.Add(ref bad, one.Run(Math.Min(RoundsInLife, rounds - life * RoundsInLife)));
                    }
                })),
        ];
        Array.ForEach(threads, thread => thread.Start());
        Array.ForEach(threads, thread => thread.Join());
        Console.WriteLine($"{rounds} rounds, {bad} with a difference");
        return bad == 0 ? 0 : 1;

        int Option(string name, int fallback) =>
            Array.IndexOf(options, name) is >= 0 and var at
                ? int.Parse(options[at + 1], CultureInfo.InvariantCulture)
                : fallback;
    }
}
