namespace VQ.Manager;

/// <summary>
/// Holds the configuration server's document and answers queries for a package version. A missing document counts as
/// empty.
/// </summary>
public class VQ_VersionManager : VQ_Singleton<VQ_VersionManager>
{
    /// <summary>The maximum number of references to follow.</summary>
    internal const int m_FindCountMax = 1000;

    // Volatile because download threads read it while scripts may load a new document.
    private volatile VersionInfo? versionInfo;

    public VersionInfo? VersionInfo
    {
        get => versionInfo;
        set => versionInfo = value;
    }

    /// <summary>Throws if the document cannot be parsed, and then holds no document.</summary>
    public void LoadConfig(string configYaml)
    {
        VersionInfo = null;
        VersionInfo = ConfigYaml.Parse<VersionInfo>(configYaml);
        DebugLog.Info("解析完成");
    }

    public string FindFinalUpDateRootPath(string packageVersion) =>
        VersionInfo?.FinalKey(packageVersion) ?? packageVersion;

    private Version? Find(string packageVersion) => VersionInfo?.Find(FindFinalUpDateRootPath(packageVersion));

    /// <summary>
    /// Returns true if the server has no data for this package, so the player must install a newer one.
    /// </summary>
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
