namespace VQ.SDK;

/// <summary>Forwards the wallet's operations to its Java object.</summary>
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

    public void YkWalletPay(string? prepayId, string? nonce, string? timestamp, string? sign) =>
        Call(YkWalletConstData.YkWalletPay, prepayId, nonce, timestamp, sign);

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
