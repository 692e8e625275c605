using System.Net;

namespace VQ.Manager;

// Handles failures, on the download thread. A file that no content server delivers pauses the engine; once it has
// paused, the failure becomes the worker's error code.
public partial class VQ_FileDownWorker
{
    private void OnSingleFileFailEvent(string address, Exception error)
    {
        // A failure that is not caused by a server would recur with the next one.
        string? server = m_urlList.FindLast(url =>
            address.StartsWith($"{url}/{m_rootPath}/{m_platformName}/", StringComparison.Ordinal)
        );
        int index = GetCdnIndex(server);
        if (server is null || server == engine!.LastServer)
            m_downException = error;
        bool isNew;
        lock (m_sendFailFileUrlList)
            isNew = m_sendFailFileUrlList.Add(address);
        if (isNew)
        {
            LogInfo(server ?? "");
            OnSdkEvent(index, address, error.ToString());
        }
        if (CheckNetworkChange())
        {
            m_CheckNetworkChange = true;
            DownloadPause();
        }
        else if (m_downException is not null)
            CheckFileFailException(m_downException, CheckType.PauseEvent);
    }

    /// <summary>Returns a content server's index in the list, or 0 if it is unknown.</summary>
    public int GetCdnIndex(string? server)
    {
        int index = Math.Max(0, m_urlList.IndexOf(server!));
        LogInfo($"GetCdnIndex = {index}");
        return index;
    }

    /// <summary>Returns true if the device has switched from Wi-Fi to mobile data.</summary>
    public bool CheckNetworkChange() =>
        m_lastNetState == NetworkReach.LocalNetwork && Application.NetworkReach == NetworkReach.CarrierData;

    public void OnSdkEvent(int cdnIndex, string fileUrl, string message)
    {
        string key = cdnIndex switch
        {
            0 => ZRBaseSDKManager.EventCheckUpdate_FAIL_ZHU,
            1 => ZRBaseSDKManager.EventCheckUpdate__FAIL_BEI,
            _ => ZRBaseSDKManager.EventCheckUpdate__FAIL_YUAN,
        };
        VQ_LoomManager
            .GetInstance()
            .QueueOnMainThread(() =>
                ZRBaseSDKManager.GetInstance().OnHotUpdateFailPointEvent(key, fileUrl, message, m_UpdateDetail)
            );
    }

    public void CheckFileFailException(Exception error, CheckType check)
    {
        if (check == CheckType.PauseEvent)
        {
            DownloadPause();
            return;
        }
        if (error is WrongFileException)
        {
            LogError(error.Message);
            End(false, VQ_DownloadError.FileDownStopNotEqualsSize, "");
            return;
        }
        int code = VQ_DownloadError.FileDownStopException;
        if (error is not HttpRequestException http)
            LogError("exception");
        else
        {
            LogError("WebException");
            if (http.StatusCode is { } status)
            {
                LogError("网页响应码： " + status);
                if (status == HttpStatusCode.NotFound)
                    code = VQ_DownloadError.FileDownStopNotExists;
            }
            else if (http.HttpRequestError is HttpRequestError.ConnectionError or HttpRequestError.NameResolutionError)
            {
                LogError("没网了");
                code = VQ_DownloadError.FileDownStopNoInternet;
            }
            else
                LogError("其他错误");
        }
        End(false, code, error.Message);
    }

    private void OnDownloadPauseEvent()
    {
        if (m_CheckNetworkChange)
        {
            LogError("切换流量网络下载");
            End(false, VQ_DownloadError.FileDownStopCarrier, "");
        }
        else if (!EndWithCause() && m_downException is { } error)
        {
            LogError($"下载失败 {error.Message}");
            CheckFileFailException(error, CheckType.WorkerEnd);
        }
    }
}
