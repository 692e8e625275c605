/*
 * Takes in SDK results and passes them on by one of two routes. The JSON results from
 * SDKInitSuccessCB to SDKNoticeResultCB go through Deliver to a callback field, while text checks
 * and messages for the player go to the script table GameSDK through Util.CallMethod. CDKeySDKImpl
 * uses the second route to show refused or failed gift codes. A missing callback or missing
 * argument object is logged as an error and the result goes no further.
 */
using VQ.Manager;

namespace VQ.SDK;

/// <summary>
/// Forwards the results of gift codes and text checks to the scripts' table GameSDK. The callback fields are left over
/// from older SDKs.
/// </summary>
public class SDKManagerCB : VQ_SingletonSceneObject<SDKManagerCB>
{
    /// <summary>
    /// The callback fields start as null and are read only when their result arrives, so a handler
    /// has to be assigned before then; results are not kept for later.
    /// </summary>
    [NotAuthored]
    public Action<string>? OnSDKInitSuccessCB;

    [NotAuthored]
    public Action<string>? OnSDKInitFailureCB;

    [NotAuthored]
    public Action<string>? OnSDKLoginSuccessCB;

    [NotAuthored]
    public Action<string>? OnSDKLoginFailureCB;

    [NotAuthored]
    public Action<string>? OnSDKPaySuccessCB;

    [NotAuthored]
    public Action<string>? OnSDKPayFailureCB;

    [NotAuthored]
    public Action<string>? OnSDKLogoutSuccessCB;

    [NotAuthored]
    public Action<string>? OnSDKLogoutFailureCB;

    [NotAuthored]
    public Action<string>? OnSDKExitgameSuccessCB;

    [NotAuthored]
    public Action<string>? OnSDKExitgameFailureCB;

    [NotAuthored]
    public Action<string>? OnSDKSurveyResultCB;

    [NotAuthored]
    public Action<string>? OnSDKNoticeResultCB;

    public void SDKChangeOrientationCB(bool isRight)
    {
        // Unlike the results below, this one needs no callback: the new orientation goes straight
        // to VQ_NativeManager.
        SDKLogger.Info(this, "SDKChangeOrientationCB => isRight = {0}", isRight);
        VQ_NativeManager.GetInstance().SetIsLandscapeRight(isRight);
    }

    public void SDKInitSuccessCB(string json)
    {
        // Checked here and not left to Deliver, because Deliver's error line names only the
        // callback, while this one also records the JSON that could not be delivered.
        if (OnSDKInitSuccessCB is null)
            SDKLogger.Err(this, "OnSDKInitSuccessCB is null => json = {0}", json);
        else
            Deliver(OnSDKInitSuccessCB, nameof(OnSDKInitSuccessCB), json);
    }

    public void SDKInitFailureCB(string json) => Deliver(OnSDKInitFailureCB, nameof(OnSDKInitFailureCB), json);

    public void SDKLoginSuccessCB(string json) => Deliver(OnSDKLoginSuccessCB, nameof(OnSDKLoginSuccessCB), json);

    public void SDKLoginFailureCB(string json) => Deliver(OnSDKLoginFailureCB, nameof(OnSDKLoginFailureCB), json);

    public void SDKPaySuccessCB(string json) => Deliver(OnSDKPaySuccessCB, nameof(OnSDKPaySuccessCB), json);

    public void SDKPayFailureCB(string json) => Deliver(OnSDKPayFailureCB, nameof(OnSDKPayFailureCB), json);

    public void SDKLogoutSuccessCB(string json) => Deliver(OnSDKLogoutSuccessCB, nameof(OnSDKLogoutSuccessCB), json);

    public void SDKLogoutFailureCB(string json) => Deliver(OnSDKLogoutFailureCB, nameof(OnSDKLogoutFailureCB), json);

    public void SDKExitgameSuccessCB(string json) =>
        Deliver(OnSDKExitgameSuccessCB, nameof(OnSDKExitgameSuccessCB), json);

    public void SDKExitgameFailureCB(string json) =>
        Deliver(OnSDKExitgameFailureCB, nameof(OnSDKExitgameFailureCB), json);

    public void SDKSurveyResultCB(string json) => Deliver(OnSDKSurveyResultCB, nameof(OnSDKSurveyResultCB), json);

    public void SDKNoticeResultCB(string json) => Deliver(OnSDKNoticeResultCB, nameof(OnSDKNoticeResultCB), json);

    /// <summary>
    /// The name serves only the log: with no handler for a failed payment, the line reads
    /// "OnSDKPayFailureCB is null".
    /// </summary>
    private void Deliver(Action<string>? callback, string name, string json)
    {
        if (callback is null)
        {
            SDKLogger.Err(this, name + " is null");
            return;
        }
        // Written before the call, so the JSON is on record even if the handler throws.
        SDKLogger.Info(this, name + " => json = " + json);
        callback(json);
    }

    public void SDKInputResultCB(JD<InputReplyArgs>? jd)
    {
        // The script receives the JSON text held by the wrapper, not the parsed object, so it has
        // to decode the text itself.
        if (jd is null)
            SDKLogger.Err(this, "SDKInputResultCB => args is null");
        else
            Util.CallMethod("GameSDK", "InputResult", jd.Json);
    }

    /// <summary>
    /// The two overloads below end here once they have built their text. Null content is handed to
    /// the script as it is. A bare null argument would not compile, since it fits all three
    /// overloads; the caller needs a typed value.
    /// </summary>
    public void SDKShowMsgCB(string? content) => Util.CallMethod("GameSDK", "ShowMsg", content);

    public void SDKShowMsgCB(SDKCodeArgs? args)
    {
        // Code and message are joined into one text: code 7 with message "busy" becomes
        // "[Error=7]busy".
        if (args is null)
            SDKLogger.Err(this, "SDKShowMsgCB => args is null");
        else
            SDKShowMsgCB($"[Error={args.code}]{args.message}");
    }

    public void SDKShowMsgCB(CDKeyResultArgs? args)
    {
        // Shows the service's own explanation without a code. If the service gave none, the script
        // gets an empty text and not null.
        if (args is null)
            SDKLogger.Err(this, "SDKShowMsgCB => args is null");
        else
            SDKShowMsgCB(args.info ?? "");
    }
}
