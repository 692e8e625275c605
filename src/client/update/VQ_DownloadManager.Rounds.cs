using System.Collections;
using VQ.TCP;

namespace VQ.Manager;

using FileMap = Dictionary<string, VQ_DownloadFileData>;

// Compares the server's lists with what the client holds, and settles once what each round brings.
public partial class VQ_DownloadManager
{
    private const string ZipRecord = "zipUpdate.txt", PlayZipRecord = "zipPlayUpdate.txt";

    /// <summary>By round: files to download, archives among them to unpack, and the bytes of the download.</summary>
    private readonly Dictionary<int, FileMap> m_downFileMap = [], m_zipFileMap = [];
    private readonly Dictionary<int, long> m_totalSizeMap = [];
    private string m_updateListText = "", m_detailedUpdateListText = "", m_playUpdateListText = "";
    private Dictionary<string, string> m_playZipUpdateListTextDic = [];
    /// <summary>Every file that the detailed update list names.</summary>
    private FileMap m_AllUpdateFileMap = [];
    private List<VQ_DownloadFileData>? playDataList;
    private bool m_isMovePlayDown, m_isMoveTwoToOneDown;

    private string PathOf(string name) => dataPath + name.Trim();

    private static string[] ReadRecord(string path)
    {
        try { return File.Exists(path) ? File.ReadAllLines(path) : []; }
        catch (IOException error)
        {
            DebugLog.Error(error);
            return [];
        }
    }

    /// <summary>Runs when the update list has come, or has not.</summary>
    public IEnumerator CheckUpdateListText()
    {
        if (!m_updateListWorker!.isSuccess)
        {
            RaiseFailure(OnUpdateListReplyFailure, m_updateListWorker);
            yield break;
        }
        Raise(OnUpdateListReplySuccess, heard => heard());
        (m_updateListText, m_detailedUpdateListText) = (m_updateListWorker.text, m_updateListWorker.detailedText);
        m_playUpdateListText = m_playUpdateListWorker?.text ?? m_playUpdateListText;
        m_playZipUpdateListTextDic = m_playZipUpdateListWorker?.textDic ?? m_playZipUpdateListTextDic;
        if (m_UpdateTimes == 1) yield return SettleRounds();
        yield return new WaitForEndOfFrame();
        OnListWorkerEnd();
    }

    private IEnumerator SettleRounds()
    {
        VQ_BaseWorker timing = new();
        timing.OnWorkerBegin();
        for (int round = 1; round <= m_updateCountMax; round++) (m_downFileMap[round], m_zipFileMap[round]) = (MapOf(m_downFileMap, round), MapOf(m_zipFileMap, round));
        string[] updateLines = m_updateListText.Split('\n');
        DebugLog.Info($"updateLines.Length{updateLines.Length}");
        VQ_DownloadHelper.TryParseUpdateToDataMap(updateLines, 1, clientResVersion, out List<VQ_DownloadFileData> dataList,
            version => Raise(OnUpDateSizeProcess, heard => heard(version, serverResVersion)));
        string[] detailedLines = m_detailedUpdateListText.Split('\n');
        DebugLog.Info($"detailedUpdatelines.Length {detailedLines.Length}");
        VQ_DownloadHelper.TryParseUpdateToDataMap(detailedLines, 1, 1, out List<VQ_DownloadFileData> allFiles);
        m_AllUpdateFileMap = allFiles.ToDictionary(data => data.name);
        Report("Game_CheckUpdateInfo_DownFileCount", $"{clientResVersion} => {serverResVersion},Count:{dataList.Count}");
        ShareUpdateFiles(dataList);

        string[] playLines = m_playUpdateListText.Split('\n');
        DebugLog.Info($"playUpdateLines.Length{playLines.Length}");
        bool isHasPlayUpdate = IsHasPlayUpdate();
        VQ_DownloadHelper.TryParseUpdateToDataMap(playLines, 1, m_clientPlayResVersion, out playDataList);
        if (!isHasPlayUpdate)
        {
            Raise(OnFileVerifyStart, heard => heard());
            yield return InBackground(PrunePlayList);
        }
        SharePlayFiles(isHasPlayUpdate);
        foreach (int round in m_downFileMap.Keys.Order().ToArray()) CountRound(round);
        timing.OnWorkerEnd(true, 0, "");
    }

