namespace VQ.SDK;

/// <summary>The wallet service. All answers come to <see cref="YkWalletSDKListener"/>.</summary>
public interface YkWalletBaseSDK
{
    void OnGameAwake(string name);
    void YkWalletCheckBind();
    void YkWalletLogin();
    void YkWalletPay(string? prepayId, string? nonce, string? timestamp, string? sign);
    void YkWalletCheckInstallApp();
    void YkWalletGetAppUrl();
    void OpenUrl();
}
