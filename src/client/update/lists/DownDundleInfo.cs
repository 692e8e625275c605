using System.Globalization;

namespace VQ.Manager;

/// <summary>The name of a hash list: "name_1.0.0.3.txt".</summary>
public class DownDundleInfo
{
    public string FileName { get; }

    /// <summary>The version without its last two characters.</summary>
    public string Version { get; }
    public int VersionNum1 { get; }
    public int VersionNum2 { get; }
    public int VersionNum3 { get; }
    public int VersionNum4 { get; }

    public DownDundleInfo(string fileName)
    {
        FileName = fileName;
        string version = fileName.Split('_').ElementAtOrDefault(1)?.Replace(".txt", "") ?? "";
        Version = version[..Math.Max(0, version.Length - 2)];
        if (version.Split('.') is not [var a, var b, var c, var d, ..])
        {
            DebugLog.Error($"{fileName} is no name of a hash list.");
            return;
        }
        VersionNum1 = GetNum(a);
        VersionNum2 = GetNum(b);
        VersionNum3 = GetNum(c);
        VersionNum4 = GetNum(d);
        DebugLog.Info($"{FileName}|{Version}|{VersionNum1}|{VersionNum2}|{VersionNum3}|{VersionNum4}");
    }

    public static int GetNum(string text) =>
        int.TryParse(text, CultureInfo.InvariantCulture, out int number) ? number : 0;
}
