namespace VQ.SDK;

/// <summary>Hears the ads' Java class. On its first frame it brings the ads up with its own name.</summary>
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
