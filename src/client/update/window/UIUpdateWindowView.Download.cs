using VQ.Manager;

namespace VQ.UI;

// The confirmation dialogs before a download, and its progress display.
public partial class UIUpdateWindowView
{
    private const string m_CrashModel = "mi";
    private const string m_CrashLevel = "9";
    private const int Samples = 5;

    private readonly Queue<(DateTime Time, long Size)> samples = new();
    private DateTime m_lastDateTime;
    private long m_lastSize;

    /// <summary>The download size that the player has agreed to.</summary>
    private long agreedSize;

    private void OnDownloadSizeSuccess(long size)
    {
        if (size == 0)
        {
            if (!CanShowSpaceInsuffcientTips(0, Update.OnUpdateMainEnd))
                Update.OnUpdateMainEnd();
            return;
        }
        if (size <= agreedSize)
        {
            UpdateFileDownBegin(); // another attempt
            return;
        }
        ShowMsgBox(
            Fill(m_JsonData.StratDownloadTips_BoxStr, Update.GetFormatSizeString(size)),
            () =>
            {
                agreedSize = size;
                if (!CanShowSpaceInsuffcientTips(size, UpdateFileDownBegin))
                    UpdateFileDownBegin();
            },
            Quit
        );
    }

    public void UpdateFileDownBegin()
    {
        ZRBaseSDKManager.GetInstance().SendAnalyticsInfoLog("downloadBegin", VQ_DownloadManager.EmptyReport);
        Update.OnUpdateFileDownBegin();
    }

    public long GetUpdateTimesTotalSize(int updateTimes) => Update.GetTotalSize(updateTimes);

    /// <summary>
    /// Warns if free space may be too low for a download. It requires twice the size of this round and the next three.
    /// </summary>
    /// <returns>True if the warning was shown.</returns>
    public bool CanShowSpaceInsuffcientTips(long size, Action? actionEvent)
    {
        long total = 2 * (size + GetUpdateTimesTotalSize(2) + GetUpdateTimesTotalSize(3) + GetUpdateTimesTotalSize(4));
        long required = total / VQ_DownloadManager.sizeMB;
        long available = StageHost.Current.Device.FreeMegabytes;
        DebugLog.Info("TotalSize => " + required);
        DebugLog.Info("FreeSize => " + available);
        if (required <= available)
            return false;
        AskForSpace(total, actionEvent);
        return true;
    }

    /// <summary>
    /// After a failure, tells that space is missing if that is so. A full disk is then no "error", and trying again helps
    /// only once the player has made room.
    /// </summary>
    /// <returns>True if the message was shown.</returns>
    private bool TellFullDisk(long needed, Action tryAgain)
    {
        if (StageHost.Current.Device.FreeMegabytes * VQ_DownloadManager.sizeMB >= needed)
            return false;
        AskForSpace(needed, tryAgain);
        return true;
    }

    private void AskForSpace(long needed, Action? actionEvent)
    {
        Report("Game_ShowSpaceInsuffcientTips");
        ShowMsgBox_New(
            Fill(m_JsonData.SpaceInsuffcient_Iphone_Str, Update.GetFormatSizeString(needed)),
            m_JsonData.Tips_ContinueDown_Str,
            m_JsonData.Tips_QuitGame_Str,
            () =>
            {
                actionEvent?.Invoke();
                Report("Game_ShowSpaceInsuffcientTips_ContinueDown");
            },
            () =>
            {
                Quit();
                Report("Game_ShowSpaceInsuffcientTips_QuitGame");
            }
        );
    }

    private void OnFileDownloadStart()
    {
        Report("Game_DownUpdate1st_Start");
        m_lastDateTime = DateTime.UtcNow;
        _percent.TextValue = "";
        _progress_value.FillAmount = 0f;
        if (_videoPanel != null && !IsInvoking(nameof(ToPlayCG)))
            InvokeRepeating(nameof(ToPlayCG), 0f, 10f);
    }

