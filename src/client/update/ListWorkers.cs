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

/// <summary>Fetches the update list and, from resource version 2 on, the detailed one.</summary>
public class VQ_UpdateListWorker : VQ_ListWorker
{
    public string text { get; private set; } = "";
    public string detailedText { get; private set; } = "";

    /// <param name="timeOut">Seconds for each try.</param>
    public IEnumerator MainTask(Queue<string> urlQueue, int timeOut, Action? handler)
    {
        OnWorkerBegin();
        (m_timeOut, text, detailedText) = (timeOut, "", "");
        Queue<string> detailedQueue = new(urlQueue);
        Fetch(urlQueue, "", true, list =>
        {
            text = list;
            if (VQ_DownloadManager.GetInstance().serverResVersion <= 1) OnWorkerEnd(true, 0, "");
            else Fetch(detailedQueue, ".bak", true, detailed =>
            {
                detailedText = detailed;
                OnWorkerEnd(true, 0, "");
            });
        });
        return WaitForEnd(handler);
    }
}

/// <summary>Fetches the list of what may arrive while the game is played.</summary>
public class VQ_PlayUpdateListWorker : VQ_ListWorker
{
    public string text { get; private set; } = "";

    public IEnumerator MainTask(Queue<string> urlQueue, int timeOut, Action? handler)
    {
        OnWorkerBegin();
        (m_timeOut, text) = (timeOut, "");
        Fetch(urlQueue, "", true, list =>
        {
            text = list;
            OnWorkerEnd(true, 0, "");
        });
        return WaitForEnd(handler);
    }
}

/// <summary>Fetches, for each archive of the play list, the list of the files in it.</summary>
public class VQ_SubZipUpdateListWorke : VQ_ListWorker
{
    private List<KeyValuePair<string, Queue<string>>> m_urlDic = [];
    private bool m_isReverse;

    /// <summary>Archive name to list.</summary>
    public Dictionary<string, string> textDic { get; } = [];

    public IEnumerator MainTask(Dictionary<string, Queue<string>> urlDic, int timeOut, Action? handler)
    {
        OnWorkerBegin();
        (m_timeOut, m_urlDic, m_isReverse) = (timeOut, [.. urlDic], false);
        textDic.Clear();
        FetchFrom(0);
        return WaitForEnd(handler);
    }

    /// <summary>Once a server has failed, the last one is asked first.</summary>
    private void FetchFrom(int index)
    {
        if (index == m_urlDic.Count)
        {
            OnWorkerEnd(true, 0, "");
            return;
        }
        var (zip, urls) = m_urlDic[index];
        Fetch(m_isReverse ? new(urls.Reverse()) : urls, "", false, list =>
        {
            textDic[zip] = list;
            FetchFrom(index + 1);
        }, () => m_isReverse = true);
    }
}
