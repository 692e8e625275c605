using System.Globalization;
using System.Text.RegularExpressions;

/// <summary>Checks and converts texts.</summary>
public static partial class StringUtil
{
    [GeneratedRegex(@"^[A-Za-z0-9._ ]{6,12}\z")]
    private static partial Regex Account { get; }

    [GeneratedRegex(@"^[A-Za-z0-9]{6,12}\z")]
    private static partial Regex Password { get; }

    public static bool RegularAccountMate(string text) => Account.IsMatch(text);

    public static bool RegularPasswordMate(string text) => Password.IsMatch(text);

    /// <summary>Drops line breaks that are written out as a backslash and an "n".</summary>
    public static string ReqularTerminator(string text) => text.Replace("\\n", "");

    /// <summary>Seconds as a time of day; whole days are dropped.</summary>
    public static string SecondToTime(double time) =>
        time < 0 ? "00:00:00" : DateTime.MinValue.AddSeconds(time).ToString("HH:mm:ss", CultureInfo.InvariantCulture);

    /// <summary>The same without the hours.</summary>
    public static string SecondToTimeMS(double time) =>
        time < 0 ? "00:00" : DateTime.MinValue.AddSeconds(time).ToString("mm:ss", CultureInfo.InvariantCulture);

    public static int ToInt(string value) => int.Parse(value);

    public static float ToFloat(string value) => float.Parse(value, CultureInfo.InvariantCulture);

    public static double ToDouble(string value) => double.Parse(value, CultureInfo.InvariantCulture);
}
