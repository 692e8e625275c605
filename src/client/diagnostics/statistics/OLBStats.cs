using System.Runtime.InteropServices;
using System.Text;
using VQ.Lua;

/// <summary>
/// Times the functions that script behaviours run every frame, while <see cref="StatSettings.EnableOLBStats"/> is on.
/// It keeps one entry for each object and frame until it is reset. All times are seconds.
/// </summary>
public static partial class OLBStats
{
    private readonly record struct InvokeInfo(int invokeCount, float invokeTime);

    /// <summary>The names are null if the table was attached while the statistics were off.</summary>
    private sealed record StatInfo(string? objectName, string? scriptName)
    {
        public Dictionary<int, InvokeInfo> upateInvoke { get; } = [];
        public Dictionary<int, InvokeInfo> lateUpateInvoke { get; } = [];
    }

    private readonly record struct SortInfo(float totalTime, int totalCount, KeyValuePair<int, StatInfo> pair)
    {
        public float averageTime => totalCount == 0 ? 0f : totalTime / totalCount;
    }

    /// <summary>The records by the behaviour's instance ID, in the order in which they were created.</summary>
    [PerHost]
    private static readonly OrderedDictionary<int, StatInfo> olbStats = [];

    public static void OnUpdateOLB(VQ_ObjectLuaBehaviour component, float executeTime)
    {
        if (StatSettings.EnableOLBStats)
            StatOLB(executeTime, GetInvokeStat(component).upateInvoke);
    }

    public static void OnLateUpdateOLB(VQ_ObjectLuaBehaviour component, float executeTime)
    {
        if (StatSettings.EnableOLBStats)
            StatOLB(executeTime, GetInvokeStat(component).lateUpateInvoke);
    }

    public static void ResetOLBStats() => olbStats.Clear();

    /// <summary>
    /// Returns a table for each of the two functions, cheapest object first, and then the scripts' names.
    /// </summary>
    public static string DumpOLBStats()
    {
        StringBuilder report = new("olb.update\n");
        DumpOLBStats(report, stat => stat.upateInvoke);
        report.Append("\n----------------------------------\nolb.lateupdate\n");
        DumpOLBStats(report, stat => stat.lateUpateInvoke);
        DumpScriptNames(report);
        return report.ToString();
    }

    private static StatInfo GetInvokeStat(VQ_ObjectLuaBehaviour component)
    {
        if (!olbStats.TryGetValue(component.InstanceId, out StatInfo? stat))
            olbStats[component.InstanceId] = stat = new(component.InitObjectName, component.ScriptName);
        return stat;
    }

    private static void StatOLB(float executeTime, Dictionary<int, InvokeInfo> frames)
    {
        ref InvokeInfo frame = ref CollectionsMarshal.GetValueRefOrAddDefault(frames, Time.FrameCount, out _);
        frame = new(frame.invokeCount + 1, frame.invokeTime + executeTime);
        TimeStats.RecordTime();
    }

    private static void DumpOLBStats(StringBuilder report, Func<StatInfo, Dictionary<int, InvokeInfo>> selector)
    {
        SortInfo[] rows = [.. olbStats.Select(Total).OrderBy(row => row.averageTime)];
        report.Append("header: instance id\ttotal time\ttotal count\taverage time\tobject name\n");
        foreach (SortInfo row in rows)
        {
            var (id, stat) = row.pair;
            report.Append($"{id}\t{row.totalTime:G7}\t{row.totalCount}\t{row.averageTime:G7}\t[[{stat.objectName}]]\t");
            DumpFrames(report, selector(stat));
        }
        report.Append($"total(above)\t{rows.Sum(row => (long)row.totalCount)}\t{rows.Sum(row => row.totalTime):G7}\n");

        SortInfo Total(KeyValuePair<int, StatInfo> pair)
        {
            var frames = selector(pair.Value).Values;
            return new(frames.Sum(frame => frame.invokeTime), frames.Sum(frame => frame.invokeCount), pair);
        }
    }

    private static void DumpFrames(StringBuilder report, Dictionary<int, InvokeInfo> frames)
    {
        foreach (var (frame, calls) in frames.OrderBy(entry => entry.Key))
            report.Append($"{frame}:{calls.invokeTime:G7}, ");
        report.Append('\n');
    }

    private static void DumpScriptNames(StringBuilder report)
    {
        foreach (var (id, stat) in olbStats)
            report.Append($"{id}\t[[{stat.objectName}]] \t{stat.scriptName}\n");
    }
}
