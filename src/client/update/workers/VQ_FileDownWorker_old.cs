using System.Collections;
using AppFrame;

namespace VQ.Manager;

/// <summary>
/// The earlier download worker, which the update no longer uses. It fetches one file at a time through the application
/// frame's <see cref="ThreadManager"/> and checks each file's MD5 as it arrives.
/// </summary>
public class VQ_FileDownWorker_old : VQ_BaseWorker
{
    private CancellationTokenSource cancelled = new();
    private NetworkReach m_lastNetState;
    private long finishedSize;
    private long m_curfileDownSize;

    public long downSize => finishedSize + m_curfileDownSize;
    public long downSizeMax { get; private set; }

    /// <summary>The names of the files that have arrived intact.</summary>
    public Queue<string> downQueue { get; } = new();

    /// <summary>Setting an error code cancels the download, and the worker ends with that code.</summary>
    public int externalCause
    {
        get;
        set
        {
            field = value;
            if (value > 0)
                cancelled.Cancel();
        }
    }

    /// <param name="urlList">
    /// Each URL reaches down to the package version's folder and ends with "/". After a failure the next one is used,
    /// also for the remaining files.
    /// </param>
    public IEnumerator MainTask(
        string dataPath,
        List<string> urlList,
        string packageVersion,
        Dictionary<string, VQ_DownloadFileData> fileMap,
        Action? handler
    )
    {
        OnWorkerBegin();
        DebugLog.Info("当前热更修改卡loading界面修改2021/9/29/02：09");
        cancelled = new();
        externalCause = 0;
        finishedSize = 0;
        downSizeMax = fileMap.Values.Sum(data => data.size);
        downQueue.Clear();
        m_lastNetState = Application.NetworkReach;

        Queue<string> servers = new(urlList);
        foreach (VQ_DownloadFileData data in fileMap.Values)
        {
            yield return Download(data, dataPath, servers);
            if (!isDone)
                yield return Verify(data, FileAddress.Within(dataPath, data.name)!);
            if (isDone)
                break;
        }
        if (!isDone)
        {
            DebugLog.Info("完成遍历所有需要下载的文件");
            OnWorkerEnd(true, 0, "");
        }
        handler?.Invoke();
    }

    /// <summary>Drops each server that fails, and ends the worker when none is left.</summary>
    private IEnumerator Download(VQ_DownloadFileData data, string dataPath, Queue<string> servers)
    {
        ThreadManager? threads = ApplicationFrame.GetManager<ThreadManager>("ThreadManager");
        ThreadNotice? outcome = null;
        for (; threads != null && externalCause <= 0 && servers.TryPeek(out string? server); servers.Dequeue())
        {
            string url = $"{server}{data.version}/{FileServer.EscapePath(data.name)}";
            outcome = null;
            threads.AddEvent(new(ThreadManager.Download, url, data.name, dataPath), Hear, cancelled.Token);
            while (outcome is null)
                yield return null;
            long counted = m_curfileDownSize;
            m_curfileDownSize = 0;
            if (outcome.Value.Name != ThreadManager.Download)
                continue;
            finishedSize += counted;
            yield break;
        }
        OnWorkerEnd(false, FailureCode(), outcome is { Name: ThreadManager.Failed } failure ? failure.Text : "");

        void Hear(ThreadNotice notice)
        {
            if (notice.Name == ThreadManager.Progress)
                m_curfileDownSize = notice.Bytes;
            else
                outcome = notice;
        }
    }

    private int FailureCode()
    {
        if (externalCause > 0)
            return externalCause;
        return m_lastNetState == NetworkReach.LocalNetwork && Application.NetworkReach == NetworkReach.CarrierData
            ? VQ_DownloadError.FileDownStopCarrier
            : VQ_DownloadError.FileDownStopException;
    }

    private IEnumerator Verify(VQ_DownloadFileData data, string path)
    {
        if (!File.Exists(path))
        {
            OnWorkerEnd(false, VQ_DownloadError.FileDownStopNotExists, "");
            yield break;
        }
        string? md5 = null;
        yield return PoolWork.Await(() => md5 = Util.md5file(path));
        if (md5 == data.md5)
        {
            downQueue.Enqueue(data.name);
            yield break;
        }
        DebugLog.Guard(() => File.Delete(path));
        OnWorkerEnd(false, VQ_DownloadError.FileDownStopNotEqualsMD5, "");
    }
}
