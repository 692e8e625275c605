/*
 * Fetches one or two lists in sequence through the inherited Fetch, the second from the success
 * callback of the first. The worker ends only after the last list needed has arrived, or when no
 * server can supply one.
 */
using System.Collections;

namespace VQ.Manager;

/// <summary>Fetches the update list and, from resource version 2 on, the detailed one.</summary>
public class VQ_UpdateListWorker : VQ_ListWorker
{
    public string text { get; private set; } = "";
    public string detailedText { get; private set; } = "";

    /// <param name="timeOut">Seconds without data that end a try.</param>
    public IEnumerator MainTask(Queue<string> urlQueue, int timeOut, Action? handler)
    {
        OnWorkerBegin();
        m_timeOut = timeOut;
        text = "";
        detailedText = "";
        // Fetch removes URLs from the queue it is given, so the copy lets the detailed list start
        // again from the first server.
        Queue<string> detailedQueue = new(urlQueue);
        Fetch(
            urlQueue,
            "",
            true,
            list =>
            {
                text = list;
                if (VQ_DownloadManager.GetInstance().serverResVersion <= 1)
                    OnWorkerEnd(true, 0, "");
                else
                    Fetch(
                        detailedQueue,
                        ".bak",
                        true,
                        detailed =>
                        {
                            detailedText = detailed;
                            OnWorkerEnd(true, 0, "");
                        }
                    );
            }
        );
        return WaitForEnd(handler);
    }

    /// <summary>
    /// Applies to both lists. A reported flaw counts as that server's failure, so Fetch goes on to
    /// the next URL.
    /// </summary>
    protected override string? FindFlaw(string text) =>
        ListShape.FindFlawInUpdates(text, VQ_DownloadManager.GetInstance().serverResVersion);
}
