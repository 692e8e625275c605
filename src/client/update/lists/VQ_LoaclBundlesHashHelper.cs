using VQ.IO;

namespace VQ.Manager;

/// <summary>
/// The content hashes of the installed asset archives, read from the newest matching list. They save the update from
/// computing the archives' MD5.
/// </summary>
public static partial class VQ_LoaclBundlesHashHelper
{
    private const string m_perfix = "BundleMessage";

    [PerHost]
    private static readonly Dictionary<string, VQ_DownloadFileData> m_downBundleHashMap = [];

    /// <summary>Returns "" for an archive that is not listed.</summary>
    public static string GetBundleHashStr(string bundleName) =>
        m_downBundleHashMap.GetValueOrDefault(bundleName)?.hash ?? "";

    /// <param name="OnFinish">Called exactly once, whether or not a list was found.</param>
    public static void LoadBundleMessageConfig(Action? OnFinish)
    {
        string name = GetBundlesMessageConfigName();
        if (name.Length == 0)
        {
            DebugLog.Error("GetBundlesMessageConfigName is Empty");
            OnFinish?.Invoke();
            return;
        }
        VQ_BinaryConfig
            .GetInstance()
            .LoadText(
                m_perfix,
                name,
                text =>
                {
                    string[] bundlesHashList = text.Split('\n');
                    DebugLog.Info($"bundlesHashList.Length = {bundlesHashList.Length}");
                    foreach (string line in bundlesHashList)
                    {
                        VQ_DownloadFileData data = new(line.Trim(), 0);
                        m_downBundleHashMap[data.name] = data;
                    }
                    OnFinish?.Invoke();
                },
                error =>
                {
                    DebugLog.Error("LoadBundlesHashConfig failure => \n" + error);
                    OnFinish?.Invoke();
                }
            );
    }

    public static string GetBundlesMessageConfigName()
    {
        string version = VQ_VersionManager
            .GetInstance()
            .GetRemoteRootPath(VQ_Config.GetInstance().GetValue("Version@PackageVersion") ?? "");
        string path = Util.DataPath + m_perfix;
        DebugLog.Error("UpdatePath " + path);
        List<DownDundleInfo> lists = FilterDownDundleInfoList(
            path,
            version,
            true,
            File.Exists(Util.DataPath + ListNames.PlayList)
        );
        if (lists.Count == 0)
        {
            path = FileAddress.Resolve(VQ_Base.GetStreamingAssetsFilePath(m_perfix));
            DebugLog.Error("AssetsPath " + path);
            lists = FilterDownDundleInfoList(path, version, false, false);
        }
        string name =
            lists.Count == 0 ? "" : lists.Aggregate((best, next) => Comparative(best, next) ? next : best).FileName;
        DebugLog.Error("GetBundlesMessageConfigName = " + name);
        return name;
    }

    /// <summary>
    /// Returns a folder's hash lists. In the update folder, those of the current version count only once its download
    /// is complete.
    /// </summary>
    public static List<DownDundleInfo> FilterDownDundleInfoList(
        string path,
        string version,
        bool isUpdatePath,
        bool hasUpdateFile
    )
    {
        List<DownDundleInfo> lists = [];
        if (!Directory.Exists(path))
        {
            DebugLog.Error("Directory.Exists(path) == false");
            return lists;
        }
        foreach (var (index, file) in Directory.GetFiles(path).Index())
        {
            DebugLog.Info($"filePaths {index} = > {file}");
            DownDundleInfo info = new(Path.GetFileName(file));
            if (!isUpdatePath || hasUpdateFile || info.Version != version)
                lists.Add(info);
        }
        return lists;
    }

    /// <summary>Returns true if the second list has the higher version.</summary>
    public static bool Comparative(DownDundleInfo oldInfo, DownDundleInfo nextInfo) =>
        Numbers(nextInfo).CompareTo(Numbers(oldInfo)) > 0;

    private static (int, int, int, int) Numbers(DownDundleInfo info) =>
        (info.VersionNum1, info.VersionNum2, info.VersionNum3, info.VersionNum4);
}
