namespace VQ.SDK;

/// <summary>Offers the SDK's operations on a scene object, for callers that send messages by name.</summary>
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

    public void AboutCharactor(
        string aboutCharactorState,
        string areaId,
        string roleId,
        string roleName,
        string roleLevel
    ) => Manager.AboutCharactor(aboutCharactorState, areaId, roleId, roleName, roleLevel);
}
