namespace VQ.SDK;

/// <summary>Hears the wallet's Java object.</summary>
public class YkWalletSDKListener : VQ_SingletonSceneObject<YkWalletSDKListener>
{
    private static YkWalletSDKManager Manager => YkWalletSDKManager.GetInstance();

    public void YkWalletCheckBindSuccess(string json) { DebugLog.Info(nameof(YkWalletCheckBindSuccess)); Manager.YkWalletCheckBindSuccess(json); }
    public void YkWalletCheckBindFail(string json) { DebugLog.Info(nameof(YkWalletCheckBindFail)); Manager.YkWalletCheckBindFail(json); }
    public void YkWalletCheckBindNoBind(string json) { DebugLog.Info(nameof(YkWalletCheckBindNoBind)); Manager.YkWalletCheckBindNoBind(json); }
    public void YkWalletLoginSuccess(string json) { DebugLog.Info(nameof(YkWalletLoginSuccess)); Manager.YkWalletLoginSuccessCB(json); }
    public void YkWalletLoginFail(string json) { DebugLog.Info(nameof(YkWalletLoginFail)); Manager.YkWalletLoginFailCB(json); }
    public void YkWalletPaySuccess(string json) { DebugLog.Info(nameof(YkWalletPaySuccess)); Manager.YkWalletPaySuccessCB(json); }
    public void YkWalletPayFail(string json) { DebugLog.Info(nameof(YkWalletPayFail)); Manager.YkWalletPayFailCB(json); }
    public void YkWalletCheckInstallAppResult(string json) { DebugLog.Info(nameof(YkWalletCheckInstallAppResult)); Manager.YkWalletCheckInstallAppResultCB(json); }
}