    private void OnFileDownloadProcess(long curSize, long totalSize)
    {
        long size = Math.Min(curSize, totalSize);
        long from = m_lastSize;
        DateTime now = DateTime.UtcNow;
        DateTime since = m_lastDateTime;
        (m_lastDateTime, m_lastSize) = (now, size);
        if (size < from)
        {
            samples.Clear();
            return;
        }
        // The speed is averaged over the last four samples, once there are that many.
        if (samples.Count < Samples)
            samples.Enqueue((now, size));
        if (samples.Count >= Samples)
            (since, from) = samples.Dequeue();
        double seconds = (now - since).TotalSeconds;
        long speed = seconds > 0 ? (long)((size - from) / seconds) : 0;
        Show(
            Fill(
                m_JsonData.Downloading_Str,
                size * 100f / totalSize,
                Update.GetFormatSizeString(size),
                Update.GetFormatSizeString(totalSize)
            ),
            AlmostDone * size / totalSize
        );
        _percent.TextValue = Update.GetFormatSizeString(speed) + "/s";
        if (curSize < totalSize)
            return;
        _percent.TextValue = "";
        Show(m_JsonData.FileVerifying_Str);
    }

    private void OnFileDownloadSuccess()
    {
        Report("Game_DownUpdate1st_End");
        Show(m_JsonData.DownloadSuccess_Str, 1f);
    }

    private void OnFileDownloadFailure(int error, string message)
    {
        Show(m_JsonData.DownloadFailure_Str);
        _percent.TextValue = ""; // the last speed is no longer true
        if (
            error == VQ_DownloadError.FileDownStopException
            && TellFullDisk(Update.SizeToDownload, Update.OnUpdateFileDownTryAgain)
        )
            return;
        ShowConfirmBox(
            Fill(
                error switch
                {
                    VQ_DownloadError.DownWorkerFailure => m_JsonData.DownloadFailure_StopNotFoundDownFile_BoxStr,
                    VQ_DownloadError.FileDownStopNoInternet => m_JsonData.DownloadFailure_StopNoInternet_BoxStr,
                    VQ_DownloadError.FileDownStopNotExists => m_JsonData.DownloadFailure_StopNotExists_BoxStr,
                    VQ_DownloadError.FileDownStopNotEqualsMD5 => m_JsonData.DownloadFailure_StopNotEqualsMD5_BoxStr,
                    VQ_DownloadError.FileDownStopNotChangeSize => m_JsonData.DownloadFailure_StopNotChangeSize_BoxStr,
                    VQ_DownloadError.FileDownStopNotEqualsSize => m_JsonData.DownloadFailure_StopNotEqualsSize_BoxStr,
                    _ => m_JsonData.DownloadFailure_Common_BoxStr,
                },
                error
            ),
            Update.OnUpdateFileDownTryAgain
        );
    }

    private void OnWifiToCarrier() =>
        ShowMsgBox(m_JsonData.WifiToCarrierTips_BoxStr, Update.OnUpdateFileDownTryAgain, Quit);

    /// <summary>
    /// Plays the background video while the player waits, unless the file is missing or the phone model cannot play it.
    /// Checks again every ten seconds until that is decided.
    /// </summary>
    public void ToPlayCG()
    {
        MediaPlayer? player = VQ_Base.FindProperty<MediaPlayer>(_videoPanel!.Node, "MediaPlayer");
        if (player == null || !player.FileExists)
        {
            _videoPanel.SetActive(false);
            return;
        }
        if (!SystemInfo.DeviceModel.Contains(m_CrashModel, StringComparison.OrdinalIgnoreCase))
            _videoPanel.SetActive(true);
        else if (
            VQ.SDK.NativeAPIManager.GetSystemVersion() is { Length: > 0 } version
            && version.Split('.')[0] != m_CrashLevel
        )
            _videoPanel.SetActive(false);
        CancelInvoke(nameof(ToPlayCG));
    }
}
