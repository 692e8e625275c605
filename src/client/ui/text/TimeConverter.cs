using System.Globalization;

namespace VQ.Base;

/// <summary>
/// The calendar helpers of <see cref="VQ_Time"/> and some more, and timers that advance when the scripts say so.
/// </summary>
public static partial class TimeConverter
{
    public const int ONEDAY = VQ_Time.ONEDAY;
    public const int ONEHOUR = VQ_Time.ONEHOUR;
    public const int ONEMINUTE = VQ_Time.ONEMINUTE;

    private sealed class Timer(Action action, float wait, float interval, int repeatTimes)
    {
        public float timerCounter;
        public int numCounter;
        public bool active = true;

        /// <summary>Runs the action at most once. Returns true when the timer has finished.</summary>
        public bool Tick(float delta)
        {
            if (!active)
                return false;
            timerCounter += delta;
            if (numCounter < repeatTimes && timerCounter >= wait + interval * numCounter)
            {
                numCounter++; // before the action, which may reset the timer
                DebugLog.Guard(action);
            }
            return numCounter >= repeatTimes || (numCounter > 0 && interval <= 0f);
        }
    }

    [PerHost]
    private static readonly Dictionary<int, Timer> mTimerDic = [];

    [PerHost]
    private static int mIndex;

    /// <summary>A duration by its largest unit, in words. Less than a minute counts as one.</summary>
    public static string ConvertoTimestring(int seconds) =>
        seconds switch
        {
            < ONEMINUTE => VQ_LocalizationText.Format("TimeMinutes", 1),
            < ONEHOUR => VQ_LocalizationText.Format("TimeMinutes", seconds / ONEMINUTE),
            < ONEDAY => VQ_LocalizationText.Format("TimeHours", seconds / ONEHOUR),
            < 30 * ONEDAY => VQ_LocalizationText.Format("TimeDays", seconds / ONEDAY),
            _ => VQ_LocalizationText.Format("Month"),
        };

    /// <summary>Formats a timestamp. The default format uses the 12-hour clock.</summary>
    public static string ConvertToTimePoint(int seconds, string str = "hh:mm:ss") =>
        VQ_Time.Text(convertUnixTime(seconds), str);

    public static string ConvertToLocalTimePoint(int seconds) => VQ_Time.ConvertToLocalTimePoint(seconds);

    /// <param name="format">The format string. Empty means date and time.</param>
    public static string ConvertToLocalTimePoint(int seconds, string format) =>
        VQ_Time.Text(convertUnixTime(seconds), format);

    public static TimeSpan UnixToTimeSpan(string now) => VQ_Time.UnixToTimeSpan(now);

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
    ) =>
        VQ_Time.ConvertToTimeDuration(
            totalSeconds,
            showSeconds,
            showMinutes,
            showHours,
            showDays,
            cn,
            showZero,
            format,
            showHoursLess,
            showMinutesLess,
            showSecondsLess,
            limitCount
        );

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
        VQ_Time.ConvertToTimeDuration(
            time,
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

    public static int GetNowSeconds() => VQ_Time.GetNowSeconds();

    public static string GetNowSeconds2Str() => ConvertToLocalTimePoint(GetNowSeconds(), "");

    public static long GetNowMilliseconds() => (long)(DateTime.Now - VQ_Time.Epoch).TotalMilliseconds;

    public static TimeSpan GetTimeSpan(int seconds) => VQ_Time.GetTimeSpan(seconds);

    public static TimeSpan GetTimeSpan(int startTime, int endTime) => TimeSpan.FromSeconds((double)endTime - startTime);

    public static int ConvertDateTimeInt(DateTime time) => VQ_Time.ConvertDateTimeInt(time);

    public static bool IsSameTimeByDay(int seconds) => VQ_Time.IsSameTimeByDay(seconds);

    public static DateTime convertUnixTime(long unixTime) => VQ_Time.Epoch.AddSeconds(unixTime);

    /// <summary>Returns today's date at the given "hour:minute", keeping the current seconds.</summary>
    public static DateTime convertStrTime(string strTime)
    {
        string[] parts = strTime.Split(':');
        DateTime now = DateTime.Now;
        return now.AddHours(int.Parse(parts[0], CultureInfo.InvariantCulture) - now.Hour)
            .AddMinutes(int.Parse(parts[1], CultureInfo.InvariantCulture) - now.Minute);
    }

    /// <param name="wait">Seconds of game time before the first run.</param>
    /// <param name="interval">Seconds between runs; 0: there is only one.</param>
    public static int AddTimer(Action action, float wait, float interval = 0f, int repeattimes = 1)
    {
        mTimerDic.Add(++mIndex, new(action, wait, interval, repeattimes));
        return mIndex;
    }

    public static bool StopTimer(int timerID) => With(timerID, timer => timer.active = false);

    public static bool ResumeTimer(int timerID) => With(timerID, timer => timer.active = true);

    public static bool ResetTimer(int timerID) =>
        With(
            timerID,
            timer =>
            {
                timer.timerCounter = 0f;
                timer.numCounter = 0;
                timer.active = true;
            }
        );

    public static bool HaveTimer(int timerID) => mTimerDic.ContainsKey(timerID);

    public static bool DeleteTimer(int timerID) => mTimerDic.Remove(timerID);

    public static void Clear() => mTimerDic.Clear();

    private static bool With(int timerID, Action<Timer> change)
    {
        if (!mTimerDic.TryGetValue(timerID, out Timer? timer))
            return false;
        change(timer);
        return true;
    }

    /// <summary>Scripts call this once a frame.</summary>
    public static void UpdateTime()
    {
        foreach (int id in mTimerDic.Keys.ToArray())
            if (mTimerDic.TryGetValue(id, out Timer? timer) && timer.Tick(Time.Delta))
                mTimerDic.Remove(id);
    }
}
