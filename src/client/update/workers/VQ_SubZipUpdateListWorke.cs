using System.Collections;

namespace VQ.Manager;

/// <summary>Fetches, for each archive of the play list, the list of the files in it.</summary>
public class VQ_SubZipUpdateListWorke : VQ_ListWorker
{
    private List<KeyValuePair<string, Queue<string>>> m_urlDic = [];
    private bool m_isReverse;

    /// <summary>Maps each zip file's name to the text of its list.</summary>
    public Dictionary<string, string> textDic { get; } = [];

    public IEnumerator MainTask(Dictionary<string, Queue<string>> urlDic, int timeOut, Action? handler)
    {
        OnWorkerBegin();
        m_timeOut = timeOut;
        m_urlDic = [.. urlDic];
        m_isReverse = false;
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
        Fetch(
            m_isReverse ? new(urls.Reverse()) : urls,
            "",
            false,
            list =>
            {
                textDic[zip] = list;
                FetchFrom(index + 1);
            },
            () => m_isReverse = true
        );
    }
}
