using static VQ.Manager.ListNames;

namespace VQ.Manager;

using FileMap = Dictionary<string, VQ_DownloadFileData>;

// In-game downloads (the "play list"): which files are still missing, and which round downloads them.
public partial class VQ_DownloadManager
{
    private void SchedulePlayFiles(bool isHasPlayUpdate)
    {
        string[] zipPlayUpdateLines =
            m_updateCountMax > 2 && !isHasPlayUpdate ? FileUtil.ReadLines(dataPath + PlayZipRecord) : [];
        bool isFixRes = GetIsFixRes();
        FileMap known = new(m_AllUpdateFileMap);
        foreach (VQ_DownloadFileData data in playDataList!)
            known.TryAdd(data.name, data);
        // An update has put a folder in such a file's place, or a file in that of its folder.
        playDataList.RemoveAll(VQ_DownloadHelper.FindReplaced(known, data => data.version).Contains);
        foreach (VQ_DownloadFileData data in playDataList)
        {
            if (m_localFileMap.ContainsKey(data.name))
                continue;
            if (data.extersion == "zip" && CheckForZipPlayUpdateIsHas(zipPlayUpdateLines, data))
                DeleteUnpacked(data);
            else
                AddPlayFileDataToDownFileMap(
                    m_updateCountMax <= 2 || isHasPlayUpdate || isFixRes ? 1 : data.batch,
                    data,
                    isHasPlayUpdate
                );
        }
    }

    /// <summary>
    /// Returns the entries of a play-list zip file's own list, except names that escape the data folder.
    /// </summary>
    private IEnumerable<string[]> FilesOf(string zipName) =>
        m_playZipUpdateListTextDic[zipName]
            .Split('\n')
            .Where(line => line.Length > 0)
            .Select(line => line.Split('|'))
            .Where(fields => VQ_DownloadHelper.StaysInDataFolder(fields[0]));

    /// <summary>Removes zip files from the play list if all their files are present. Runs on a worker thread.</summary>
    private void PrunePlayList()
    {
        for (int i = playDataList!.Count - 1; i >= 0; i--)
        {
            VQ_DownloadFileData zip = playDataList[i];
            if (
                zip.extersion != "zip"
                || !m_playZipUpdateListTextDic.ContainsKey(zip.name)
                || File.Exists(PathOf(zip.name))
            )
                continue;
            if (!FilesOf(zip.name).All(IsCurrent))
                continue;
            DebugLog.Error($"移除边玩边下载{zip.name}，因为本地已经有里面全部文件，且MD5都相同");
            playDataList.RemoveAt(i);
        }

        bool IsCurrent(string[] fields) =>
            m_AllUpdateFileMap.ContainsKey(fields[0])
                ? File.Exists(PathOf(fields[0]))
                : CheckFileMD5orHashIsEqual(PathOf(fields[0]), fields);
    }

    /// <param name="infos">The fields of a list's line.</param>
    public bool CheckFileMD5orHashIsEqual(string filePath, string[] infos)
    {
        if (!File.Exists(filePath))
            return false;
        string Field(int index) => index < infos.Length ? infos[index].Trim() : "";
        if (Field(4) == "bundle" && m_CheckBundleHashEnable)
        {
            string localHash = VQ_LoaclBundlesHashHelper.GetBundleHashStr(Field(0));
            DebugLog.Error($"CheckHash : {Field(0)} \nlocalHash : {localHash} \ntargetHash : {Field(5)}");
            return localHash.Length > 0 && localHash == Field(5);
        }
        string localMD5 = Util.md5file(filePath);
        DebugLog.Error($"CheckMD5 : {Field(0)} \nlocalMD5 : {localMD5} \ntargetMD5 : {Field(1)}");
        return localMD5 == Field(1);
    }

    /// <summary>
    /// Adds a play-list file to a round, unless an earlier round downloads it or it is already present.
    /// </summary>
    /// <param name="isHasPlayUpdate">True if the whole play list has been downloaded before.</param>
    public void AddPlayFileDataToDownFileMap(int updateTimes, VQ_DownloadFileData data, bool isHasPlayUpdate)
    {
        int round = Math.Clamp(updateTimes, 1, m_updateCountMax >= 3 ? m_updateCountMax : int.MaxValue);
        if (IsInRound(1, data) || IsInRound(2, data))
            return;
        MakeFolderFor(data);
        if (!data.IsZipToUnpack && isHasPlayUpdate && IsVerified(data.name))
            return;
        if (data.extersion != "zip" && m_AllUpdateFileMap.ContainsKey(data.name))
            return;
        if (data.IsZipToUnpack && CheckUpdatePlayDownZipFileLocalHas(data, isHasPlayUpdate))
        {
            DebugLog.Info(NeedsNoDownload(data, isHasPlayUpdate));
            return;
        }
        Put(MapOf(m_downFileMap, round), data);
    }

