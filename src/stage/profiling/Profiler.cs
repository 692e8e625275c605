using System.Diagnostics;
using System.Globalization;

namespace Stage.Profiling;

/// <summary>
/// Times named samples on any thread and reports memory use. While it is enabled and has a log file, each frame appends
/// a line for every enabled area.
/// </summary>
public abstract partial class Profiler
{
    public const string TimeArea = "Time";
    public const string MemoryArea = "Memory";

    private static readonly Lock Gate = new();

    [PerHost]
    private static readonly OrderedDictionary<string, (int Count, double Milliseconds)> Samples = [];

    [PerHost]
    private static readonly HashSet<string> SwitchedOff = [];

    [ThreadStatic]
    private static Stack<(string Name, long Began)>? open;

    [ThreadStatic]
    private static string? threadName;

    /// <summary>When false, samples are not recorded and cost nothing.</summary>
    [PerHost]
    public static bool Enabled { get; set; }

    /// <summary>
    /// The log file, or empty for no log. A name without a folder is relative to the program's data folder.
    /// </summary>
    [PerHost]
    public static string LogFile
    {
        get;
        set => field = value ?? "";
    } = "";

    public static string[] Areas => [TimeArea, MemoryArea];

    public static bool GetAreaEnabled(string area) => Areas.Contains(area) && !SwitchedOff.Contains(area);

    public static void SetAreaEnabled(string area, bool enabled) =>
        _ = enabled ? SwitchedOff.Remove(area) : SwitchedOff.Add(area);

    /// <summary>
    /// Begins a sample. Samples may nest, and each one's time includes that of the samples inside it.
    /// </summary>
    public static void BeginSample(string name)
    {
        if (Enabled)
            (open ??= new()).Push((threadName + name, Stopwatch.GetTimestamp()));
    }

    /// <summary>Ends the innermost sample of this thread.</summary>
    public static void EndSample()
    {
        if (open is null || !open.TryPop(out var sample))
            return;
        double took = Stopwatch.GetElapsedTime(sample.Began).TotalMilliseconds;
        lock (Gate)
        {
            var (count, milliseconds) = Sample(sample.Name);
            Samples[sample.Name] = (count + 1, milliseconds + took);
        }
    }

    /// <summary>The samples of this thread are called "group/thread/sample" from now on.</summary>
    public static void BeginThreadProfiling(string group, string thread) => threadName = $"{group}/{thread}/";

    public static void EndThreadProfiling() => (threadName, open) = (null, null);

    /// <summary>
    /// Returns how often a sample was taken since the log file was last written or <see cref="ClearSamples"/> called.
    /// </summary>
    public static int GetSampleCount(string name) => Sample(name).Count;

    public static double GetSampleMilliseconds(string name) => Sample(name).Milliseconds;

    public static void ClearSamples()
    {
        lock (Gate)
            Samples.Clear();
    }

    // All sizes are bytes.
    public static long GetRuntimeMemorySize(StageObject? o) => o == null ? 0 : o.MemoryBytes;

    public static long GetManagedUsedSize() => GC.GetTotalMemory(false);

    public static long GetManagedHeapSize() => Math.Max(GetManagedUsedSize(), GC.GetGCMemoryInfo().TotalCommittedBytes);

    /// <summary>Returns the working set of the whole process.</summary>
    public static long GetTotalUsedMemory() => Environment.WorkingSet;

    /// <summary>Returns the size of all textures and meshes that have been uploaded to the GPU.</summary>
    public static long GetGraphicsMemory() =>
        ObjectTable
            .OfType<StageObject>()
            .Where(o => o is Texture { OnGpu: not null } or Mesh { OnGpu: not null })
            .Sum(o => o.MemoryBytes);

    private static (int Count, double Milliseconds) Sample(string name)
    {
        lock (Gate)
            return Samples.TryGetValue(name, out var sample) ? sample : default;
    }

    internal static void EndFrame()
    {
        if (!Enabled || LogFile.Length == 0)
            return;
        try
        {
            File.AppendAllLines(Path.Combine(Application.PersistentDataPath, LogFile), FrameLines());
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException or ArgumentException)
        {
            DebugLog.Error($"The profiler's log ends here: {error.Message}");
            LogFile = "";
        }
        ClearSamples();
    }

    private static List<string> FrameLines()
    {
        List<string> lines = [];
        if (GetAreaEnabled(TimeArea))
            lock (Gate)
                lines.Add(
                    string.Create(
                        CultureInfo.InvariantCulture,
                        $"{Time.FrameCount} {TimeArea} frame={Time.UnscaledDelta * 1000:F3}ms"
                    )
                        + string.Concat(
                            Samples.Select(s =>
                                string.Create(
                                    CultureInfo.InvariantCulture,
                                    $" {s.Key}={s.Value.Milliseconds:F3}ms/{s.Value.Count}"
                                )
                            )
                        )
                );
        if (GetAreaEnabled(MemoryArea))
            lines.Add($"{Time.FrameCount} {MemoryArea} managed={GetManagedUsedSize()} process={GetTotalUsedMemory()}");
        return lines;
    }
}