    private static FileMap MapOf(Dictionary<int, FileMap> maps, int round) => maps.TryGetValue(round, out FileMap? map) ? map : maps[round] = [];

    private static void Put(FileMap map, VQ_DownloadFileData data)
    {
        if (map.TryGetValue(data.name, out VQ_DownloadFileData? known)) known.CloneWith(data);
        else map.Add(data.name, data);
    }

    /// <summary>Runs on a worker thread while the routine waits frame by frame; an error there is logged and ends the wait too.</summary>
    private static IEnumerator InBackground(Action work)
    {
        bool done = false;
        VQ_LoomManager loom = VQ_LoomManager.GetInstance();
        loom.RunAsync(() =>
        {
            DebugLog.Guard(work);
            loom.QueueOnMainThread(() => done = true);
        });
        while (!done) yield return new WaitForEndOfFrame();
    }

    private void ShareUpdateFiles(List<VQ_DownloadFileData> dataList)
    {
        bool isNewPackage = GetIsNewPackage(), isFixRes = GetIsFixRes();
        DebugLog.Info($"dataList.Count  {dataList.Count}");
        string[] zipUpdateLines = m_updateCountMax > 1 && isNewPackage ? ReadRecord(dataPath + ZipRecord) : [];
        string otherScripts = (AppConst.IsX64 ? "lua/x86" : "lua/x64") + "/";
        foreach (var (i, data) in dataList.Index())
        {
            if (data.extersion == "stage3d" && data.name.Contains(otherScripts)) continue;
            Raise(OnCountSizeProcess, heard => heard(i, dataList.Count));
            if (data.md5 == (m_localFileMap.GetValueOrDefault(data.name)?.md5 ?? "")) continue;
            if (data.extersion == "zip" && CheckForZipUpdateIsHas(zipUpdateLines, data))
            {
                // Recorded as unpacked; a kill may have come before the archive itself was deleted.
                DebugLog.Guard(() => FileUtil.DeleteFile(PathOf(data.name)));
                continue;
            }
            MakeFolderFor(data);
            bool isFirst = m_updateCountMax == 1 || !isNewPackage || data.batch == 1 || data.extersion == "stage3d" || data.version >= 2 || m_isMoveTwoToOneDown || isFixRes;
            Put(MapOf(m_downFileMap, isFirst ? 1 : 2), data);
        }
    }

    /// <summary>A folder that cannot be made is told by the download.</summary>
    private void MakeFolderFor(VQ_DownloadFileData data) => DebugLog.Guard(() => FileUtil.CreateDirectory(Path.GetDirectoryName(PathOf(data.name))!));

    private void SharePlayFiles(bool isHasPlayUpdate)
    {
        string[] zipPlayUpdateLines = m_updateCountMax > 2 && !isHasPlayUpdate ? ReadRecord(dataPath + PlayZipRecord) : [];
        bool isFixRes = GetIsFixRes();
        foreach (VQ_DownloadFileData data in playDataList!)
        {
            if (m_localFileMap.ContainsKey(data.name) || (data.extersion == "zip" && CheckForZipPlayUpdateIsHas(zipPlayUpdateLines, data))) continue;
            if (m_updateCountMax <= 2) AddPlayFileDataToDownFileMap(1, data, isHasPlayUpdate);
            else AddPlayFileDataToDownFileMap(isHasPlayUpdate || isFixRes ? 1 : data.batch, data, isHasPlayUpdate);
        }
    }

    /// <summary>Finds a round's archives and adds up its bytes.</summary>
    private void CountRound(int round)
    {
        FileMap files = m_downFileMap[round], zips = MapOf(m_zipFileMap, round);
        foreach (VQ_DownloadFileData data in files.Values.Where(data => data.IsZipToUnpack)) Put(zips, data);
        long size = m_totalSizeMap[round] = files.Values.Sum(data => data.size);
        DebugLog.Info($"{round} Count = {files.Count}\n");
        DebugLog.Info($"{round} ZipCount = {zips.Count}\n");
        DebugLog.Info($"{round} totalSize = {GetFormatSizeString(size)} => {size}\n");
    }

