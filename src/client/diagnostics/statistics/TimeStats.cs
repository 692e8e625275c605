using System.Text;

/// <summary>Maps frame numbers to real time, so that the frames in other reports can be read as clock times.</summary>
public static partial class TimeStats
{
    /// <summary>Seconds since the program started. Entries are never removed.</summary>
    [PerHost]
    private static readonly Dictionary<int, float> frameToTimeMap = [];

    public static void RecordTime() => frameToTimeMap[Time.FrameCount] = Time.SinceStart;

    public static string DumpTimeMap()
    {
        DateTime now = DateTime.Now;
        StringBuilder text = new("frame => time\n");
        foreach (var (frame, time) in frameToTimeMap.OrderBy(entry => entry.Key))
            text.Append($"{frame}\t{FormatTime(time, now)}\n");
        return text.ToString();
    }

    /// <summary>Returns the clock time at which the program had run for <paramref name="time"/> seconds.</summary>
    public static string FormatTime(float time, DateTime now) =>
        now.AddSeconds(time - Time.SinceStartAsDouble).ToString("HH:mm:ss:ffff");
}
