using System.Diagnostics;
using Stage;

namespace LuaRuntime;

/// <summary>Times the samples that scripts mark. Samples may nest; each includes the time of those inside it.</summary>
public static partial class LuaProfiler
{
    public sealed class Sample(string name)
    {
        public string Name { get; } = name;
        public int Count { get; internal set; }
        public double Milliseconds { get; internal set; }

        public override string ToString() => $"{Name}: {Count} times, {Milliseconds:F3} ms";
    }

    [PerHost]
    private static readonly Stack<(Sample Sample, long Began)> Open = new();

    /// <summary>All samples, by their number.</summary>
    [PerHost]
    public static List<Sample> Samples
    {
        get;
        set => field = value ?? [];
    } = [];

    public static void Clear()
    {
        Samples.Clear();
        Open.Clear();
    }

    /// <summary>Returns the id of the sample with this name, creating it if needed.</summary>
    public static int GetId(string name)
    {
        int id = Samples.FindIndex(s => s.Name == name);
        if (id >= 0)
            return id;
        Samples.Add(new Sample(name));
        return Samples.Count - 1;
    }

    public static void BeginSample(int id) => Open.Push((Samples[id], Stopwatch.GetTimestamp()));

    /// <summary>Ends the innermost open sample.</summary>
    public static void EndSample()
    {
        if (!Open.TryPop(out var open))
            return;
        open.Sample.Count++;
        open.Sample.Milliseconds += Stopwatch.GetElapsedTime(open.Began).TotalMilliseconds;
    }
}
