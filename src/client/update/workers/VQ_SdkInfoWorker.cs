/*
 * Turns the SDK's callback into a coroutine that ends with a list of server URLs. MainTask
 * subscribes to both replies before asking, waits until one of them ends the worker, and then
 * unsubscribes.
 */
using System.Collections;

namespace VQ.Manager;

/// <summary>Asks the publisher's SDK for the content servers. Waits as long as the SDK takes.</summary>
public class VQ_SdkInfoWorker : VQ_BaseWorker
{
    /// <summary>The SDK's answer split into URLs, including empty ones.</summary>
    public List<string> cdnUrlList { get; private set; } = [];

    public IEnumerator MainTask(Action? handler)
    {
        OnWorkerBegin();
        cdnUrlList = [];
        ZRBaseSDKListener listener = ZRBaseSDKListener.GetInstance();
        listener.OnGetSdkInfoReplySuccess += GetSdkInfoReplySuccess;
        listener.OnGetSdkInfoReplyFailure += GetSdkInfoReplyFailure;
        try
        {
            ZRBaseSDKManager.GetInstance().GetUpdateCDNPath();
        }
        catch (Exception error)
        {
            // An exception takes the same path as a failure reply, so isDone is set and the loop
            // below ends.
            GetSdkInfoReplyFailure(error.Message);
        }
        while (!isDone)
            yield return null;
        listener.OnGetSdkInfoReplySuccess -= GetSdkInfoReplySuccess;
        listener.OnGetSdkInfoReplyFailure -= GetSdkInfoReplyFailure;
        handler?.Invoke();
    }

    private void GetSdkInfoReplySuccess(string text)
    {
        DebugLog.Info($"SdkInfoWorker.GetSdkInfoReplySuccess = {text}\n");
        // Splitting an empty text would still add one empty item, so it is skipped. "a,,b" adds
        // three items.
        if (text.Length > 0)
            cdnUrlList.AddRange(text.Split(','));
        OnWorkerEnd(true, 0, "");
    }

    private void GetSdkInfoReplyFailure(string text) => OnWorkerEnd(false, VQ_DownloadError.SdkInfoReplyFailure, text);
}
