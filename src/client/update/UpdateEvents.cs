/*
 * Gives the signatures by which the update reports verification, download, preparation and
 * extraction to its listeners, with the values for a round's phase and for the reason it was
 * skipped.
 */
namespace VQ.Manager;

public delegate void VQ_DownloadStartHandler(int updateTimes);
public delegate void VQ_DownloadEventHandler();
public delegate void VQ_DownloadErrorHandler(int error, string message);
public delegate void VQ_VerifyProcessHandler(float process);
public delegate void VQ_DownloadSizeHandler(long size);
/// <summary>
/// The download tick passes the worker's downSize and downSizeMax here.
/// </summary>
public delegate void VQ_DownloadProcessHandler(long curSize, long totalSize);
public delegate void VQ_DownloadFinishHandler(int updateTimes, VQ_DownloadSkipReason reason);
public delegate void VQ_PrepareEventHandler();
public delegate void VQ_PrepareProcessHandler(int count, int countMax);
public delegate void VQ_ExtractEventHandler();
public delegate void VQ_ExtractProcessHandler(int curCount, int totalCount);
public delegate void VQ_ExtractErrorHandler(int error, string message);

/// <summary>The phase that an update round has reached.</summary>
public enum VQ_DownloadStep
{
    /// <summary>
    /// As the zero value, this is also what an unset field holds.
    /// </summary>
    None,
    Start,
    Down,
    Extract,
    End,
}

/// <summary>Why a round ended before its lists were fetched.</summary>
public enum VQ_DownloadSkipReason
{
    None,
    UpdateIsDisable,
    VersionIsZero,
}
