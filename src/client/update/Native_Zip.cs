/// <summary>Unpacks zip archives.</summary>
public static class Native_Zip
{
    /// <summary>
    /// Process-wide settings, each 0 until a caller assigns it.
    /// </summary>
    public static int commonThreadCount { get; set; }
    public static int lowConsumeThreadCount { get; set; }
    public static int OverwriteVersion { get; set; }
}
