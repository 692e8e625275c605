/*
 * Gives static access to the overseas services. Apart from On_Init, which does nothing, each call
 * is forwarded through mPlatform to a ZRSDKOverSea_Platform, which logs it and sends it to Java
 * under an operation name. The methods return nothing, so a caller cannot tell from the call
 * itself whether an operation succeeded.
 */
namespace VQ.SDK;

/// <summary>The extra services of the overseas editions: store, community, scores and local notifications.</summary>
public static partial class ZRSDKOverSeaManager
{
    /// <summary>
    /// Created at the first read, so no bridge exists until a service is used. Assigning the
    /// property replaces the implementation.
    /// </summary>
    [PerHost]
    private static ZRSDKOverSea_Platform platform
    {
        get => field ??= new ZRSDKOverSea_Android();
        set;
    }
    /// <summary>
    /// Reads the property anew at each call, so an assignment to platform takes effect from the
    /// next call on.
    /// </summary>
    private static ZRSDKOverSea_Platform mPlatform => platform;

    public static void On_Init() { }

    public static void UpdateLocale(string? language) => mPlatform.UpdateLocale(language);

    public static void OpenUserAgreement() => mPlatform.OpenUserAgreement();

    public static void ChannelExtendGetPayCurrency() => mPlatform.ChannelExtendGetPayCurrency();

    public static void ChannelExtendSkuDetails() => mPlatform.ChannelExtendSkuDetails();

    public static void ChannelExtendTransferToGooglePlay() => mPlatform.ChannelExtendTransferToGooglePlay();

    public static void OpenTabJoyAd(string? placementName) => mPlatform.OpenTabJoyAd(placementName);

    public static void OpenNaverCafeHome() => mPlatform.OpenNaverCafeHome();

    public static void ChannelExtendGLoginUnlock() => mPlatform.ChannelExtendGLoginUnlock();

    public static void ChannelExtendShowAchievement() => mPlatform.ChannelExtendShowAchievement();

    public static void ChannelExtendShowLeaderboard(string? id) => mPlatform.ChannelExtendShowLeaderboard(id);

    /// <summary>
    /// The score travels as text and is neither parsed nor checked on the way to Java.
    /// </summary>
    public static void ChannelExtendSubmitScore(string? id, string? score) =>
        mPlatform.ChannelExtendSubmitScore(id, score);

    public static void ChannelExtendWeMixSign() => mPlatform.ChannelExtendWeMixSign();

    public static void GetPushToken() => mPlatform.GetPushToken();

    /// <param name="delayTime">Seconds; below 1 nothing is scheduled.</param>
    public static void AddLocalNotification(
        long notificationId,
        string? title,
        string? content,
        string? subContent,
        long delayTime
    ) => mPlatform.AddLocalNotification(notificationId, title, content, subContent, delayTime);

    /// <summary>
    /// The ID is forwarded as text, without the parsing that VQ_AndroidLocalNotification does
    /// before it adds a notification.
    /// </summary>
    public static void RemoveLocalNotification(string? pushID) => mPlatform.RemoveLocalNotification(pushID);

    public static void ClearAllNotification() => mPlatform.ClearAllNotification();

    /// <summary>
    /// Sent under an operation name of its own, so it is a different request from
    /// RemoveLocalNotification despite the same parameter.
    /// </summary>
    public static void RemoveLocalPush(string? pushID) => mPlatform.RemoveLocalPush(pushID);

    public static void RemoveAllLocaPush() => mPlatform.RemoveAllLocaPush();
}
