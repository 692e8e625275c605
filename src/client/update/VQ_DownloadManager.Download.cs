/*
 * Carries an update round from its file list to the start of extraction. Verification runs first
 * and ends by raising the size event; the download is then left to a call of
 * OnUpdateFileDownBegin. Each phase is a coroutine around a worker, whose closing callback clears
 * the routine field and chooses between the next phase, another attempt and a failure event. The
 * fields verifying, downloading and waitingToRetry show what is under way. Files are kept by round
 * in m_downFileMap and pass to m_localFileMap once nothing is left to download.
 */
using System.Collections;
using System.Globalization;
using VQEngine.Logger;

namespace VQ.Manager;

using FileMap = Dictionary<string, VQ_DownloadFileData>;

// Verifies the round's files on disk, and downloads those that are missing.
public partial class VQ_DownloadManager
{
    private const int VerifyTick = 500;
    private const int Tick = 1000;

    /// <summary>A download is aborted after this many ticks without a new byte.</summary>
    private const int MostIdleTicks = 60;
    private const float PauseBeforeRetry = 5f;

    private readonly ProgressTimer verifyTimer = new();
    private readonly ProgressTimer downloadTimer = new();
    private readonly ProgressTimer extractTimer = new();
    private VQ_FileVerifyWorker? m_fileVerifyWorker;
    private VQ_FileDownWorker? m_fileDownWorker;
    private Routine? verifying;
    private Routine? downloading;
    /// <summary>
    /// Also holds a restart that waits for a pause to take effect, and the announcement before a
    /// download, so cancelling it covers those as well.
    /// </summary>
    private Routine? waitingToRetry;
    private bool m_VerifySuccess;
    private long m_TimeCountdownLastSize;
    private int m_TimeCountdownTryAgain;
    private int m_TimeCountdownTryAgainMax = 3;
    private int m_FileDownStopNotEqualsSizeCount;
    private int m_limitDownloadSpeed;

    public int TimeCountdownLastCount { get; private set; }

    /// <summary>How many bytes the current download still lacks.</summary>
    internal long SizeToDownload => m_fileDownWorker is { } worker ? worker.downSizeMax - worker.downSize : 0;

    /// <summary>
    /// Null when the round has no map, which is a different case from an empty map: nothing left to
    /// download.
    /// </summary>
    private FileMap? FilesOfRound => m_downFileMap.GetValueOrDefault(m_UpdateTimes);
    private string RoundText => m_UpdateTimes.ToString(CultureInfo.InvariantCulture);

    private void OnFileVerifyWorkerBegin()
    {
        if (verifying is not null)
            return;
        // Made before the exits below, since OnFileVerifyWorkerEnd reads it even when the map is
        // empty and no verification ran.
        VQ_FileVerifyWorker worker = m_fileVerifyWorker ??= new();
        if (HasSucceeded(worker))
        {
            OnFileVerifyWorkerEnd();
            return;
        }
        if (FilesOfRound is not { } files)
            return;
        if (files.Count == 0)
        {
            OnFileVerifyWorkerEnd();
            return;
        }
        Raise(OnFileVerifyStart, handler => handler());
        verifyTimer.Start(CheckOnTimeFileVerifyProgress, VerifyTick);
        verifying = StartRoutine(
            worker.MainTask(
                dataPath,
                CDNUrlList,
                packageVersion,
                m_platformName,
                files,
                () => OnFileVerifyWorkerWait(worker)
            )
        );
    }

    private void CheckOnTimeFileVerifyProgress() =>
        Raise(OnFileVerifyProcess, handler => handler(m_fileVerifyWorker?.Progress ?? 0f));

    private void OnFileVerifyWorkerWait(VQ_FileVerifyWorker worker)
    {
        verifying = null;
        verifyTimer.Stop();
        if (!worker.isSuccess)
        {
            RaiseFailure(OnFileVerifyFailure, worker);
            return;
        }
        Raise(OnFileVerifySuccess, handler => handler());
        if (m_fileVerifyWorker == worker)
            OnFileVerifyWorkerEnd(); // a listener may have stopped the round
    }

