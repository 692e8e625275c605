/// <summary>What the statistics record. All off until scripts switch them on.</summary>
public class StatSettings
{
    public static bool EnableOLBStats { get; set; }
    public static bool EnablePackageStats { get; set; }
    public static bool EnableBasicStats { get; set; }
    public static bool RecordLuaStack { get; set; }

    static StatSettings() => StageHost.HostEnded += () => EnableOLBStats = EnablePackageStats = EnableBasicStats = RecordLuaStack = false;
}
