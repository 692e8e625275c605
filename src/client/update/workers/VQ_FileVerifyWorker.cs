/*
 * Checks which of a round's files are already on disk by handing them to the shared download
 * engine. MainTask subscribes three handlers, gives the engine its folder, servers and tasks,
 * starts it, and then yields each frame until isDone is set. The engine's events keep the byte
 * count and the progress current. Its finish event unsubscribes the handlers and ends the worker,
 * and only then does MainTask call the caller's handler.
 */
using System.Collections;

namespace VQ.Manager;

/// <summary>Verifies a round's files on disk. The missing ones are left queued in the paused download engine.</summary>
public class VQ_FileVerifyWorker : VQ_BaseWorker
{
    private long m_downSize;
    private long m_downSizeMax;
    private VQ_HttpDownloadManager? engine;

    /// <summary>The progress, from 0 to 1.</summary>
    public float Progress { get; private set; }

    /// <summary>Bytes that need no download.</summary>
    public long downSize => Math.Max(0, m_downSize);

    /// <summary>True if the engine has missing files queued.</summary>
    public bool VerifySuccess { get; private set; }

    public IEnumerator MainTask(
        string dataPath,
        List<string> urlList,
        string packageVersion,
        string platformName,
        Dictionary<string, VQ_DownloadFileData> fileMap,
        Action? handler
    )
    {
        OnWorkerBegin();
        string rootPath = VQ_VersionManager.GetInstance().GetRemoteRootPath(packageVersion);
        Progress = 0f;
        VerifySuccess = false;
        m_downSize = 0;
        m_downSizeMax = fileMap.Values.Sum(data => data.size);
        yield return new WaitForEndOfFrame();

        DebugLog.Info($"fileMap.Count = {fileMap.Count}\n");
        engine = VQ_HttpDownloadManager.GetInstance();
        engine.VerifyFinishEvent += OnVerifyFinishEvent;
        engine.CurrentDownloadSizeEvent += OnDownSizeEvent;
        engine.VerifyDownloadProgressEvent += OnVerifyProgressEvent;
        engine.SetSaveRootPath(dataPath);
        foreach (string url in urlList)
            engine.AddCDN(url);
        DebugLog.Info($"VQ_HttpDownloadManager.GetDownloadStateE => {engine.GetDownloadStateE()}");
        // Paused tasks are started again as they are, and their byte count replaces the 0 set
        // above. Otherwise the engine is reset before the new tasks are added.
        if (engine.HoldsPausedTasks)
            m_downSize = engine.CurrentDownloadSize;
        else
        {
            engine.ResetState();
            try
            {
                engine.AddTasks([
                    .. fileMap.Values.Select(data => new VQ_DonwloadInfo().Describe(data, rootPath, platformName)),
                ]);
            }
            catch (Exception error)
            {
                DebugLog.Error(error.Message);
            }
        }
        try
        {
            engine.StartTasks();
        }
        catch (Exception error)
        {
            DebugLog.Error(error);
            OnWorkerEnd(false, VQ_DownloadError.FileVerifyFailure, error.ToString());
            // The engine is shared and each run subscribes again, so handlers left behind would be
            // called twice for one event.
            RemoveEvent();
            engine.Destory();
        }
        yield return new WaitForEndOfFrame();
        while (!isDone)
            yield return null;
        handler?.Invoke();
    }

    private void RemoveEvent()
    {
        engine!.VerifyFinishEvent -= OnVerifyFinishEvent;
        engine.CurrentDownloadSizeEvent -= OnDownSizeEvent;
        engine.VerifyDownloadProgressEvent -= OnVerifyProgressEvent;
    }

    private void OnDownSizeEvent(long size) => m_downSize = size;

    private void OnVerifyProgressEvent(float progress) => Progress = progress;

    private void OnVerifyFinishEvent()
    {
        RemoveEvent();
        // The worker ends successfully either way, and this flag tells whether a download must
        // follow. With 500 bytes listed, a count of 300 gives true and marks the download as
        // paused, while 500 gives false.
        VerifySuccess = m_downSize != m_downSizeMax;
        if (VerifySuccess)
            VQ_DownloadFile.DownloadState = DownloadStateE.Pause;
        OnWorkerEnd(true, 0, "");
    }
}
