namespace VQ.SDK;

/// <summary>A wallet that returns fixed answers synchronously, for builds without the service.</summary>
public sealed class YkWallet_Platform : YkWalletBaseSDK
{
    private readonly string testCode = "604281537";

    private static YkWalletSDKListener Listener => YkWalletSDKListener.GetInstance();

    private (string, object?)[] Account =>
        [("zandrovellBind", true), ("accessToken", testCode), ("openId", testCode), ("tokenType", testCode)];

    public void OnGameAwake(string name) => DebugLog.Info("初始化" + name);

    public void YkWalletCheckBind()
    {
        DebugLog.Info("查看是否绑定了");
        Listener.YkWalletCheckBindSuccess(Answer([.. Account, ("walletAddress", testCode), ("expire", "false")]));
    }

    public void YkWalletLogin()
    {
        DebugLog.Info("登陆了");
        Listener.YkWalletLoginSuccess(Answer([.. Account, ("walletAddress", "ykwalletadress")]));
    }

    public void YkWalletPay(string? prepayId, string? nonce, string? timestamp, string? sign)
    {
        DebugLog.Info($"购买了{prepayId}   {Secrets.Hide(nonce)}     {timestamp}     {Secrets.Hide(sign)}");
        Listener.YkWalletPaySuccess(Answer(("transactionId", testCode), ("customId", testCode)));
    }

    public void YkWalletCheckInstallApp()
    {
        DebugLog.Info("查看是否安装钱包app");
        Listener.YkWalletCheckInstallAppResult(Answer(("code", "1")));
    }

    public void YkWalletGetAppUrl() => DebugLog.Info("获取钱包安装地址");

    public void OpenUrl() => DebugLog.Info("调用原生打开网址方法");

    private static string Answer(params (string Key, object? Value)[] members) =>
        JsonText.Write(members.Select(member => KeyValuePair.Create(member.Key, member.Value)));
}
