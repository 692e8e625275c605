using System.Collections;
using static VQ.Manager.ListNames;

namespace VQ.Manager;

// Finds files of the installed version that are missing, cut or damaged, so that round 1 fetches them again.
public partial class VQ_DownloadManager
{
    /// <summary>The names of lost files, and of the archives that they came from.</summary>
    private readonly HashSet<string> m_lostFiles = [];

    /// <summary>
    /// Adds the lost files to those that the update brings. Only files that were reported as damaged are read. Of the
    /// others the size is compared, which takes milliseconds for thousands of files.
    /// </summary>
    private IEnumerator FindLostFiles(string[] updateLines, List<VQ_DownloadFileData> dataList)
    {
        m_lostFiles.Clear();
        if (clientResVersion > serverResVersion)
            yield break; // the list describes an older version
        VQ_DownloadHelper.TryParseUpdateToDataMap(updateLines, 1, 0, out List<VQ_DownloadFileData> all);
        yield return PoolWork.Await(() => CheckInstalledFiles(all.ToDictionary(data => data.name)));
        foreach (VQ_DownloadFileData data in all.Where(data => m_lostFiles.Contains(data.name)))
        {
            m_localFileMap.Remove(data.name);
            if (data.version <= clientResVersion)
                dataList.Add(data);
        }
    }

    private void CheckInstalledFiles(Dictionary<string, VQ_DownloadFileData> updateFiles)
    {
        // An unfinished update has replaced some files, so only missing ones are certainly lost.
        bool isUnfinished = File.Exists(dataPath + ComingList);
        HashSet<string> doubtful = DamageRecord.Read();
        Dictionary<string, UnpackedFile> unpacked = UnpackedFile.Read(dataPath).ToDictionary(file => file.Name);
        VQ_DownloadHelper.TryParseUpdateToDataMap(FileUtil.ReadLines(dataPath + PlayList), 1, 0, out var playFiles);

        foreach (VQ_DownloadFileData data in updateFiles.Values.Where(data => data.version <= clientResVersion))
            Check(data.name, data);
        foreach (VQ_DownloadFileData data in playFiles.Where(data => !updateFiles.ContainsKey(data.name)))
            Check(data.name, data);
        foreach (string name in unpacked.Keys.Except(updateFiles.Keys).Except(playFiles.Select(data => data.name)))
            Check(name, null);
        if (!isUnfinished)
            DamageRecord.Clear();

        void Check(string name, VQ_DownloadFileData? listed)
        {
            if (listed is not null && (listed.IsZipToUnpack || IsForOtherProcessor(listed)))
                return;
            FileInfo file = new(PathOf(name));
            // An update has turned the extracted file into a folder, or one of its folders into a file.
            if (
                listed is null
                && !file.Exists
                && (Directory.Exists(file.FullName) || FileUtil.FindFile(file.FullName) is not null)
            )
                return;
            bool isDoubtful = doubtful.Contains(name.Trim());
            UnpackedFile? extracted = unpacked.GetValueOrDefault(name);
            if (
                (isUnfinished && file.Exists)
                || extracted?.IsAt(file, isDoubtful) == true
                || (listed is not null && IsAt(file, listed, isDoubtful))
            )
                return;
            DebugLog.Error($"{name} is missing or damaged.");
            DebugLog.Guard(() => FileUtil.DeleteFile(file.FullName)); // a packaged copy may serve until then
            m_lostFiles.Add(extracted is null || listed?.version >= extracted.Version ? name : extracted.Zip);
        }
    }

    /// <summary>A file that equals its packaged copy was never downloaded, so it may be missing.</summary>
    private bool IsAt(FileInfo file, VQ_DownloadFileData data, bool checkContent) =>
        file.Exists
            ? file.Length == data.size && (!checkContent || Md5Checker.GetMD5(file.FullName) == data.md5)
            : m_clientInfoWorker!.packagedFileMap.GetValueOrDefault(data.name)?.md5 == data.md5;
}
