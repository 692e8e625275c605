using System.Collections;
using VQ.IO;

namespace VQ.Manager;

/// <summary>
/// Extracts a round's zip files into the data folder, oldest version first. Files that a newer entry of the update list
/// names are kept; whether other existing files are depends on the version.
/// </summary>
public class VQ_FileExtractWorker : VQ_BaseWorker
{
    /// <summary>A re-entrant lock for the queue and the round's zip files.</summary>
    internal readonly Lock m_extractQueueLock = new();
    private readonly List<string> m_extractFailureList = [];
    private string m_dataPath = "";
    private List<VQ_DownloadFileData> m_allUpdateFlieList = [];

    public int extractCountMax { get; private set; }
    public int extractCount { get; private set; }

    /// <summary>The zip files that have been extracted but not yet deleted.</summary>
    public Queue<string> extractQueue { get; } = new();

    /// <param name="allUpdateFlieList">All files that the update lists know.</param>
    public IEnumerator MainTask(
        Dictionary<string, VQ_DownloadFileData> fileMap,
        string m_dataPath,
        IEnumerable<VQ_DownloadFileData> allUpdateFlieList,
        Action? handler
    )
    {
        OnWorkerBegin();
        lock (m_extractQueueLock)
            extractQueue.Clear();
        m_extractFailureList.Clear();
        (this.m_dataPath, m_allUpdateFlieList) = (m_dataPath, [.. allUpdateFlieList]);
        (extractCountMax, extractCount) = (fileMap.Count, 0);
        List<VQ_DownloadFileData> sorted = [.. fileMap.Values.OrderBy(data => data.version)];
        foreach (VQ_DownloadFileData data in sorted)
            DebugLog.Info("sort_fileMap_zipName => " + data.name);
        yield return GetFileExtract(sorted);
        while (!isDone)
            yield return null;
        handler?.Invoke();
    }

    public IEnumerator GetFileExtract(IEnumerable<VQ_DownloadFileData> fileMap)
    {
        foreach (var group in fileMap.GroupBy(GroupOf).OrderBy(group => group.Key))
        {
            var (key, version) = group.Key;
            bool overwrite = key > Native_Zip.OverwriteVersion;
            DebugLog.Info($"Extract version = {key} Count = {group.Count()} overwrite = {overwrite}");
            VQ_LoomManager.S_MaxThreads = Math.Max(
                1,
                overwrite ? Native_Zip.commonThreadCount : Native_Zip.lowConsumeThreadCount
            );
            float done = 0f;
            HashSet<string> kept =
            [
                .. m_allUpdateFlieList.Where(data => !overwrite || data.version > version).Select(data => data.name),
                // An archive may come after a newer one, if it failed before or one of its files was lost.
                .. GameFile
                    .Read(m_dataPath)
                    .Where(file => group.All(data => data.version < file.Version))
                    .Select(file => file.Name),
            ];
            VQ_Zip.AsyncUnZip(
                [.. group.Select(data => m_dataPath + data.name.Trim())],
                m_dataPath,
                progress => done = progress,
                OnSucceed,
                OnFailure,
                false,
                kept
            );
            while (done < 1f)
                yield return null;
        }
        yield return new WaitForEndOfFrame();
        bool isWhole = m_extractFailureList.Count == 0;
        OnWorkerEnd(isWhole, isWhole ? 0 : VQ_DownloadError.FileExtractFailure, "");
    }

    /// <summary>
    /// The key is the entry's version, or 0 for a name like "folder/0_rest". Archives that overwrite files do so in the
    /// order of their versions, whatever their key.
    /// </summary>
    private static (int Key, int Version) GroupOf(VQ_DownloadFileData data)
    {
        int key = IsBase(data.name) ? 0 : data.version;
        return (key, key > Native_Zip.OverwriteVersion ? data.version : 0);
    }

    internal static bool IsBase(string archive) =>
        archive.Split('/') is [_, var second, ..] && second.StartsWith("0_", StringComparison.Ordinal);

    private void OnSucceed(string zip)
    {
        string name = zip.Replace(m_dataPath, "");
        VQ_DownloadManager update = VQ_DownloadManager.GetInstance();
        lock (m_extractQueueLock)
        {
            extractQueue.Enqueue(name);
            extractCount++;
            ZRBaseSDKManager.GetInstance().LogCustomEventDot("Game_Update_FileExtrctSuccess", name);
        }
        PoolWork.Begin(update.CheckExtracWorkerZipFileMap);
    }

    private void OnFailure(string zip)
    {
        string name = zip.Replace(m_dataPath, "");
        if (!m_extractFailureList.Contains(name))
            m_extractFailureList.Add(name);
        ZRBaseSDKManager.GetInstance().LogCustomEventDot("Game_Extrct_FileExtrctFail", name);
    }
}
