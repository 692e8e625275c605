namespace Phone;

/// <summary>The extras of the editions overseas. Reminders are kept, never shown.</summary>
internal sealed class OverseasSdk : JavaClass
{
    public OverseasSdk()
        : base("com.zembrano.qmrt.SDK.QMRTSDKOverSea")
    {
        LearnsListener("QMRTSDKOverSea_OnGame(S)");
        Does(
            "AddLocalNotification(LSSSL)",
            call => Scheduled[call.Long(0)] = new(call.Long(0), call.Text(1), call.Text(2), call.Text(3), call.Long(4))
        );
        Does("RemoveLocalNotification(S)", Remove);
        Does("ClearAllNotification()", _ => Scheduled.Clear());
        Notes(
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
