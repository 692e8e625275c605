/// <summary>What the statistics record. All off until scripts switch them on.</summary>
public partial class StatSettings
{
    [PerHost]
    public static bool EnableOLBStats { get; set; }

    [PerHost]
    public static bool EnablePackageStats { get; set; }

    [PerHost]
    public static bool EnableBasicStats { get; set; }

    [PerHost]
    public static bool RecordLuaStack { get; set; }
}
