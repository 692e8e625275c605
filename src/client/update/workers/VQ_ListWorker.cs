using System.Collections;
using VQ.TCP;

namespace VQ.Manager;

/// <summary>Fetches texts, each from the first content server that has it.</summary>
public abstract class VQ_ListWorker : VQ_BaseWorker
{
    /// <summary>
    /// The seconds that a request may take for a list that the start can do without. The game must not wait for ever for
    /// a server that sends a few bytes at a time.
    /// </summary>
    private const int LongestCheck = 60;

    protected int m_timeOut;

    /// <summary>The list to use if no server returns one, or null if the worker fails then.</summary>
    internal string? Saved { get; init; }

    /// <summary>True if no server returned a list.</summary>
    internal bool UsedSaved { get; private set; }

    /// <summary>
    /// Tries the queued URLs until one returns a list. An empty one may be a server's fault, so it counts only if no other
    /// server has more.
    /// </summary>
    protected void Fetch(
        Queue<string> urls,
        string suffix,
        bool retry,
        Action<string> succeed,
        Action? failedOnce = null,
        string lastError = "",
        bool isEmpty = false
    )
    {
        if (!UsedSaved && urls.TryDequeue(out string? url))
            Ask(
                url + suffix,
                retry && Saved is null,
                text =>
                {
                    if (string.IsNullOrWhiteSpace(text) && urls.Count > 0)
                        Fetch(urls, suffix, retry, succeed, failedOnce, lastError, true);
                    else
                        succeed(text);
                },
                error =>
                {
                    if (urls.Count > 0)
                        failedOnce?.Invoke();
                    Fetch(urls, suffix, retry, succeed, failedOnce, error, isEmpty);
                }
            );
        else if (Saved is not null)
        {
            UsedSaved = true;
            succeed(Saved);
        }
        else if (isEmpty)
            succeed("");
        else
            OnWorkerEnd(false, VQ_DownloadError.UpdateListReplyFailure, lastError);
    }

    /// <summary>A list that may be truncated is accepted if a second request returns the same text.</summary>
    private void Ask(string url, bool retry, Action<string> succeed, Action<string> fail, string? earlier = null) =>
        GameSocket
            .GetInstance()
            .HttpGetDocument(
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
                retry,
                Saved is null ? 0 : LongestCheck
            );

    protected virtual string? FindFlaw(string text) => ListShape.FindFlaw(text);

    protected IEnumerator WaitForEnd(Action? handler)
    {
        while (!isDone)
            yield return null;
        handler?.Invoke();
    }
}
