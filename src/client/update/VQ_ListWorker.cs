using System.Collections;
using VQ.TCP;

namespace VQ.Manager;

/// <summary>Fetches texts, each from the first content server that has it.</summary>
public abstract class VQ_ListWorker : VQ_BaseWorker
{
    protected int m_timeOut;

    /// <summary>Empties the queue until an address answers. Without an answer the worker ends.</summary>
    protected void Fetch(Queue<string> urls, string suffix, bool retry, Action<string> succeed, Action? failedOnce = null) =>
        GameSocket.GetInstance().HttpGet(urls.Dequeue() + suffix, succeed, (error, _) =>
        {
            if (urls.Count == 0)
            {
                OnWorkerEnd(false, VQ_DownloadError.UpdateListReplyFailure, error);
                return;
            }
            failedOnce?.Invoke();
            Fetch(urls, suffix, retry, succeed, failedOnce);
        }, m_timeOut, retry);

    protected IEnumerator WaitForEnd(Action? handler)
    {
        while (!isDone) yield return null;
        handler?.Invoke();
    }
}
