namespace VQ.Manager;

/// <summary>What went wrong in an update. The thousands tell the phase: information, lists, download, extraction; the last two are wishes of the scripts.</summary>
public static class VQ_DownloadError
{
    public const int
        InfoWorkerTimeOut = 1000,
        ServerConfigWorkerFailure = 1001,
        ServerConfigInitFailure = 1002,
        ServerConfigDatabaseNullFailure = 1003,
        ServerConfigIsForcedUpdate = 1004,
        SdkInfoReplyFailure = 1101,
        ClientInfoReadFilesFailure = 1201,
        ServerInfoReplyFailure = 1301,
        ServerInfoDeserializeFailure = 1302,
        ServerInfoDatabaseNullFailure = 1303,
        InfoUrlListEmpty = 1401,
        CheckLocalUpdateFailure = 1501,
        FileVerifyFailure = 1601,
        ListWorkerTimeOut = 2000,
        UpdateListReplyFailure = 2001,
        DownloadSizeFailure = 2003,
        DownWorkerFailure = 3000,
        FileDownStopCarrier = 3001,
        FileDownStopException = 3002,
        FileDownStopNoInternet = 3003,
        FileDownStopNotExists = 3004,
        FileDownStopNotEqualsMD5 = 3005,
        FileDownStopNotChangeSize = 3006,
        FileDownStopThreadAbortException = 3007,
        FileDownStopNotEqualsSize = 3008,
        FileExtractFailure = 4001,
        FileDownPause = 8888,
        FileDownStop = 9999;
}