    /// <summary>The lines of a play archive's own list; names that lead out of the data folder are left out.</summary>
    private IEnumerable<string[]> FilesOf(string zipName) =>
        m_playZipUpdateListTextDic[zipName].Split('\n').Where(line => line.Length > 0).Select(line => line.Split('|')).Where(fields => VQ_DownloadHelper.StaysInDataFolder(fields[0]));

    /// <summary>Takes archives off the play list whose files are all there. Worker thread.</summary>
    private void PrunePlayList()
    {
        for (int i = playDataList!.Count - 1; i >= 0; i--)
        {
            VQ_DownloadFileData zip = playDataList[i];
            if (zip.extersion != "zip" || !m_playZipUpdateListTextDic.ContainsKey(zip.name) || File.Exists(PathOf(zip.name))) continue;
            if (!FilesOf(zip.name).All(fields => File.Exists(PathOf(fields[0])) && (m_AllUpdateFileMap.ContainsKey(fields[0]) || CheckFileMD5orHashIsEqual(PathOf(fields[0]), fields)))) continue;
            DebugLog.Error($"移除边玩边下载{zip.name}，因为本地已经有里面全部文件，且MD5都相同");
            playDataList.RemoveAt(i);
        }
    }

    /// <param name="infos">The fields of a list's line.</param>
    public bool CheckFileMD5orHashIsEqual(string filePath, string[] infos)
    {
        if (!File.Exists(filePath)) return false;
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

    /// <summary>Puts a file that may arrive while the game is played into a round, unless an earlier round brings it or it is there.</summary>
    /// <param name="isHasPlayUpdate">All of the play list had come before.</param>
    public void AddPlayFileDataToDownFileMap(int updateTimes, VQ_DownloadFileData data, bool isHasPlayUpdate)
    {
        int round = m_updateCountMax >= 3 ? Math.Min(updateTimes, m_updateCountMax) : updateTimes;
        round = Math.Max(1, round);
        if (IsInRound(1, data) || IsInRound(2, data)) return;
        MakeFolderFor(data);
        if (!data.IsZipToUnpack && isHasPlayUpdate && File.Exists(PathOf(data.name))) return;
        if (data.extersion != "zip" && m_AllUpdateFileMap.ContainsKey(data.name)) return;
        if (data.IsZipToUnpack && CheckUpdatePlayDownZipFileLocalHas(data, isHasPlayUpdate))
        {
            DebugLog.Info(NeedsNoDownload(data, isHasPlayUpdate));
            return;
        }
        Put(MapOf(m_downFileMap, round), data);
    }

    private bool IsInRound(int round, VQ_DownloadFileData data) => m_downFileMap.GetValueOrDefault(round)?.ContainsKey(data.name) == true;

    private static string NeedsNoDownload(VQ_DownloadFileData zip, bool isHasPlayUpdate) =>
        $"这个{zip.name}Zip里的文件全都热更过了或者本地全已有且完成过边玩边下载(isHasPlayUpdate = {isHasPlayUpdate})，不用下载";

    public bool CheckUpdatePlayDownZipFileLocalHas(VQ_DownloadFileData data, bool isHasPlayUpdate)
    {
        if (!m_playZipUpdateListTextDic.ContainsKey(data.name)) return true;
        foreach (string name in FilesOf(data.name).Select(fields => fields[0]))
        {
            if (!File.Exists(PathOf(name)))
            {
                DebugLog.Info($"本地没有这个{data.name}Zip里的{name}文件");
                return false;
            }
            if (isHasPlayUpdate || m_AllUpdateFileMap.ContainsKey(name)) continue;
            DebugLog.Info($"本地有此文件，但是此版本没有热更过这个{data.name}Zip里的{name}文件，并且边玩边下载没有下载解压完成过");
            return false;
        }
        return true;
    }

    /// <summary>The archive was unpacked before, in round 1 of a new package.</summary>
    public bool CheckForZipUpdateIsHas(string[]? lines, VQ_DownloadFileData data) =>
        m_UpdateTimes == 1 && m_updateCountMax > 1 && IsRecorded(lines, data) && GetIsNewPackage();

    /// <summary>The archive was unpacked before, while the game was played.</summary>
    public bool CheckForZipPlayUpdateIsHas(string[]? lines, VQ_DownloadFileData data) => m_updateCountMax > 2 && IsRecorded(lines, data);

    private static bool IsRecorded(string[]? lines, VQ_DownloadFileData data) =>
        lines?.Any(line => line.Split('|') is [var name, var md5, ..] && name == data.name && md5.Trim() == data.md5) == true;

    /// <summary>Before a later round: takes out what has come since round 1.</summary>
    public void CheckUpdatePlayDownFileMap()
    {
        bool isHasPlayUpdate = IsHasPlayUpdate();
        if (m_UpdateTimes < 3 || !m_downFileMap.TryGetValue(m_UpdateTimes, out FileMap? files)) return;
        foreach (VQ_DownloadFileData data in files.Values.ToArray())
        {
            if (data.IsZipToUnpack)
            {
                if (!CheckUpdatePlayDownZipFileLocalHas(data, isHasPlayUpdate)) continue;
                DebugLog.Error(NeedsNoDownload(data, isHasPlayUpdate));
            }
            else if (data.extersion == "zip" || !(m_AllUpdateFileMap.ContainsKey(data.name) || (isHasPlayUpdate && File.Exists(PathOf(data.name))))) continue;
            files.Remove(data.name);
        }
        MapOf(m_zipFileMap, m_UpdateTimes).Clear();
        CountRound(m_UpdateTimes);
    }

    /// <summary>Brings everything that later rounds would bring into round 2; once in a run of the program.</summary>
    public void MovePlayDownFileToDownStage2()
    {
        if (m_isMovePlayDown) return;
        m_isMovePlayDown = true;
        VQ_BaseWorker timing = new();
        timing.OnWorkerBegin();
        if (playDataList is null || IsHasPlayUpdate()) return;
        for (int round = 3; round <= m_updateCountMax; round++)
        {
            MapOf(m_downFileMap, round).Clear();
            MapOf(m_zipFileMap, round).Clear();
        }
        string[] zipPlayUpdateLines = ReadRecord(dataPath + PlayZipRecord);
        foreach (VQ_DownloadFileData data in playDataList)
            if (!m_localFileMap.ContainsKey(data.name) && !CheckForZipPlayUpdateIsHas(zipPlayUpdateLines, data)) AddPlayFileDataToDownFileMap(2, data, false);
        foreach (int round in m_downFileMap.Keys.Order().ToArray()) CountRound(round);
        timing.OnWorkerEnd(true, 0, "");
    }

    /// <summary>Everything that may arrive while the game is played has come.</summary>
    public bool IsHasPlayUpdate()
    {
        bool isHasPlayUpdate = !isEnable || File.Exists(dataPath + PlayList);
        DebugLog.Info($"IsHasPlayUpdate = {isHasPlayUpdate}\n");
        return isHasPlayUpdate;
    }

    /// <summary>A round still has something to bring; 0 asks for the first two.</summary>
    public bool GetIsNeedUpdate(int updateTimes) => updateTimes switch
    {
        0 => GetIsNeedUpdate(1) || GetIsNeedUpdate(2),
        1 => m_downFileMap.GetValueOrDefault(1)?.Count > 0,
        > 1 => m_downFileMap.GetValueOrDefault(updateTimes)?.Count > 0 || m_zipFileMap.GetValueOrDefault(updateTimes)?.Count > 0,
        _ => false,
    };

    /// <summary>Asks the server whether there is something newer than what it offered at the start. Every failure is a no.</summary>
    public void CheckForNewUpdateVersion(Action<bool>? result) => GameSocket.GetInstance().HttpGet($"{m_serverConfigUrl}/Application.yaml", text =>
    {
        DebugLog.Info("CheckForNewUpdateVersion succeed");
        bool isNewer = false;
        try
        {
            VersionInfo? info = ConfigYaml.Parse<VersionInfo>(text);
            DebugLog.Info("解析完成");
            isNewer = serverResVersion < (VersionInfo.Platform(FindFinalUpDateRootPath(info, packageVersion), m_platformName)?.HotNumber ?? 0);
        }
        catch (Exception error) { DebugLog.Error(error); }
        result?.Invoke(isNewer);
    }, (_, _) => result?.Invoke(false), m_timeOut, true);

    /// <summary>None also for references that go in a circle.</summary>
    public static Version? FindFinalUpDateRootPath(VersionInfo? versionInfo, string packageVersion) =>
        versionInfo?.Find(versionInfo.FinalKey(packageVersion)) is { ReferenceName: null or "" } version ? version : null;
}
