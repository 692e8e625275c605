namespace Phone;

/// <summary>
/// Rewarded advertisements. Each loaded advertisement can be shown once and is always watched to the end.
/// </summary>
internal sealed class AdsSdk : JavaClass
{
    private bool isLoaded;

    public AdsSdk()
        : base("com.zembrano.qmrt.ZRAds")
    {
        SetsListener("Init(S)", call => call.Reply("OnInitializationFinished"));
        Does("ZRLoadInterstitialAd(S)", Load);
        Does("ZRShowInterstitialAd(SS)", call => Show(call, call.Text(1)));
        Does(
            "ZRLoadAndShowInterstitialAd(SSS)",
            call =>
            {
                Load(call);
                Show(call, call.Text(2));
            }
        );
    }

    private void Load(Invocation call)
    {
        isLoaded = true;
        call.Reply("OnAdLoaded");
    }

    private void Show(Invocation call, string? reward)
    {
        if (!isLoaded)
        {
            call.Reply("OnAdNoLoaded");
            return;
        }
        isLoaded = false;
        call.Reply("OnAdShowedFullScreenContent");
        call.Reply("OnUserEarnedReward", reward);
        call.Reply("OnAdDismissedFullScreenContent");
    }
}
