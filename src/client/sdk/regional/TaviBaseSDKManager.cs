namespace VQ.SDK;

/// <summary>The regional edition's entry point to its SDK. Calls do nothing until an SDK is installed.</summary>
public class TaviBaseSDKManager : VQ_Singleton<TaviBaseSDKManager>
{
    public TaviBaseSDK? mTaviSDK;

    public void OnGameAwake(string name) => mTaviSDK?.OnGameAwake(name);

    public void Init() => mTaviSDK?.Init();

    public void Login() => mTaviSDK?.Login();

    public void LogOut() => mTaviSDK?.LogOut();

    public void InitLanguage(string languageStr) => mTaviSDK?.InitLanguage(languageStr);

    public void SetPermission() => mTaviSDK?.SetPermission();

    public void OnPaymentUseSdk() => mTaviSDK?.OnPaymentUseSdk();

    public void Pay(string orderInfo) => mTaviSDK?.Pay(orderInfo);

    public void ShowDashboard() => mTaviSDK?.ShowDashboard();

    public void DailyPush(string isPush) => mTaviSDK?.DailyPush(isPush);

    public void CompleteNoviceGuidance() => mTaviSDK?.CompleteNoviceGuidance();

    public void SetLanguage(string languageStr) => mTaviSDK?.SetLanguage(languageStr);

    public void ClickScore() => mTaviSDK?.ClickScore();

    public void CloseScore() => mTaviSDK?.CloseScore();

    public void DeleteAccount() => mTaviSDK?.DeleteAccount();

    public void AboutCharactor(
        string aboutCharactorState,
        string areaId,
        string roleId,
        string roleName,
        string roleLevel
    ) => mTaviSDK?.AboutCharactor(aboutCharactorState, areaId, roleId, roleName, roleLevel);
}
