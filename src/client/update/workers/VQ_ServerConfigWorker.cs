/*
 * Loads two configuration documents in sequence and derives from them the resource version, the
 * number of updates and, for redirected packages, the content servers. MainTask requests the NFT
 * document, whose success callback loads it and requests the main one, whose callback then checks
 * the package and fills the fields. Every failure on the way ends the worker with an error code,
 * which also releases the waiting MainTask. The results count only after a successful end.
 */
using System.Collections;
using VQ.TCP;

namespace VQ.Manager;

/// <summary>
/// Fetches the configuration server's two documents and reads the version that this package can be updated to.
/// </summary>
public class VQ_ServerConfigWorker : VQ_BaseWorker
{
    private const int FirstOfTwoInOne = 101;

    private int m_resVersion;
    private int m_updateCount;
    private int m_timeout;
    private bool m_isMoveTwoToOneDown;
    private List<string> m_cdnUrlList = [];
    private string m_packageVersion = "";
    private string m_platformName = "";
    private string m_url = "";

    public int resVersion => m_resVersion;
    /// <summary>
    /// The field stays 0 if the server gives no positive count, and readers then get 1.
    /// </summary>
    public int updateCount => Math.Max(1, m_updateCount);
    public bool isMoveTwoToOneDown => m_isMoveTwoToOneDown;
    public List<string> cdnUrlList => m_cdnUrlList;

    /// <param name="url">The address of "Application.yaml"; the other document's is made from it.</param>
    /// <param name="timeout">Seconds without data that end a try.</param>
    public IEnumerator MainTask(string url, int timeout, string packageVersion, string platformName, Action? handler)
    {
        OnWorkerBegin();
        m_resVersion = 0;
        m_updateCount = 0;
        m_cdnUrlList = [];
        m_url = url;
        m_timeout = timeout;
        m_packageVersion = packageVersion;
        m_platformName = platformName;
        // For example, "x/Application.yaml" becomes "x/Application_NFT.yaml". The replacement
        // covers the whole address and is case-sensitive.
        string nftUrl = url.Replace("Application", "Application_NFT");
        DebugLog.Info(nftUrl);
        GameSocket
            .GetInstance()
            .HttpGetDocument(
                nftUrl,
                GetServerNFTConfigReplySuccess,
                (error, code) => Fail("GetServerNFTConfigReplyFailure", error, code),
                timeout,
                true
            );
        while (!isDone)
            yield return null;
        handler?.Invoke();
    }

    private void Fail(string what, string error, string code)
    {
        DebugLog.Error($"VQ_ServerConfigWorker.{what} = {error}\n{code}\n");
        OnWorkerEnd(false, VQ_DownloadError.ServerConfigWorkerFailure, error);
    }

    private void GetServerNFTConfigReplySuccess(string text)
    {
        DebugLog.Info("VQ_ServerConfigWorker.GetServerNFTConfigReplySuccess");
        try
        {
            VQ_VersionNFTManager.GetInstance().LoadConfig(text);
        }
        catch (Exception error)
        {
            OnWorkerEnd(false, VQ_DownloadError.ServerConfigInitFailure, error.Message + "get nftconfig failure");
            return;
        }
        // The main document is requested only once the first has loaded, so a failure there ends
        // the worker without a second request.
        GameSocket
            .GetInstance()
            .HttpGetDocument(
                m_url,
                GetServerConfigReplySuccess,
                (error, code) => Fail("GetServerConfigReplyFailure", error, code),
                m_timeout,
                true
            );
    }

    private void GetServerConfigReplySuccess(string text)
    {
        DebugLog.Info("VQ_ServerConfigWorker.GetServerConfigReplySuccess");
        VQ_VersionManager versions = VQ_VersionManager.GetInstance();
        try
        {
            versions.LoadConfig(text);
            // Throwing here sends an empty configuration through the same catch as an unreadable
            // one, so both end with ServerConfigInitFailure.
            if (versions.VersionInfo is null)
                throw new InvalidDataException("The server's configuration is empty.");
        }
        catch (Exception error)
        {
            OnWorkerEnd(false, VQ_DownloadError.ServerConfigInitFailure, error.Message);
            return;
        }
        // This comes before the hot number is read, so a package under a forced update gets that
        // code even if it has no hot number.
        if (versions.IsForcedUpdate(m_packageVersion))
        {
            OnWorkerEnd(false, VQ_DownloadError.ServerConfigIsForcedUpdate, "");
            return;
        }
        int hotNumber = versions.GetUpdateHotNumber(m_packageVersion, m_platformName);
        // Only a negative number means failure; 0 is accepted as a version.
        if (hotNumber < 0)
        {
            OnWorkerEnd(false, VQ_DownloadError.ServerConfigDatabaseNullFailure, "");
            return;
        }
        m_resVersion = hotNumber;
        if (versions.GetUpdateHotCount(m_packageVersion, m_platformName) is > 0 and var hotCount)
        {
            // One number carries both the flag and the count. 103 sets the flag and leaves 3,
            // while 5 clears it and stays 5. 200 sets the flag and leaves 0, which updateCount
            // reports as 1.
            m_isMoveTwoToOneDown = hotCount >= FirstOfTwoInOne;
            m_updateCount = m_isMoveTwoToOneDown ? hotCount % 100 : hotCount;
        }
        // Without a redirect or any listed server the list stays empty, and the worker still
        // succeeds.
        if (versions.GetIsRedirect(m_packageVersion) && versions.VersionInfo?.General?.CDNS is { Count: > 0 } servers)
            m_cdnUrlList = servers;
        OnWorkerEnd(true, 0, "");
    }
}