    /// <summary>Reports how many bytes are left to download.</summary>
    private void OnFileVerifyWorkerEnd()
    {
        long size = GetTotalSize(m_UpdateTimes);
        DebugLog.Info($"{m_UpdateTimes}  updateSize_Max = {size}\n");
        // For example, a total of 100 with a downSize of 30 leaves 70; a downSize above the total
        // gives 0, not a negative size.
        size = Math.Max(0, size - m_fileVerifyWorker!.downSize); // after a retry, the round counts only what is left
        // With nothing left, the files count as local at once. That empties the round's map, so
        // OnDownWorkerBegin later goes straight to extraction.
        if (size == 0)
            CheckDownWorkerFileMap();
        DebugLog.Info($"{m_UpdateTimes}  updateSize_Curr = {size}\n");
        // Size 0 is a failure only when m_zipFileMap has nothing for the round either; otherwise 0
        // is reported as a success, so that extraction can follow.
        if (size == 0 && !(m_zipFileMap.GetValueOrDefault(m_UpdateTimes)?.Count > 0))
        {
            Raise(OnDownloadSizeFailure, handler => handler(VQ_DownloadError.DownloadSizeFailure, ""));
            return;
        }
        DebugLog.Info($"{m_UpdateTimes}  updateSize = {size}\n");
        m_VerifySuccess = m_fileVerifyWorker.VerifySuccess;
        DebugLog.Error($"{RoutineErrors.VerifyResult} = > {m_VerifySuccess}");
        Raise(OnDownloadSizeSuccess, handler => handler(size));
    }

    public void OnUpdateFileDownBegin()
    {
        m_TimeCountdownTryAgain = 0;
        OnDownWorkerBegin();
    }

    /// <summary>
    /// Downloads again. If the servers' files do not fit the list, it first asks for the configuration and the lists
    /// again, because the publisher may have corrected the update.
    /// </summary>
    public void OnUpdateFileDownTryAgain()
    {
        bool isListWrong =
            m_fileDownWorker is
            {
                isDone: true,
                error: VQ_DownloadError.FileDownStopNotExists
                    or VQ_DownloadError.FileDownStopNotEqualsMD5
                    or VQ_DownloadError.FileDownStopNotEqualsSize
            };
        // Other rounds keep their lists and only download again after the pause, even with one of
        // these errors.
        if (isListWrong && m_UpdateTimes == 1)
            StartRoutine(BeginFirstRoundAgain());
        else
            RetryDownload();
    }

    private void RetryDownload() => BeginDownloadAfter(new WaitForRealSeconds(PauseBeforeRetry));

    /// <summary>
    /// Schedules the download, replacing any earlier schedule. Starting the download directly cancels it.
    /// </summary>
    private void BeginDownloadAfter(object wait)
    {
        Cancel(ref waitingToRetry);
        waitingToRetry = StartRoutine(Wait());

        IEnumerator Wait()
        {
            yield return wait;
            // OnDownWorkerBegin cancels whatever this field holds, so it must be empty by then, or
            // the routine would stop itself.
            waitingToRetry = null;
            OnDownWorkerBegin();
        }
    }

    private void Cancel(ref Routine? routine)
    {
        if (routine is not null)
            StopRoutine(routine);
        routine = null;
    }

    /// <summary>
    /// Every attempt comes through here, first or repeated, and may end without starting the
    /// worker: when it is running or has succeeded, when the round has no files, or when the update
    /// must be announced first.
    /// </summary>
    private void OnDownWorkerBegin()
    {
        Cancel(ref waitingToRetry);
        VQ_FileDownWorker worker = m_fileDownWorker ??= new();
        if (downloading is not null)
        {
            // The download is still running. If a pause or stop is pending, restart once that has taken effect.
            if (worker.externalCause > 0)
                BeginDownloadAfter(new WaitWhile(() => downloading is not null));
            return;
        }
        if (HasSucceeded(worker))
        {
            OnDownWorkerEnd();
            return;
        }
        if (FilesOfRound is not { } files)
        {
            Raise(OnFileDownloadFailure, handler => handler(VQ_DownloadError.DownWorkerFailure, ""));
            return;
        }
        if (files.Count == 0)
        {
            OnDownWorkerEnd();
            return;
        }
        if (MustAnnounceUpdate)
        {
            // The announcement calls this method again once it is done. Kept in waitingToRetry, it
            // is also ended by a pause, a stop or a further start.
            waitingToRetry = StartRoutine(AnnounceAndDownload());
            return;
        }
        SetDownloadStep(m_UpdateTimes, VQ_DownloadStep.Down);
        Raise(OnFileDownloadStart, handler => handler());
        (m_TimeCountdownLastSize, TimeCountdownLastCount) = (0, 0);
        downloadTimer.Start(CheckOnTimeCountdown, Tick);
        // Read before the reset, so only the first start after a verification passes it on; a
        // retry passes false.
        bool isAddTaskEnd = m_VerifySuccess;
        m_VerifySuccess = false;
        worker.LimitDownloadSpeed = m_limitDownloadSpeed;
        downloading = StartRoutine(
            worker.MainTask(
                dataPath,
                CDNUrlList,
                packageVersion,
                m_platformName,
                isAddTaskEnd,
                files,
                RoundText,
                () => OnDownWorkerWait(worker)
            )
        );
    }

