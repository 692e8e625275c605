namespace VQ.SDK;

/// <summary>
/// The publisher's wallet: binding, login and payment through a wallet app. Scripts set the callbacks, each of which
/// gets one JSON text.
/// </summary>
public class YkWalletSDKManager : VQ_Singleton<YkWalletSDKManager>
{
    private readonly YkWalletBaseSDK mYkWalletSDk = new YkWallet_Android();

    public Action<string>? onYkWalletCheckBindSuccess;
    public Action<string>? onYkWalletCheckBindFail;
    public Action<string>? onYkWalletCheckBindNoBind;
    public Action<string>? onYkWalletLoginSuccess;
    public Action<string>? onYkWalletLoginFail;
    public Action<string>? onYkWalletPaySuccess;
    public Action<string>? onYkWalletPayFail;
    public Action<string>? onYkWalletCheckInstallAppResult;

    public void OnGameAwake()
    {
        mYkWalletSDk.OnGameAwake(YkWalletSDKListener.GetInstance().Name);
        YkWalletGetAppUrl();
    }

    public void YkWalletCheckBind() => mYkWalletSDk.YkWalletCheckBind();

    public void YkWalletLogin() => mYkWalletSDk.YkWalletLogin();

    public void YkWalletPay(string? prepayId, string? nonce, string? timestamp, string? sign)
    {
        DebugLog.Info(
            $"prepayId{prepayId}     nonce{Secrets.Hide(nonce)}    timestamp{timestamp}     sign{Secrets.Hide(sign)}"
        );
        mYkWalletSDk.YkWalletPay(prepayId, nonce, timestamp, sign);
    }

    public void YkWalletCheckInstallApp() => mYkWalletSDk.YkWalletCheckInstallApp();

    public void YkWalletGetAppUrl() => mYkWalletSDk.YkWalletGetAppUrl();

    public void OpenUrl() => mYkWalletSDk.OpenUrl();

    public void YkWalletCheckBindSuccess(string json) => onYkWalletCheckBindSuccess?.Invoke(json);

    public void YkWalletCheckBindFail(string json) => onYkWalletCheckBindFail?.Invoke(json);

    public void YkWalletCheckBindNoBind(string json) => onYkWalletCheckBindNoBind?.Invoke(json);

    public void YkWalletLoginSuccessCB(string json) => onYkWalletLoginSuccess?.Invoke(json);

    public void YkWalletLoginFailCB(string json) => onYkWalletLoginFail?.Invoke(json);

    public void YkWalletPaySuccessCB(string json) => onYkWalletPaySuccess?.Invoke(json);

    public void YkWalletPayFailCB(string json) => onYkWalletPayFail?.Invoke(json);

    public void YkWalletCheckInstallAppResultCB(string json) => onYkWalletCheckInstallAppResult?.Invoke(json);
}
