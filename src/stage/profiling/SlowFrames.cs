using System.Diagnostics;
using System.Globalization;
using System.Runtime;

namespace Stage.Profiling;

/// <summary>
/// Reports each frame that takes too long: its costliest phases, and what the main thread had to load or compile in
/// them.
/// </summary>
/// <param name="limit">The milliseconds that a frame may take without a report.</param>
/// <param name="report">Receives the lines about such a frame, at its end.</param>
public sealed class SlowFrames(double limit, Action<string> report)
{
    private const int MostPhases = 3;
    private const int MostParts = 5;

    /// <summary>Times that are smaller than this explain nothing, and are left out.</summary>
    private readonly double leastMilliseconds = limit / 50;

    /// <summary>Set only on the main thread, while a frame is timed.</summary>
    [ThreadStatic]
    private static SlowFrames? running;

    private readonly List<(string Name, double Milliseconds)> phases = [];
    private readonly List<(int Phase, string Name, double Milliseconds)> parts = [];
    private long frameBegan;
    private long phaseBegan;
    private TimeSpan collectedBefore;
    private TimeSpan compiledBefore;

    /// <summary>What ended inside the innermost open part, whose own time excludes it.</summary>
    private double innerMilliseconds;

    private static TimeSpan CompilationTime => JitInfo.GetCompilationTime(currentThread: true);

    /// <summary>
    /// Names a load, or other work that can make a phase slow, until the result is disposed. Does nothing on other
    /// threads than the main one, or while no slow frames are reported.
    /// </summary>
    /// <param name="kind">Such as "sound", or the full name of an asset's class.</param>
    public static Part Measure(string kind, string name = "") => running is null ? default : new(running, kind, name);

    internal void BeginFrame()
    {
        phases.Clear();
        parts.Clear();
        innerMilliseconds = 0;
        running = this;
        (collectedBefore, compiledBefore) = (GC.GetTotalPauseDuration(), CompilationTime);
        frameBegan = phaseBegan = Stopwatch.GetTimestamp();
    }

    internal void EndPhase(string name)
    {
        long now = Stopwatch.GetTimestamp();
        phases.Add((name, Milliseconds(phaseBegan, now)));
        phaseBegan = now;
    }

    internal void EndFrame(Clock clock)
    {
        running = null;
        double took = Milliseconds(frameBegan, phaseBegan);
        if (took <= limit)
            return;
        List<string> lines =
        [
            string.Create(
                CultureInfo.InvariantCulture,
                $"Frame {clock.FrameCount}, at {clock.SinceStart:F1} s, took {took:F0} ms:"
            ),
        ];
        var costliest = phases.Index().OrderByDescending(phase => phase.Item.Milliseconds).Take(MostPhases);
        foreach (var (i, (name, milliseconds)) in costliest)
            if (milliseconds >= leastMilliseconds)
                lines.Add($"{milliseconds, 6:F0} ms {name}{PartsOf(i)}");
        double collected = (GC.GetTotalPauseDuration() - collectedBefore).TotalMilliseconds;
        double compiled = (CompilationTime - compiledBefore).TotalMilliseconds;
        if (collected + compiled >= leastMilliseconds)
            lines.Add($"       in all phases: {collected:F0} ms garbage collection, {compiled:F0} ms compiling C#");
        report(string.Join('\n', lines));
    }

    private string PartsOf(int phase)
    {
        List<(string Name, double Milliseconds)> costs =
        [
            .. parts
                .Where(part => part.Phase == phase)
                .GroupBy(part => part.Name, part => part.Milliseconds)
                .Select(times => (times.Key, times.Sum()))
                .OrderByDescending(part => part.Item2),
        ];
        // Many small loads can cost as much as a large one.
        if (costs.Count > MostParts)
            costs =
            [
                .. costs.Take(MostParts),
                ($"{costs.Count - MostParts} others", costs.Skip(MostParts).Sum(part => part.Milliseconds)),
            ];
        string[] shown =
        [
            .. costs
                .Where(part => part.Milliseconds >= leastMilliseconds)
                .Select(part => $"{part.Milliseconds:F0} ms {part.Name}"),
        ];
        return shown.Length == 0 ? "" : $", of which {string.Join(", ", shown)}";
    }

    private static double Milliseconds(long began, long ended) =>
        Stopwatch.GetElapsedTime(began, ended).TotalMilliseconds;

    /// <summary>A running measurement. The default value measures nothing.</summary>
    public readonly struct Part : IDisposable
    {
        private readonly SlowFrames? frames;
        private readonly string kind;
        private readonly string name;
        private readonly long began;
        private readonly double outerMilliseconds;

        internal Part(SlowFrames frames, string kind, string name)
        {
            (this.frames, this.kind, this.name) = (frames, kind, name);
            (outerMilliseconds, frames.innerMilliseconds) = (frames.innerMilliseconds, 0);
            began = Stopwatch.GetTimestamp();
        }

        public void Dispose()
        {
            if (frames is null)
                return;
            double took = Milliseconds(began, Stopwatch.GetTimestamp());
            string what = $"{kind[(kind.LastIndexOf('.') + 1)..]} {name}".TrimEnd();
            frames.parts.Add((frames.phases.Count, what, took - frames.innerMilliseconds));
            frames.innerMilliseconds = outerMilliseconds + took;
        }
    }
}
