using System.Runtime.CompilerServices;

namespace VQ.SDK;

/// <summary>Receives messages from the wallet's Java object.</summary>
public class YkWalletSDKListener : VQ_SingletonSceneObject<YkWalletSDKListener>
{
    public void YkWalletCheckBindSuccess(string json) => LogAndGetManager().YkWalletCheckBindSuccess(json);

    public void YkWalletCheckBindFail(string json) => LogAndGetManager().YkWalletCheckBindFail(json);

    public void YkWalletCheckBindNoBind(string json) => LogAndGetManager().YkWalletCheckBindNoBind(json);

    public void YkWalletLoginSuccess(string json) => LogAndGetManager().YkWalletLoginSuccessCB(json);

    public void YkWalletLoginFail(string json) => LogAndGetManager().YkWalletLoginFailCB(json);

    public void YkWalletPaySuccess(string json) => LogAndGetManager().YkWalletPaySuccessCB(json);

    public void YkWalletPayFail(string json) => LogAndGetManager().YkWalletPayFailCB(json);

    public void YkWalletCheckInstallAppResult(string json) => LogAndGetManager().YkWalletCheckInstallAppResultCB(json);

    /// <summary>Logs the message's name, never its text, and returns the manager that handles it.</summary>
    private static YkWalletSDKManager LogAndGetManager([CallerMemberName] string answer = "")
    {
        DebugLog.Info(answer);
        return YkWalletSDKManager.GetInstance();
    }
}
