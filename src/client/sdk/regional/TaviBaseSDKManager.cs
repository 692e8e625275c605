namespace VQ.SDK;

/// <summary>The regional edition's way to its SDK; without one, calls do nothing.</summary>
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
    public void AboutCharactor(string aboutCharactorState, string areaId, string roleId, string roleName, string roleLevel) =>
        mTaviSDK?.AboutCharactor(aboutCharactorState, areaId, roleId, roleName, roleLevel);
}

/// <summary>The same operations on a scene object, for callers that know it by name.</summary>
public class TaviBaseSDKListener : VQ_SingletonSceneObject<TaviBaseSDKListener>
{
    private static TaviBaseSDKManager Manager => TaviBaseSDKManager.GetInstance();

    public void OnGameAwake() => Manager.OnGameAwake(Name);
    public void Init() => Manager.Init();
    public void Login() => Manager.Login();
    public void LogOut() => Manager.LogOut();
    public void InitLanguage(string languageStr) => Manager.InitLanguage(languageStr);
    public void SetPermission() => Manager.SetPermission();
    public void OnPaymentUseSdk() => Manager.OnPaymentUseSdk();
    public void Pay(string orderInfo) => Manager.Pay(orderInfo);
    public void ShowDashboard() => Manager.ShowDashboard();
    public void DailyPush(string isPush) => Manager.DailyPush(isPush);
    public void CompleteNoviceGuidance() => Manager.CompleteNoviceGuidance();
    public void SetLanguage(string languageStr) => Manager.SetLanguage(languageStr);
    public void ClickScore() => Manager.ClickScore();
    public void CloseScore() => Manager.CloseScore();
    public void DeleteAccount() => Manager.DeleteAccount();
    public void AboutCharactor(string aboutCharactorState, string areaId, string roleId, string roleName, string roleLevel) =>
        Manager.AboutCharactor(aboutCharactorState, areaId, roleId, roleName, roleLevel);
}