    private IEnumerator AnnounceAndDownload()
    {
        // Await also ends when AnnounceUpdate throws, so isAnnounced, not the end of the wait,
        // decides whether the download may begin.
        yield return PoolWork.Await(AnnounceUpdate);
        waitingToRetry = null;
        if (isAnnounced)
            OnDownWorkerBegin();
        else
            Raise(OnFileDownloadFailure, handler => handler(VQ_DownloadError.FileDownStopException, ""));
    }

    /// <summary>Reports progress, and aborts a stalled download.</summary>
    public void CheckOnTimeCountdown()
    {
        if (m_fileDownWorker is not { downloading: true } worker)
            return;
        long size = worker.downSize;
        // The byte count does not change during the final verification, which is no stall.
        TimeCountdownLastCount =
            size == m_TimeCountdownLastSize && size < worker.downSizeMax ? TimeCountdownLastCount + 1 : 1;
        m_TimeCountdownLastSize = size;
        Raise(OnFileDownloadProcess, handler => handler(size, worker.downSizeMax));
        // A tick with new bytes sets the count to 1, so 60 further ticks without any bring it to
        // 61 and abort. If downSize is 0 from the start, the count begins at 0 and the abort comes
        // at tick 61.
        if (TimeCountdownLastCount <= MostIdleTicks)
            return;
        DebugLog.Error("m_TimeCountdownLastCount > 60");
        (m_TimeCountdownLastSize, TimeCountdownLastCount) = (0, 0);
        // This only asks the worker to end. In OnDownWorkerWait the code falls under the default
        // case, so a stall is retried like other failures.
        worker.externalCause = VQ_DownloadError.FileDownStopNotChangeSize;
    }

    private void OnDownWorkerWait(VQ_FileDownWorker worker)
    {
        // Must come first: OnDownWorkerBegin starts nothing while this is set, and a restart
        // scheduled behind a pause waits for it to be null.
        downloading = null;
        downloadTimer.Stop();
        if (worker.isSuccess)
        {
            Cancel(ref waitingToRetry);
            CheckDownWorkerFileMap();
            Raise(OnFileDownloadSuccess, handler => handler());
            OnDownWorkerEnd();
            return;
        }
        switch (worker.error)
        {
            case VQ_DownloadError.FileDownStopCarrier:
                Raise(OnWifiToCarrier, handler => handler());
                break;
            // Every attempt may fetch the whole file again, so there is only one more without the player.
            case VQ_DownloadError.FileDownStopNotEqualsSize or VQ_DownloadError.FileDownStopNotEqualsMD5:
                // The first mismatch starts again without a pause. The second raises the failure
                // event and resets the count, so an attempt by hand gets one automatic repeat
                // again.
                if (++m_FileDownStopNotEqualsSizeCount == 1)
                    OnDownWorkerBegin();
                else
                {
                    m_FileDownStopNotEqualsSizeCount = 0;
                    DebugLog.Error("热更下载失败,总下载大小不一致,手动重试");
                    RaiseFailure(OnFileDownloadFailure, worker);
                }
                break;
            case VQ_DownloadError.FileDownPause or VQ_DownloadError.FileDownStop:
                // A stop also drops the verification result, so the next verification starts with
                // a new worker; a pause keeps it.
                if (worker.error == VQ_DownloadError.FileDownStop)
                    m_fileVerifyWorker = null;
                RaiseFailure(OnFileDownloadFailure, worker);
                break;
            default:
                // With a maximum of 3, failures one to three each retry after the pause; the
                // fourth sets the count back to 0 and raises the event.
                if (++m_TimeCountdownTryAgain <= m_TimeCountdownTryAgainMax)
                {
                    DebugLog.Error($"热更下载失败,自动重试次数：{m_TimeCountdownTryAgain}");
                    RetryDownload();
                }
                else
                {
                    DebugLog.Error("热更下载失败,手动重试");
                    m_TimeCountdownTryAgain = 0;
                    RaiseFailure(OnFileDownloadFailure, worker);
                }
                break;
        }
    }

