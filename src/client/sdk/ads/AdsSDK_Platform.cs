namespace VQ.SDK;

/// <summary>The advertisement operations. This base class logs each and returns default values.</summary>
public class AdsSDK_Platform : ServiceBridge
{
    // Every show call passes both, in this order.
    private const string User = "20220915111111";
    private const string Reward = "QMRT_AdsGift";

    public void InitAdsSDK(string gameName)
    {
        Log("base.InitAdsSDK:" + gameName);
        Send("Init", gameName);
    }

    public void ZRLoadInterstitialAd(string ads_unit_id)
    {
        Log("base.ZRLoadInterstitialAd: " + ads_unit_id);
        Send("ZRLoadInterstitialAd", ads_unit_id);
    }

    public void ZRShowInterstitialAd()
    {
        Log("base.ZRShowInterstitialAd");
        Send("ZRShowInterstitialAd", User, Reward);
    }

    public void ZRLoadAndShowInterstitialAd(string ads_unit_id)
    {
        Log("base.ZRLoadAndShowInterstitialAd: " + ads_unit_id);
        Send("ZRLoadAndShowInterstitialAd", ads_unit_id, User, Reward);
    }
}
