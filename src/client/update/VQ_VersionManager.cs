namespace VQ.Manager;

/// <summary>Settings that the configuration server gives all versions.</summary>
public class General
{
    public bool EnableSDKLog { get; set; }
    public bool EnableSyncMessage { get; set; }
    public int HandleMessageMultiple { get; set; }
    public int WaitReplySeqListCount { get; set; }
    public int WaitReplyTimeOut { get; set; }
}

public class VersionInfo
{
    public General? General { get; set; }
}

/// <summary>Holds what the configuration server said.</summary>
public class VQ_VersionManager : VQ_Singleton<VQ_VersionManager>
{
    public VersionInfo? VersionInfo { get; set; }
}
