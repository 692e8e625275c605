using System.Collections;
using VQ.AB;
using static VQ.Manager.ListNames;

namespace VQ.Manager;

// Finds files of the installed version that never came, or are missing, cut or damaged, so that round 1 fetches them.
public partial class VQ_DownloadManager
{
    /// <summary>The names in the lists under which the lost files come: their own, or that of their archive.</summary>
    private readonly HashSet<string> m_lostFiles = [];

    private readonly List<string> m_fetchedAgain = [];

    /// <summary>
    /// True if the saved list lacks files of the installed version. It was cut off when it was fetched, or the server's
    /// list has been changed since.
    /// </summary>
    private bool m_isSavedListCut;

    /// <summary>True if the round brings files that the saved list does not name.</summary>
    private bool BringsNewFiles => clientResVersion < serverResVersion || m_isSavedListCut;

    /// <summary>
    /// Adds the lost files to those that the update brings. Only files that were reported as damaged are read. Of the
    /// others the size is compared, which takes milliseconds for thousands of files.
    /// </summary>
    private IEnumerator FindLostFiles(string[] updateLines, List<VQ_DownloadFileData> dataList)
    {
        m_lostFiles.Clear();
        m_fetchedAgain.Clear();
        m_isSavedListCut = false;
        if (IsOffline || clientResVersion > serverResVersion)
            yield break; // nothing can be fetched, or the list describes an older version
        VQ_DownloadHelper.TryParseUpdateToDataMap(updateLines, 1, 0, out List<VQ_DownloadFileData> all);
        List<VQ_DownloadFileData> unknown = all.FindAll(data =>
            data.version <= clientResVersion && SavedEntry(data.name)?.md5 != data.md5
        );
        m_isSavedListCut = unknown.Count > 0;
        yield return PoolWork.Await(() => CheckInstalledFiles(all.ToDictionary(data => data.name), unknown));
        dataList.AddRange(unknown);
        foreach (VQ_DownloadFileData data in all.Where(data => m_lostFiles.Contains(data.name)))
        {
            m_localFileMap.Remove(data.name);
            if (data.version <= clientResVersion)
                dataList.Add(data);
        }
    }

    /// <summary>The local map also has the packaged files, whose version is 0.</summary>
    private VQ_DownloadFileData? SavedEntry(string name) =>
        m_localFileMap.GetValueOrDefault(name) is { version: > 0 } data ? data : null;

    /// <param name="unknown">
    /// Files that the saved list does not name. Archives that are extracted all the same are taken off it.
    /// </param>
    private void CheckInstalledFiles(
        Dictionary<string, VQ_DownloadFileData> updateFiles,
        List<VQ_DownloadFileData> unknown
    )
    {
        // An unfinished update has replaced some files, so only missing ones are certainly lost.
        bool isUnfinished = BringsNewFiles && File.Exists(dataPath + ComingList);
        HashSet<string> doubtful = DamageRecord.Read();
        HashSet<string> fetchedBefore = [.. FileUtil.ReadLines(dataPath + FetchedList)];
        Dictionary<string, UnpackedFile> unpacked = UnpackedFile.Read(dataPath).ToDictionary(file => file.Name);
        VQ_DownloadHelper.TryParseUpdateToDataMap(FileUtil.ReadLines(dataPath + PlayList), 1, 0, out var playFiles);
        HashSet<string> listedNames = [.. updateFiles.Keys, .. playFiles.Select(data => data.name)];
        HashSet<VQ_DownloadFileData> comeAnyway = [.. unknown];
        HashSet<(string, int)> extractedZips = [.. unpacked.Values.Select(file => (file.Zip, file.Version))];
        unknown.RemoveAll(data => SavedEntry(data.name) is null && extractedZips.Contains((data.name, data.version)));

        foreach (VQ_DownloadFileData data in updateFiles.Values.Where(data => data.version <= clientResVersion))
            if (!comeAnyway.Contains(data))
                Check(data.name, data);
        foreach (VQ_DownloadFileData data in playFiles.Where(data => !updateFiles.ContainsKey(data.name)))
            Check(data.name, data);
        HashSet<string> listedFolders = [.. listedNames.SelectMany(VQ_DownloadHelper.FoldersOf)];
        foreach (string name in unpacked.Keys.Except(listedNames))
            if (!IsReplaced(name))
                Check(name, null);
        // A power cut can bring back an archive that was deleted after its extraction.
        foreach (VQ_DownloadFileData data in updateFiles.Values.Except(comeAnyway))
            if (data.IsZipToUnpack && data.version <= clientResVersion && !m_lostFiles.Contains(data.name))
                DeleteUnpacked(data);
        if (!isUnfinished)
            DamageRecord.Clear();
        if (m_lostFiles.Count == 0)
            ForgetUnfinishedUpdate();

        // An update has turned the extracted file into a folder, or one of its folders into a file, or is about to.
        bool IsReplaced(string name) =>
            listedFolders.Contains(name)
            || VQ_DownloadHelper.FoldersOf(name).Any(listedNames.Contains)
            || Directory.Exists(PathOf(name))
            || FileUtil.FindFile(Path.GetDirectoryName(PathOf(name))) is not null;

        void Check(string name, VQ_DownloadFileData? listed)
        {
            if (listed is not null && (listed.IsZipToUnpack || IsForOtherProcessor(listed)))
                return;
            FileInfo file = new(PathOf(name));
            bool isDoubtful = doubtful.Contains(name.Trim());
            UnpackedFile? extracted = unpacked.GetValueOrDefault(name);
            if (
                (isUnfinished && file.Exists)
                || extracted?.IsAt(file, isDoubtful) == true
                || (listed is not null && IsAt(file, listed, isDoubtful))
            )
                return;
            string source = extracted is null || listed?.version >= extracted.Version ? name : extracted.Zip;
            if (!listedNames.Contains(source))
                return; // its archive is offered no longer
            if (fetchedBefore.Contains(name) && !isDoubtful && !IsArchive(name))
                return; // the game itself deletes or changes this file, or it would not have happened twice
            m_fetchedAgain.Add(name);
            DebugLog.Error($"{name} is missing or damaged.");
            DebugLog.Guard(() => FileUtil.DeleteFile(file.FullName)); // a packaged copy may serve until then
            m_lostFiles.Add(source);
        }
    }

    /// <summary>A file that equals its packaged copy was never downloaded, so it may be missing.</summary>
    private bool IsAt(FileInfo file, VQ_DownloadFileData data, bool checkContent) =>
        file.Exists
            ? checkContent
                ? Md5Checker.IsWhole(file.FullName, data.size, data.md5)
                : file.Length == data.size
            : m_clientInfoWorker!.packagedFileMap.GetValueOrDefault(data.name)?.md5 == data.md5;

    /// <summary>A game only reads its archives.</summary>
    private static bool IsArchive(string name) =>
        name.EndsWith(AppConst.ExtName, StringComparison.Ordinal)
        || name.EndsWith(VQ_BundleLoader.C_BundleSuffix, StringComparison.Ordinal);

    /// <summary>
    /// Some games delete or change files that an update brought. Later starts must not take those for lost again, or they
    /// would fetch them every time.
    /// </summary>
    private void RecordFetchedFiles()
    {
        File.AppendAllLines(dataPath + FetchedList, m_fetchedAgain);
        ForgetUnfinishedUpdate();
    }

    /// <summary>Call this when all files of the saved list are there.</summary>
    private void ForgetUnfinishedUpdate()
    {
        if (!BringsNewFiles)
            DebugLog.Guard(() => FileUtil.DeleteFile(dataPath + ComingList));
    }
}
