namespace VQ.SDK;

/// <summary>The SDK of a regional publisher's edition. Nothing in this edition installs one.</summary>
public interface TaviBaseSDK
{
    void OnGameAwake(string name);
    void Init();
    void Login();
    void LogOut();
    void InitLanguage(string languageStr);
    void SetPermission();
    void OnPaymentUseSdk();
    void Pay(string orderInfo);
    void ShowDashboard();
    void DailyPush(string isPush);
    void CompleteNoviceGuidance();
    void SetLanguage(string languageStr);
    void ClickScore();
    void CloseScore();
    void DeleteAccount();
    void AboutCharactor(string aboutCharactorState, string areaId, string roleId, string roleName, string roleLevel);
}
