/*
 * Names the codes that a worker ends with and that the failure events pass on as plain integers.
 * The retry code in VQ_DownloadManager branches on them: a carrier stop, a size or hash mismatch
 * and a pause or stop have their own cases, and other codes are retried a limited number of times.
 */
namespace VQ.Manager;

/// <summary>
/// The update's error codes. The thousands give the phase: information, lists, download, extraction. The last two codes
/// are pause and stop requests from scripts.
/// </summary>
public static class VQ_DownloadError
{
    public const int InfoWorkerTimeOut = 1000;
    public const int ServerConfigWorkerFailure = 1001;
    public const int ServerConfigInitFailure = 1002;
    public const int ServerConfigDatabaseNullFailure = 1003;
    public const int ServerConfigIsForcedUpdate = 1004;
    public const int SdkInfoReplyFailure = 1101;
    public const int ClientInfoReadFilesFailure = 1201;
    public const int ServerInfoReplyFailure = 1301;
    public const int ServerInfoDeserializeFailure = 1302;
    public const int ServerInfoDatabaseNullFailure = 1303;
    public const int InfoUrlListEmpty = 1401;
    public const int CheckLocalUpdateFailure = 1501;
    public const int FileVerifyFailure = 1601;
    public const int ListWorkerTimeOut = 2000;
    /// <summary>
    /// Given when every address in a list worker's queue has failed, whichever list was asked for.
    /// </summary>
    public const int UpdateListReplyFailure = 2001;
    public const int DownloadSizeFailure = 2003;
    public const int DownWorkerFailure = 3000;
    public const int FileDownStopCarrier = 3001;
    public const int FileDownStopException = 3002;
    public const int FileDownStopNoInternet = 3003;
    public const int FileDownStopNotExists = 3004;
    public const int FileDownStopNotEqualsMD5 = 3005;
    /// <summary>
    /// Set by the manager's timer when the byte count stands still.
    /// </summary>
    public const int FileDownStopNotChangeSize = 3006;
    public const int FileDownStopThreadAbortException = 3007;
    public const int FileDownStopNotEqualsSize = 3008;
    public const int FileExtractFailure = 4001;
    public const int FileDownPause = 8888;
    public const int FileDownStop = 9999;
}
