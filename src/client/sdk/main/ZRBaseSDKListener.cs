/*
 * Passes the answers of the publisher's SDK into the game. A message that belongs to a request
 * goes to ZRBaseSDKManager, which holds the callbacks, while the two answers about content servers
 * are raised as events of this object. Whoever calls GetUpdateCDNPath must therefore subscribe
 * here first, because ZREditorSDK answers before that call returns.
 */
using VQ.Manager;
using VQ.SDK;

/// <summary>
/// Receives messages from the publisher's SDK, which calls these methods by name with one string, and forwards each
/// unparsed. Creating it also creates the other SDKs' listeners.
/// </summary>
public class ZRBaseSDKListener : VQ_SingletonSceneObject<ZRBaseSDKListener>
{
    public delegate void VQ_SdkStringReplyHandler(string text);

    /// <summary>Addresses of content servers, separated by ",".</summary>
    public event VQ_SdkStringReplyHandler? OnGetSdkInfoReplySuccess;
    public event VQ_SdkStringReplyHandler? OnGetSdkInfoReplyFailure;

    private static ZRBaseSDKManager Manager => ZRBaseSDKManager.GetInstance();

    protected override void WhenCreated()
    {
        // The returned objects are not kept: GetInstance is called only so that the other
        // listeners exist as soon as this one does.
        VQ_SDKManager.GetInstance();
        ZRSDKListener.GetInstance();
        AdsSDKListener.GetInstance();
    }

    public void OnSDKInitFinish(string json) => Manager.SDKInitFinish(json);

    public void OnSDKLoginFinish(string json) => Manager.SDKLoginFinish(json);

    public void OnSDKPayFinish(string json) => Manager.SDKPayFinish(json);

    public void OnSDKLogoutFinish(string json) => Manager.SDKLogoutFinish(json);

    public void OnSDKExitgameFinish(string json) => Manager.ExitgameFinish(json);

    public void OnSDKShareFinish(string json) => Manager.SDKShareFinish(json);

    public void GetUpdateCDNPathSuccessCB(string path)
    {
        DebugLog.Info("GetUpdateCDNPathSuccessCB => " + path);
        OnGetSdkInfoReplySuccess?.Invoke(path);
    }

    /// <summary>
    /// The error is not logged here, unlike a successful path, so a subscriber that wants it in the
    /// log must write it.
    /// </summary>
    public void GetUpdateCDNPathFailureCB(string error) => OnGetSdkInfoReplyFailure?.Invoke(error);

    public void CDKeyExchangeFinish(string json)
    {
        // Only the log gets the masked text. The manager receives the answer unchanged.
        DebugLog.Info("CDKeyExchangeFinish => " + Secrets.HideIn(json));
        Manager.CDKeyExchangeFinish(json);
    }

    public void OnIOSPushTaken(string token)
    {
        DebugLog.Info("Device Token : " + Secrets.Hide(token));
        // Kept in a field and not announced by a callback, so a reader that comes before this
        // message finds the field's initial value.
        Manager.AppleToken = token;
    }

    public void OnNoticeJumpFinish(string text)
    {
        DebugLog.Info("OnNoticeJumpFinish => " + text);
        Manager.OnNoticeJumpFinish?.Invoke(text);
    }

    public void OnMultiplePermissionsResultFinish(string json)
    {
        DebugLog.Info("OnMultiplePermissionsResultFinish => " + json);
        Manager.OnMultiplePermissionsResultFinish?.Invoke(json);
    }
}
