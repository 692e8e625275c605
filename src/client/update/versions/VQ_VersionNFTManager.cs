namespace VQ.Manager;

/// <summary>Holds the switches that the configuration server gives each package version.</summary>
public class VQ_VersionNFTManager : VQ_Singleton<VQ_VersionNFTManager>
{
    public NFTVersionInfo? VersionInfo { get; set; }

    public void LoadConfig(string configYaml)
    {
        VersionInfo = null;
        VersionInfo = ConfigYaml.Parse<NFTVersionInfo>(configYaml);
        DebugLog.Info("解析完成");
    }

    /// <summary>True for the value "0" and for no other.</summary>
    public bool GetBindYkWalletValue(string packageVersion, string isBindYkWallet) =>
        VersionInfo?.Versions?.GetValueOrDefault(packageVersion)?.ValueMap?.GetValueOrDefault(isBindYkWallet) == "0";
}