    /// <summary>A download that was cut short may have left a wrong file, but then its marker is still there.</summary>
    private bool IsVerified(string name) =>
        File.Exists(PathOf(name)) && !File.Exists(PathOf(name) + VQ_DownloadFile.VersionFileExt);

    private bool IsInRound(int round, VQ_DownloadFileData data) =>
        m_downFileMap.GetValueOrDefault(round)?.ContainsKey(data.name) == true;

    private static string NeedsNoDownload(VQ_DownloadFileData zip, bool isHasPlayUpdate) =>
        $"这个{zip.name}Zip里的文件全都热更过了或者本地全已有且完成过边玩边下载(isHasPlayUpdate = {isHasPlayUpdate})，不用下载";

    public bool CheckUpdatePlayDownZipFileLocalHas(VQ_DownloadFileData data, bool isHasPlayUpdate)
    {
        if (!m_playZipUpdateListTextDic.ContainsKey(data.name))
            return true;
        if (File.Exists(PathOf(data.name)))
            return false; // it is deleted once it is extracted, so only some of its files may be
        foreach (string name in FilesOf(data.name).Select(fields => fields[0]))
        {
            if (!File.Exists(PathOf(name)))
            {
                DebugLog.Info($"本地没有这个{data.name}Zip里的{name}文件");
                return false;
            }
            if (isHasPlayUpdate || m_AllUpdateFileMap.ContainsKey(name))
                continue;
            DebugLog.Info(
                $"本地有此文件，但是此版本没有热更过这个{data.name}Zip里的{name}文件，并且边玩边下载没有下载解压完成过"
            );
            return false;
        }
        return true;
    }

    /// <summary>Returns true if an in-game round has already extracted this zip file.</summary>
    public bool CheckForZipPlayUpdateIsHas(string[]? lines, VQ_DownloadFileData data) =>
        m_updateCountMax > 2 && IsRecorded(lines, data);

    /// <summary>Before a later round, removes the files that have arrived since round 1.</summary>
    public void CheckUpdatePlayDownFileMap()
    {
        bool isHasPlayUpdate = IsHasPlayUpdate();
        if (m_UpdateTimes < 3 || !m_downFileMap.TryGetValue(m_UpdateTimes, out FileMap? files))
            return;
        // Archives that are no longer in the file map were downloaded before a retry, and still have to be extracted.
        FileMap zips = MapOf(m_zipFileMap, m_UpdateTimes);
        foreach (VQ_DownloadFileData data in files.Values.ToArray())
        {
            if (data.IsZipToUnpack)
            {
                if (!CheckUpdatePlayDownZipFileLocalHas(data, isHasPlayUpdate))
                    continue;
                DebugLog.Error(NeedsNoDownload(data, isHasPlayUpdate));
            }
            else if (
                data.extersion == "zip"
                || !(m_AllUpdateFileMap.ContainsKey(data.name) || (isHasPlayUpdate && File.Exists(PathOf(data.name))))
            )
                continue;
            files.Remove(data.name);
            zips.Remove(data.name);
        }
        CountRound(m_UpdateTimes);
    }

    /// <summary>Moves all files of later rounds into round 2. Only the first call in a run has an effect.</summary>
    public void MovePlayDownFileToDownStage2()
    {
        if (m_isMovePlayDown)
            return;
        m_isMovePlayDown = true;
        VQ_BaseWorker timing = new();
        timing.OnWorkerBegin();
        if (playDataList is null || IsHasPlayUpdate())
            return;
        for (int round = 3; round <= m_updateCountMax; round++)
        {
            MapOf(m_downFileMap, round).Clear();
            MapOf(m_zipFileMap, round).Clear();
        }
        string[] zipPlayUpdateLines = FileUtil.ReadLines(dataPath + PlayZipRecord);
        foreach (VQ_DownloadFileData data in playDataList)
            if (!m_localFileMap.ContainsKey(data.name) && !CheckForZipPlayUpdateIsHas(zipPlayUpdateLines, data))
                AddPlayFileDataToDownFileMap(2, data, false);
        foreach (int round in m_downFileMap.Keys.Order().ToArray())
            CountRound(round);
        timing.OnWorkerEnd(true, 0, "");
    }

    /// <summary>Returns true if all in-game downloads are complete.</summary>
    public bool IsHasPlayUpdate()
    {
        bool isHasPlayUpdate = !isEnable || File.Exists(dataPath + PlayList);
        DebugLog.Info($"IsHasPlayUpdate = {isHasPlayUpdate}\n");
        return isHasPlayUpdate;
    }
}
