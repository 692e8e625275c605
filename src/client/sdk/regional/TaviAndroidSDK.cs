namespace VQ.SDK;

/// <summary>
/// Adapts the regional publisher's Java class to the main SDK's interface, and adds the edition's own operations.
/// </summary>
public sealed class TaviAndroidSDK() : ZRAndroidSDK("com.pvk.pv518.SDKTools")
{
    private IJavaClass javaClass => sdkClass;

    public override void Login() => javaClass.CallStatic("OnLogin");

    public override void LogOut() => javaClass.CallStatic("OnLogout");

    public override void SwitchAccount() => AboutCharactor("", "", "", "", "");

    public override void Recharge(string json) => Pay(json);

    public void Pay(string orderInfo) => javaClass.CallStatic("Pay", orderInfo);

    public void InitLanguage(string languageStr) => javaClass.CallStatic("InitLanguage", languageStr);

    public void SetPermission() => javaClass.CallStatic("SetPermission");

    public void OnPaymentUseSdk() => javaClass.CallStatic("OnPaymentUseSdk");

    public void ShowDashboard() => javaClass.CallStatic("ShowDashboard");

    public void DailyPush(string isPush) => javaClass.CallStatic("DailyPush", isPush);

    public void CompleteNoviceGuidance() => javaClass.CallStatic("CompleteNoviceGuidance");

    public void SetLanguage(string languageStr) => javaClass.CallStatic("SetLanguage", languageStr);

    public void ClickScore() => javaClass.CallStatic("ClickScore");

    public void CloseScore() => javaClass.CallStatic("CloseScore");

    public void DeleteAccount() => javaClass.CallStatic("DeleteAccount");

    /// <summary>The state is not passed to Java.</summary>
    public void AboutCharactor(
        string aboutCharactorState,
        string areaId,
        string roleId,
        string roleName,
        string roleLevel
    ) => javaClass.CallStatic("AboutCharactor", areaId, roleId, roleName, roleLevel);
}
