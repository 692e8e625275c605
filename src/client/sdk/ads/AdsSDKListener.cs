namespace VQ.SDK;

/// <summary>
/// Receives messages from the ads' Java class. In its first frame it initializes the ads with its own object name.
/// </summary>
public class AdsSDKListener : VQ_SingletonSceneObject<AdsSDKListener>
{
    private static AdsSDKManager Manager => AdsSDKManager.GetInstance();

    protected override void WhenStarted() => Manager.InitAdsSDK(Name);

    public void OnInitializationFinished() => Manager.OnInitializationFinished();

    public void OnAdFailedToShowFullScreenContent(string errorStr) =>
        Manager.OnAdFailedToShowFullScreenContent(errorStr);

    public void OnAdShowedFullScreenContent() => Manager.OnAdShowedFullScreenContent();

    public void OnAdDismissedFullScreenContent() => Manager.OnAdDismissedFullScreenContent();

    public void OnAdNoLoaded() => Manager.OnAdNoLoaded();

    public void OnAdFailedToLoad(string errorStr) => Manager.OnAdFailedToLoad(errorStr);

    public void OnAdLoaded() => Manager.OnAdLoaded();

    public void OnUserEarnedReward(string data) => Manager.OnUserEarnedReward(data);
}
