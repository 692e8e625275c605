using System.Globalization;

namespace VQ.Base;

/// <summary>
/// The server's clock, and calendar helpers. A server time is the seconds since 1970 and shows as the wall clock of
/// UTC+8, whatever zone the device is in.
/// </summary>
public static partial class VQ_Time
{
    public const int ONEDAY = 86400;
    public const int ONEHOUR = 3600;
    public const int ONEMINUTE = 60;

    internal static readonly DateTime Epoch = new(1970, 1, 1, 8, 0, 0);

    [PerHost]
    private static long S_LAST_TIME_STAMP;

    [PerHost]
    private static long S_LAST_TIME_STAMP_2_LOCAL_TIME;

    private static long SecondsRunning => (long)Time.SinceStartAsDouble;

    public static void RegisterServerTime(long t) =>
        (S_LAST_TIME_STAMP, S_LAST_TIME_STAMP_2_LOCAL_TIME) = (t, SecondsRunning);

    public static long GetServerTime() => S_LAST_TIME_STAMP + (SecondsRunning - S_LAST_TIME_STAMP_2_LOCAL_TIME);

    public static string GetServerTime2String() => Text(Epoch.AddSeconds(GetServerTime()), "HH:mm:ss");

    public static string ConvertToTimePoint(int seconds) => Text(Epoch.AddSeconds(seconds), "HH:mm:ss");

    /// <summary>Milliseconds since 1970, rounded up.</summary>
    public static long GetTimeUnixStamp() =>
        (long)Math.Ceiling((DateTime.UtcNow - DateTime.UnixEpoch).TotalMilliseconds);

    /// <summary>Applies the device's time zone on top of UTC+8. Scripts depend on this double offset.</summary>
    public static string ConvertToLocalTimePoint(int seconds) =>
        Text(DateTime.SpecifyKind(Epoch.AddSeconds(seconds), DateTimeKind.Utc).ToLocalTime(), "hh:mm:ss");

    public static TimeSpan UnixToTimeSpan(string now) =>
        TimeSpan.FromSeconds(long.Parse(now, CultureInfo.InvariantCulture));

    /// <summary>
    /// Formats a duration as "01:02:05" or in words. Each unit is shown if requested; the "less" switches show a unit
    /// only when no larger unit is shown.
    /// </summary>
    /// <param name="cn">In words: each number in the text of its unit.</param>
    /// <param name="showZero">Also parts that are 0.</param>
    /// <param name="limitCount">Most parts, from the largest.</param>
    public static string ConvertToTimeDuration(
        int totalSeconds,
        bool showSeconds = true,
        bool showMinutes = true,
        bool showHours = false,
        bool showDays = false,
        bool cn = false,
        bool showZero = true,
        string format = "D2",
        bool showHoursLess = false,
        bool showMinutesLess = false,
        bool showSecondsLess = false,
        int limitCount = 4
    )
    {
        int hours = totalSeconds / ONEHOUR % 24;
        int minutes = totalSeconds / ONEMINUTE % 60;
        int seconds = totalSeconds % 60;
        bool hasDays = totalSeconds is >= ONEDAY or <= -ONEDAY;
        (string Unit, int Value, bool Shows)[] parts =
        [
            ("TimeDays", totalSeconds / ONEDAY, showDays && (totalSeconds >= ONEDAY || showZero)),
            ("TimeHours", hours, (hours > 0 || showZero) && (showHours || (showHoursLess && !hasDays))),
            (
                "TimeMinutes",
                minutes,
                (minutes > 0 || showZero) && (showMinutes || (showMinutesLess && !hasDays && hours == 0))
            ),
            (
                "TimeSeconds",
                seconds,
                (seconds > 0 || showZero)
                    && (showSeconds || (showSecondsLess && !hasDays && hours == 0 && minutes == 0))
            ),
        ];
        return string.Join(
            cn ? "" : ":",
            parts
                .Where(part => part.Shows)
                .Take(limitCount)
                .Select(part =>
                {
                    string number = string.Format(CultureInfo.InvariantCulture, "{0:" + format + "}", part.Value);
                    return cn ? VQ_LocalizationText.Format(part.Unit, number) : number;
                })
        );
    }

    public static string ConvertToTimeDuration(
        TimeSpan time,
        bool showSeconds = true,
        bool showMinutes = true,
        bool showHours = false,
        bool showDays = false,
        bool cn = false,
        bool showZero = true,
        string format = "D2",
        bool showHoursLess = false,
        bool showMinutesLess = false,
        bool showSecondsLess = false
    ) =>
        ConvertToTimeDuration(
            Convert.ToInt32(time.TotalSeconds),
            showSeconds,
            showMinutes,
            showHours,
            showDays,
            cn,
            showZero,
            format,
            showHoursLess,
            showMinutesLess,
            showSecondsLess
        );

    /// <summary>Uses the device's local time, so it matches server time only on a device in UTC+8.</summary>
    public static int GetNowSeconds() => ConvertDateTimeInt(DateTime.Now);

    /// <summary>
    /// Returns the time from the device's local time until this server time; negative once it has passed.
    /// </summary>
    public static TimeSpan GetTimeSpan(int seconds) => Epoch.AddSeconds(seconds) - DateTime.Now;

    public static int ConvertDateTimeInt(DateTime time) => (int)(time - Epoch).TotalSeconds;

    public static bool IsSameTimeByDay(int seconds) => Epoch.AddSeconds(seconds).Date == DateTime.Today;

    internal static string Text(DateTime time, string format) => time.ToString(format, CultureInfo.InvariantCulture);
}
