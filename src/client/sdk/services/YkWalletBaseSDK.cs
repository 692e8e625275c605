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

/// <summary>The wallet through its one Java object.</summary>
public sealed class YkWallet_Android : YkWalletBaseSDK
{
    private readonly IJavaClass javaClass;
    private readonly IJavaObject javaObject;

    public YkWallet_Android()
    {
        DebugLog.Info("执行YkWalletAndroidSDK");
        javaClass = JavaBridge.FindClass(YkWalletConstData.YkWalletScriptPath);
        javaObject = javaClass.CallStatic<IJavaObject>(YkWalletConstData.YkWalletInstance);
    }

    public void OnGameAwake(string name) => Call(YkWalletConstData.OnGameAwake, name);
    public void YkWalletCheckBind() => Call(YkWalletConstData.YkWalletCheckBind);
    public void YkWalletLogin() => Call(YkWalletConstData.YkWalletLogin);
    public void YkWalletPay(string? prepayId, string? nonce, string? timestamp, string? sign) => Call(YkWalletConstData.YkWalletPay, prepayId, nonce, timestamp, sign);

    public void YkWalletCheckInstallApp()
    {
        DebugLog.Info($"{this}  YkWalletCheckInstallApp");
        javaObject.Call(YkWalletConstData.YkWalletCheckInstallApp);
    }

    public void YkWalletGetAppUrl() => Call(YkWalletConstData.YkWalletGetAppUrl);
    public void OpenUrl() => Call(YkWalletConstData.OpenUrl);

    private void Call(string method, params object?[] arguments)
    {
        DebugLog.Info($"{this} {method}");
        javaObject.Call(method, arguments);
    }
}

/// <summary>A wallet that always answers the same, inside the call. For builds without the service.</summary>
public sealed class YkWallet_Platform : YkWalletBaseSDK
{
    private readonly string testCode = "604281537";

    private static YkWalletSDKListener Listener => YkWalletSDKListener.GetInstance();

    public void OnGameAwake(string name) => DebugLog.Info("初始化" + name);

    public void YkWalletCheckBind()
    {
        DebugLog.Info("查看是否绑定了");
        Listener.YkWalletCheckBindSuccess(Answer(("zandrovellBind", true), ("accessToken", testCode), ("openId", testCode), ("tokenType", testCode), ("walletAddress", testCode), ("expire", "false")));
    }

    public void YkWalletLogin()
    {
        DebugLog.Info("登陆了");
        Listener.YkWalletLoginSuccess(Answer(("zandrovellBind", true), ("accessToken", testCode), ("openId", testCode), ("tokenType", testCode), ("walletAddress", "ykwalletadress")));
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

    private static string Answer(params (string Key, object? Value)[] members) => JsonText.Write(members.Select(member => KeyValuePair.Create(member.Key, member.Value)));
}
