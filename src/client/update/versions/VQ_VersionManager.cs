namespace VQ.Manager;

/// <summary>
/// Holds what the configuration server said, and answers for one package version. Without a document it answers like an
/// empty one.
/// </summary>
public class VQ_VersionManager : VQ_Singleton<VQ_VersionManager>
{
    /// <summary>A walk along references ends here.</summary>
    internal const int m_FindCountMax = 1000;

    // Downloads read the settings while the scripts may load others.
    private volatile VersionInfo? versionInfo;

    public VersionInfo? VersionInfo
    {
        get => versionInfo;
        set => versionInfo = value;
    }

    /// <summary>An unreadable document is an error of the caller, and leaves none.</summary>
    public void LoadConfig(string configYaml)
    {
        VersionInfo = null;
        VersionInfo = ConfigYaml.Parse<VersionInfo>(configYaml);
        DebugLog.Info("解析完成");
    }

    public string FindFinalUpDateRootPath(string packageVersion) =>
        VersionInfo?.FinalKey(packageVersion) ?? packageVersion;

    private Version? Find(string packageVersion) => VersionInfo?.Find(FindFinalUpDateRootPath(packageVersion));

    /// <summary>No data fits this package: the player needs a new one.</summary>
    public bool IsForcedUpdate(string packageVersion) => Find(packageVersion) is not { ReferenceName: null or "" };

    public string GetRemoteRootPath(string packageVersion)
    {
        string path = Find(packageVersion)?.RemotRootPath ?? "";
        DebugLog.Info($"GetRemoteRootPath = {path}");
        return path;
    }

    public int GetUpdateHotNumber(string packageVersion, string platformName)
    {
        int number = VersionInfo.Platform(Find(packageVersion), platformName)?.HotNumber ?? -1;
        DebugLog.Info($"GetUpdateHotNumber = {number}");
        return number;
    }

    public int GetUpdateHotCount(string packageVersion, string platformName)
    {
        int count = VersionInfo.Platform(Find(packageVersion), platformName)?.HotCount ?? -1;
        DebugLog.Info($"GetHotCount = {count}");
        return count;
    }

    /// <summary>The folder of the newest lists on a content server, whose address is taken as it stands.</summary>
    public string GetUpdatePath(string cdnUrl, string packageVersion, string platformName) =>
        $"{cdnUrl}/{GetRemoteRootPath(packageVersion)}/{platformName}/{GetUpdateHotNumber(packageVersion, platformName)}";

    public string GetWebServer(string packageVersion) => Find(packageVersion)?.WebServer ?? "";

    public bool GetIsRedirect(string packageVersion)
    {
        bool isRedirect = Find(packageVersion)?.IsRedirect == true;
        DebugLog.Info($"GetIsRedirect = {isRedirect}");
        return isRedirect;
    }
}
