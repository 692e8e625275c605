using YamlDotNet.Serialization;

namespace VQ.Manager;

/// <summary>
/// "Application.yaml": for each installed package version, where its update data lies and how new it is. The keys are
/// spelled exactly like the properties; any other key makes the document unreadable.
/// </summary>
public class VersionInfo
{
    public Dictionary<string, Version>? Versions { get; set; }
    public General? General { get; set; }

    /// <summary>Returns a version's entry for the platform, or null if either is missing.</summary>
    internal static PlatformInfo? Platform(Version? version, string platformName) =>
        version?.PlatformInfos?.Find(platform => platform?.Name == platformName);

    /// <summary>
    /// Follows references to the package version whose settings apply. In a cycle it stops at an arbitrary member.
    /// </summary>
    internal string FinalKey(string packageVersion)
    {
        for (
            int steps = 1;
            steps < VQ_VersionManager.m_FindCountMax && Find(packageVersion)?.ReferenceName is { Length: > 0 } next;
            steps++
        )
            packageVersion = next;
        return packageVersion;
    }

    internal Version? Find(string packageVersion) => Versions?.GetValueOrDefault(packageVersion);
}

public class Version
{
    public string? Name { get; set; }

    /// <summary>Another package version whose settings apply to this one.</summary>
    public string? ReferenceName { get; set; }
    public string? WebServer { get; set; }

    /// <summary>The folder of this version's data on every content server.</summary>
    public string? RemotRootPath { get; set; }

    /// <summary>If true, the addresses in <see cref="General.CDNS"/> are used instead of the SDK's.</summary>
    public bool IsRedirect { get; set; }
    public List<PlatformInfo>? PlatformInfos { get; set; }
}

public class PlatformInfo
{
    public string? Name { get; set; }

    /// <summary>
    /// The newest resource version. Zero means no update, and a negative number means no data for this platform.
    /// </summary>
    public int HotNumber { get; set; }

    /// <summary>
    /// The number of update rounds. Above 100, the remainder is the number, and the second stage is merged into round
    /// 1.
    /// </summary>
    public int HotCount { get; set; }
}

/// <summary>Settings for all versions. Times are seconds.</summary>
public class General
{
    public string? Domain { get; set; }
    public int HttpTimeout { get; set; }
    public int HttpReadWriteTimeoutTimeout { get; set; }
    public int TcpTimeout { get; set; }
    public int HttpRetryTimes { get; set; }
    public int HttpRetryTime { get; set; }

    /// <summary>How often a failed download is retried automatically.</summary>
    public int DownTryAgainRetryTime { get; set; }
    public bool EnableGameLog { get; set; }
    public bool EnableSDKLog { get; set; }
    public bool EnableSyncMessage { get; set; }
    public int HandleMessageMultiple { get; set; }
    public int WaitReplySeqListCount { get; set; }
    public int WaitReplyTimeOut { get; set; }
    public List<string>? CDNS { get; set; }
}

/// <summary>"Application_NFT.yaml": named switches of each package version, which only scripts read.</summary>
public class NFTVersionInfo
{
    public Dictionary<string, NFTVersion>? Versions { get; set; }
}

public class NFTVersion
{
    public string? Name { get; set; }
    public Dictionary<string, string>? ValueMap { get; set; }
}

internal static class ConfigYaml
{
    /// <summary>Returns null for an empty text. Throws for an unknown key or a value of the wrong type.</summary>
    public static T? Parse<T>(string yaml)
        where T : class => new DeserializerBuilder().Build().Deserialize<T?>(yaml);
}
