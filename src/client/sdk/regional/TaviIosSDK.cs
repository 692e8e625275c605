namespace VQ.SDK;

/// <summary>The regional edition on a system that has no SDK for it yet.</summary>
public sealed class TaviIosSDK : TaviBaseSDK
{
    public void OnGameAwake(string name) => throw new NotImplementedException();

    public void Init() => throw new NotImplementedException();

    public void Login() => throw new NotImplementedException();

    public void LogOut() => throw new NotImplementedException();

    public void InitLanguage(string languageStr) => throw new NotImplementedException();

    public void SetPermission() => throw new NotImplementedException();

    public void OnPaymentUseSdk() => throw new NotImplementedException();

    public void Pay(string orderInfo) => throw new NotImplementedException();

    public void ShowDashboard() => throw new NotImplementedException();

    public void DailyPush(string isPush) => throw new NotImplementedException();

    public void CompleteNoviceGuidance() => throw new NotImplementedException();

    public void SetLanguage(string languageStr) => throw new NotImplementedException();

    public void ClickScore() => throw new NotImplementedException();

    public void CloseScore() => throw new NotImplementedException();

    public void DeleteAccount() => throw new NotImplementedException();

    public void AboutCharactor(
        string aboutCharactorState,
        string areaId,
        string roleId,
        string roleName,
        string roleLevel
    ) => throw new NotImplementedException();
}
