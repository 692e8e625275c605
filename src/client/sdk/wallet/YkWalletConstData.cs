namespace VQ.SDK;

/// <summary>The wallet's names in Java.</summary>
public static class YkWalletConstData
{
    public const string YkWalletScriptPath = "com.zembrano.qmrt.YkWalletEntryActivityTools";
    public const string YkWalletInstance = "Instance";
    public const string OnGameAwake = "OnGameAwake";
    public const string YkWalletCheckBind = "YkWalletCheckBind";
    public const string YkWalletLogin = "YkWalletLogin";
    public const string YkWalletPay = "YkWalletPay";
    public const string YkWalletCheckInstallApp = "YkWalletCheckInstallApp";
    public const string YkWalletGetAppUrl = "YkWalletGetAppUrl";
    public const string OpenUrl = "OpenUrl";
}
