using System.Text;

/// <summary>
/// A log of named events, appended to a text file with one tab-separated line for each. It records only while
/// <see cref="StatSettings.EnableBasicStats"/> is on. Main thread only.
/// </summary>
public static partial class GenericStats
{
    private readonly record struct StatItem(
        string category,
        string eventName,
        string desc,
        float time,
        int frameCount,
        string luaStack
    );

    /// <summary>The events that have not been written yet.</summary>
    [PerHost]
    private static readonly List<StatItem> statItems = [];

    /// <summary>
    /// The file's path, relative to the working directory. Without one, events wait for <see cref="DumpToFile"/>.
    /// </summary>
    [PerHost]
    public static string? FileName { get; set; } = "gameStat.log";

    /// <summary>The events are written as soon as more than this many are waiting.</summary>
    [PerHost]
    public static int CacheSize { get; set; }

    /// <summary>Records an event about an object. Its name and ID lead the details, unless it is destroyed.</summary>
    public static void Stat(string category, string eventName, StageObject? obj, params object?[] details)
    {
        if (!StatSettings.EnableBasicStats)
            return;
        // A script's nil selects this overload too, but it is a detail and not an object.
        if (ReferenceEquals(obj, null))
            Stat_Inner(category, eventName, [null, .. details]);
        else
            Stat_Inner(category, eventName, [(obj == null ? "" : GetObjStr(obj) + ": ") + GetDetail(details)]);
    }

    /// <summary>
    /// Records an event. If the file cannot be written this throws, and the event stays in the cache.
    /// </summary>
    public static void Stat(string category, string eventName, params object?[] details)
    {
        if (StatSettings.EnableBasicStats)
            Stat_Inner(category, eventName, details);
    }

    /// <summary>Makes this the statistics file and writes the waiting events at once.</summary>
    public static void DumpToFile(string file)
    {
        FileName = file;
        TryDumpItems(file);
    }

    private static string GetObjStr(StageObject obj) => $"{obj.Name}#{obj.InstanceId}";

    private static string GetDetail(object?[] values) => string.Join(',', values.Select(GetDetail));

    private static string GetDetail(object? value) =>
        value is float number ? $"{number:G7}" : value?.ToString() ?? "null";

    private static void Stat_Inner(string category, string eventName, object?[] details)
    {
        string stack = StatSettings.RecordLuaStack ? DebugUtil.GetLuaStack() : DebugUtil.UnknownStack;
        statItems.Add(new(category, eventName, GetDetail(details), Time.Now, Time.FrameCount, stack));
        if (!string.IsNullOrEmpty(FileName) && statItems.Count > CacheSize)
            TryDumpItems(FileName);
    }

    private static void TryDumpItems(string file)
    {
        StringBuilder lines = new();
        foreach (var (category, eventName, desc, time, frameCount, luaStack) in statItems)
            lines.Append($"{frameCount}\t{time:G7}\t{category}\t{eventName}\t{desc}\t{DebugUtil.OneLine(luaStack)}\n");
        // Encoding it here replaces a broken surrogate pair, which would otherwise fail every later write.
        File.AppendAllBytes(file, Encoding.UTF8.GetBytes(lines.ToString()));
        statItems.Clear();
    }
}
