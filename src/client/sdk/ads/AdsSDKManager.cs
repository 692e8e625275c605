/*
 * Carries rewarded ads in two directions. Requests go out through the platform object to Java, and
 * Java's answers come back by way of AdsSDKListener, whose methods call the ones of the same name
 * here. Each answer is logged and then passed to the matching callback field, if one is set. The
 * listener also starts the exchange, by calling InitAdsSDK with its own object name.
 */
namespace VQ.SDK;

/// <summary>
/// Rewarded advertisements. Scripts set the callbacks, and <see cref="AdsSDKListener"/> forwards Java's messages to
/// them.
/// </summary>
public partial class AdsSDKManager : VQ_Singleton<AdsSDKManager>
{
    private const string TestUnit = "ca-app-pub-3940256099942544/5354046379";

    [PerHost]
    private static AdsSDK_Platform platform
    {
        // Built at the first request, then reused. AdsSDK_Android supplies the Java class that the
        // base class's Send calls need.
        get => field ??= new AdsSDK_Android();
        set;
    }
    private static AdsSDK_Platform mPlatform => platform;

    /// <summary>
    /// These are plain delegate fields, so assigning one replaces the handler set before it. While
    /// a field is null, its message is logged and otherwise dropped.
    /// </summary>
    public Action? _OnAdsSDKInitFinsh;
    public Action<string>? _OnAdsSDKShowFailed;
    public Action? _OnAdsSDKShowed;
    public Action? _OnAdsSDKDismissed;
    public Action? _OnAdsSDKNoLoaded;
    public Action<string>? _OnAdsSDKLoadFailed;
    public Action? _OnAdsSDKLoaded;
    public Action<string>? _OnAdsSDKReward;

    public void InitAdsSDK(string gameName) => mPlatform.InitAdsSDK(gameName);

    /// <param name="ads_unit_id">Null selects the network's test unit.</param>
    public void ZRLoadInterstitialAd(string? ads_unit_id) => mPlatform.ZRLoadInterstitialAd(UnitOrTest(ads_unit_id));

    public void ZRShowInterstitialAd() => mPlatform.ZRShowInterstitialAd();

    public void ZRLoadAndShowInterstitialAd(string? ads_unit_id) =>
        mPlatform.ZRLoadAndShowInterstitialAd(UnitOrTest(ads_unit_id));

    /// <summary>
    /// An empty string selects the test unit just as null does; a string of spaces passes through
    /// unchanged.
    /// </summary>
    private static string UnitOrTest(string? unit) => string.IsNullOrEmpty(unit) ? TestUnit : unit;

    public void OnInitializationFinished() => Tell(nameof(OnInitializationFinished), _OnAdsSDKInitFinsh);

    public void OnAdFailedToShowFullScreenContent(string errorStr)
    {
        // Notes the name without the error text, which reaches the callback alone.
        Note(nameof(OnAdFailedToShowFullScreenContent));
        _OnAdsSDKShowFailed?.Invoke(errorStr);
    }

    public void OnAdShowedFullScreenContent() => Tell(nameof(OnAdShowedFullScreenContent), _OnAdsSDKShowed);

    public void OnAdDismissedFullScreenContent() => Tell(nameof(OnAdDismissedFullScreenContent), _OnAdsSDKDismissed);

    public void OnAdNoLoaded() => Tell(nameof(OnAdNoLoaded), _OnAdsSDKNoLoaded);

    public void OnAdFailedToLoad(string errorStr) => Tell(nameof(OnAdFailedToLoad), _OnAdsSDKLoadFailed, errorStr);

    public void OnAdLoaded() => Tell(nameof(OnAdLoaded), _OnAdsSDKLoaded);

    public void OnUserEarnedReward(string data) => Tell(nameof(OnUserEarnedReward), _OnAdsSDKReward, data);

    private void Tell(string answer, Action? handler)
    {
        // Logging comes first, so the message is on record even if there is no handler or the
        // handler throws.
        Note(answer);
        handler?.Invoke();
    }

    private void Tell(string answer, Action<string>? handler, string text)
    {
        Note(answer, text);
        handler?.Invoke(text);
    }

    private void Note(string answer, string text = "") => SDKLogger.Info(this, $"AdsSDKManager.{answer}:{text}");
}