    /// <summary>Stops verifying and downloading without an event, so that nothing reaches into the next round.</summary>
    private void StopDownload()
    {
        // OnDownWorkerBegin creates the worker before it sets downloading, so the worker exists
        // here. It gets the stop request before its routine is cancelled.
        if (downloading is not null)
            m_fileDownWorker!.externalCause = VQ_DownloadError.FileDownStop;
        Cancel(ref downloading);
        Cancel(ref verifying);
        Cancel(ref waitingToRetry);
        downloadTimer.Stop();
        verifyTimer.Stop();
        m_fileVerifyWorker = null;
        VQ_HttpDownloadManager.Drop();
    }

    /// <summary>
    /// Also reached when nothing had to be downloaded, so the downloadEnd report is sent in that
    /// case too.
    /// </summary>
    private void OnDownWorkerEnd()
    {
        OnExtractWorkerBegin();
        ZRBaseSDKManager.GetInstance().SendAnalyticsInfoLog("downloadEnd", EmptyReport);
    }

    /// <summary>The payload of the analytics events for the start and end of a download.</summary>
    internal const string EmptyReport = """{"classifiedId":"","classifiedName":"","actId":"","detail":""}""";

    /// <summary>Moves the round's downloaded files into the local file map.</summary>
    private void CheckDownWorkerFileMap()
    {
        if (FilesOfRound is not { } files)
            return;
        // Copied because Clear below empties the map, while the last file is still needed for the
        // report.
        VQ_DownloadFileData[] come = [.. files.Values];
        DebugLog.Info($"fileNames.Count = {come.Length}\n");
        foreach (VQ_DownloadFileData data in come)
            m_localFileMap[data.name] = data;
        files.Clear();
        // Only real progress renews the automatic attempts; a call that finds the map already
        // empty leaves both counts alone.
        if (come.Length > 0)
            (m_TimeCountdownTryAgain, m_FileDownStopNotEqualsSizeCount) = (0, 0);

        // The report names one address: the last in the worker's success list or, without one,
        // that of the last file in the map. With neither, nothing is reported.
        string fileUrl;
        if (m_fileDownWorker?.DownSuccessFileUrlList is [.., var last])
        {
            fileUrl = last;
            DebugLog.Info($"OnHotUpdateSuccessPointEvent fileUrl = {fileUrl}");
        }
        else if (come is [.., var file])
            fileUrl = $"{GetCDNTableConfigUrl()}{m_platformName}/{file.version}/{FileServer.EscapePath(file.name)}";
        else
            return;
        ZRBaseSDKManager.GetInstance().OnHotUpdateSuccessPointEvent(fileUrl, RoundText);
    }

    // Controls for scripts. Only in-game downloads (round 3 and later) can be paused or stopped.

    public void SetDownloadPause()
    {
        if (m_UpdateTimes < 3 || m_fileDownWorker is not { } worker)
            return;
        worker.externalCause = VQ_DownloadError.FileDownPause;
        CancelRetry(VQ_DownloadError.FileDownPause);
    }

    public void SetDownloadStop()
    {
        if (m_UpdateTimes < 3)
            return;
        // A running worker ends through OnDownWorkerWait, which raises the event. Otherwise the
        // state shared by every VQ_DownloadFile is set, which ends a transfer after its current
        // block.
        if (downloading is not null && m_fileDownWorker is { isDone: false } worker)
            worker.externalCause = VQ_DownloadError.FileDownStop;
        else
        {
            VQ_DownloadFile.DownloadState = DownloadStateE.Stop;
            VQ_HttpDownloadManager.Drop();
        }
        Cancel(ref verifying);
        verifyTimer.Stop();
        m_fileVerifyWorker = null;
        CancelRetry(VQ_DownloadError.FileDownStop);
    }

    /// <summary>Pauses or stops a download that is waiting for its next attempt, as if it were running.</summary>
    private void CancelRetry(int cause)
    {
        if (waitingToRetry is null)
            return;
        Cancel(ref waitingToRetry);
        // While a download is still running, its own end raises the event, so raising it here
        // would report twice.
        if (downloading is null)
            Raise(OnFileDownloadFailure, handler => handler(cause, ""));
    }

    /// <param name="speed">Kilobytes per second, or 0 for no limit.</param>
    public void SetLimitDownloadSpeed(int speed)
    {
        // Kept in every round, but passed to the worker at once only from round 3 on; before that
        // it takes effect at the next download start.
        m_limitDownloadSpeed = speed;
        if (m_UpdateTimes >= 3 && m_fileDownWorker is { } worker)
            worker.LimitDownloadSpeed = speed;
    }
}
