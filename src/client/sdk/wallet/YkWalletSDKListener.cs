using System.Runtime.CompilerServices;

namespace VQ.SDK;

/// <summary>Hears the wallet's Java object.</summary>
public class YkWalletSDKListener : VQ_SingletonSceneObject<YkWalletSDKListener>
{
    public void YkWalletCheckBindSuccess(string json) => Heard().YkWalletCheckBindSuccess(json);

    public void YkWalletCheckBindFail(string json) => Heard().YkWalletCheckBindFail(json);

    public void YkWalletCheckBindNoBind(string json) => Heard().YkWalletCheckBindNoBind(json);

    public void YkWalletLoginSuccess(string json) => Heard().YkWalletLoginSuccessCB(json);

    public void YkWalletLoginFail(string json) => Heard().YkWalletLoginFailCB(json);

    public void YkWalletPaySuccess(string json) => Heard().YkWalletPaySuccessCB(json);

    public void YkWalletPayFail(string json) => Heard().YkWalletPayFailCB(json);

    public void YkWalletCheckInstallAppResult(string json) => Heard().YkWalletCheckInstallAppResultCB(json);

    /// <summary>Logs the answer's name, never its text, and gives whom it is for.</summary>
    private static YkWalletSDKManager Heard([CallerMemberName] string answer = "")
    {
        DebugLog.Info(answer);
        return YkWalletSDKManager.GetInstance();
    }
}
