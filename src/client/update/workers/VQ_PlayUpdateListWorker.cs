using System.Collections;

namespace VQ.Manager;

/// <summary>Fetches the play list, which names the files that can be downloaded during the game.</summary>
public class VQ_PlayUpdateListWorker : VQ_ListWorker
{
    public string text { get; private set; } = "";

    public IEnumerator MainTask(Queue<string> urlQueue, int timeOut, Action? handler)
    {
        OnWorkerBegin();
        (m_timeOut, text) = (timeOut, "");
        Fetch(
            urlQueue,
            "",
            true,
            list =>
            {
                text = list;
                OnWorkerEnd(true, 0, "");
            }
        );
        return WaitForEnd(handler);
    }
}
