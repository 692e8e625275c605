// Formats durations given in seconds.
public sealed partial class TimerUtil
{
    /// <summary>Formats as "2:5", or as "1:2:5" from one hour on.</summary>
    public static string SecondsToFormat(int s) =>
        s < 3600 ? $"{s / 60}:{s % 60}" : $"{s / 3600}:{s / 60 % 60}:{s % 60}";

    /// <summary>Formats as "01:02:05".</summary>
    public static string SecondsToFormatTime(int s) => $"{s / 3600:00}:{s / 60 % 60:00}:{s % 60:00}";

    /// <summary>Formats only the largest unit: "2h", "02m" or "05s".</summary>
    public static string SecondsToFormatNum(int s) =>
        s >= 3600 ? $"{s / 3600}h"
        : s >= 60 ? $"{s / 60:00}m"
        : s > 0 ? $"{s:00}s"
        : "";

    public static string SecondsToNowTime(double unixTimeStamp)
    {
        DateTime time = DateTime.UnixEpoch.AddSeconds(unixTimeStamp).ToLocalTime();
        return $"{time.Month}月{time.Day}日{time.Hour}:{time.Minute}:{time.Second}";
    }

    public static TimeSpan GetNowTimeStamp() => DateTime.UtcNow - DateTime.UnixEpoch;

    public static long GetLerpTime(long time) => time - (long)GetNowTimeStamp().TotalSeconds;

    public static TimeSpan GetMillisTime(string timeStamp) => TimeSpan.FromMilliseconds(long.Parse(timeStamp));
}
