namespace Phone;

/// <summary>The extra services of the overseas editions. Notifications are stored but never shown.</summary>
internal sealed class OverseasSdk : JavaClass
{
    public OverseasSdk()
        : base("com.zembrano.qmrt.SDK.QMRTSDKOverSea")
    {
        SetsListener("QMRTSDKOverSea_OnGame(S)");
        Does(
            "AddLocalNotification(LSSSL)",
            call => Scheduled[call.Long(0)] = new(call.Long(0), call.Text(1), call.Text(2), call.Text(3), call.Long(4))
        );
        Does("RemoveLocalNotification(S)", Remove);
        Does("ClearAllNotification()", _ => Scheduled.Clear());
        RecordsOnly(
            "QMRTSDKOverSea_OnInit()",
            "UpdateLocale(S)",
            "OpenUserAgreement()",
            "ChannelExtendGetPayCurrency()",
            "ChannelExtendSkuDetails()",
            "ChannelExtendTransferToGooglePlay()",
            "OpenTabJoyAd(S)",
            "OpenNaverCafeHome()",
            "ChannelExtendGLoginUnlock()",
            "ChannelExtendShowAchievement()",
            "ChannelExtendShowLeaderboard(S)",
            "ChannelExtendSubmitScore(SS)",
            "ChannelExtendWeMixSign()",
            "GetPushToken()",
            "RemoveLocalPush(S)",
            "RemoveAllLocaPush()"
        );
    }

    public SortedDictionary<long, Notification> Scheduled { get; } = [];

    private void Remove(Invocation call)
    {
        if (long.TryParse(call.Text(0), out long id))
            Scheduled.Remove(id);
    }
}
