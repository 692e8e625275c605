/*
 * Makes one HTTP request and parses the reply into a version, a server list and an update count.
 * The reply callbacks run the parsing and end the worker, while MainTask only resets the fields,
 * waits for isDone and calls the handler.
 */
using System.Collections;
using System.Globalization;
using VQ.TCP;

namespace VQ.Manager;

/// <summary>
/// Reads the resource version and the content servers from one JSON object. The update takes them from the
/// configuration server instead.
/// </summary>
public class VQ_ServerInfoWorker : VQ_BaseWorker
{
    private const int DefaultCount = 2;
    private int m_updateCount;

    public int resVersion { get; private set; }
    /// <summary>
    /// A missing, zero or negative "update_mode" leaves the field at 0, so readers get 2.
    /// </summary>
    public int updateCount => m_updateCount > 0 ? m_updateCount : DefaultCount;
    public List<string> cdnUrlList { get; private set; } = [];

    public IEnumerator MainTask(string url, int timeOut, Action? handler)
    {
        OnWorkerBegin();
        resVersion = 0;
        m_updateCount = 0;
        cdnUrlList = [];
        GameSocket
            .GetInstance()
            .HttpGet(
                url,
                GetServerInfoReplySuccess,
                (error, _) => OnWorkerEnd(false, VQ_DownloadError.ServerInfoReplyFailure, error),
                timeOut,
                true
            );
        while (!isDone)
            yield return null;
        handler?.Invoke();
    }

    private void GetServerInfoReplySuccess(string text)
    {
        DebugLog.Info($"ServerInfoWorker.GetServerInfoReplySuccess = {text}\n");
        try
        {
            var info = JsonText.ReadObject(text);
            // Number accepts a JSON number as well as a numeric string such as "12", and turns
            // null into 0. Other text throws and ends the worker with the deserialize error.
            resVersion = Number(info["version"]);
            if (info["cdn"] is string { Length: > 0 } servers)
                cdnUrlList.AddRange(servers.Split(','));
            if (info.TryGetValue("update_mode", out object? mode) && Number(mode) is > 0 and var count)
                m_updateCount = count;
        }
        catch (Exception error)
        {
            OnWorkerEnd(false, VQ_DownloadError.ServerInfoDeserializeFailure, error.Message);
            return;
        }
        // A negative version ends the worker as a failure, although the servers read above stay in
        // the list. Version 0 succeeds.
        bool isKnown = resVersion >= 0;
        OnWorkerEnd(isKnown, isKnown ? 0 : VQ_DownloadError.ServerInfoDatabaseNullFailure, "");
    }

    private static int Number(object? value) => Convert.ToInt32(value, CultureInfo.InvariantCulture);
}
