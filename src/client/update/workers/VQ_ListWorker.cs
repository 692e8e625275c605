using System.Collections;
using VQ.TCP;

namespace VQ.Manager;

/// <summary>Fetches texts, each from the first content server that has it.</summary>
public abstract class VQ_ListWorker : VQ_BaseWorker
{
    protected int m_timeOut;

    /// <summary>Tries the queued URLs until one returns a list. If none does, the worker fails.</summary>
    protected void Fetch(
        Queue<string> urls,
        string suffix,
        bool retry,
        Action<string> succeed,
        Action? failedOnce = null
    ) =>
        Ask(
            urls.Dequeue() + suffix,
            retry,
            succeed,
            error =>
            {
                if (urls.Count == 0)
                {
                    OnWorkerEnd(false, VQ_DownloadError.UpdateListReplyFailure, error);
                    return;
                }
                failedOnce?.Invoke();
                Fetch(urls, suffix, retry, succeed, failedOnce);
            }
        );

    /// <summary>A list that may be truncated is accepted if a second request returns the same text.</summary>
    private void Ask(string url, bool retry, Action<string> succeed, Action<string> fail, string? earlier = null) =>
        GameSocket
            .GetInstance()
            .HttpGet(
                url,
                text =>
                {
                    if (FindFlaw(text) is { } flaw)
                        fail($"{flaw}: {url}");
                    else if (!ListShape.MayBeCut(text) || text == earlier)
                        succeed(text);
                    else if (earlier is null)
                        Ask(url, retry, succeed, fail, text);
                    else
                        fail($"The list ends at another place each time: {url}");
                },
                (error, _) => fail(error),
                m_timeOut,
                retry
            );

    protected virtual string? FindFlaw(string text) => ListShape.FindFlaw(text);

    protected IEnumerator WaitForEnd(Action? handler)
    {
        while (!isDone)
            yield return null;
        handler?.Invoke();
    }
}
