using System.Globalization;

namespace VQ.Manager;

/// <summary>
/// Parses file lists, given as lines without line breaks. The newest block comes first, so lists are read backwards and
/// newer entries replace older ones. Entries whose name escapes the data folder are skipped.
/// </summary>
public static class VQ_DownloadHelper
{
    /// <summary>
    /// The newest entry of each name, among those newer than <paramref name="minVersion"/>. When an update turns a file
    /// into a folder, or the reverse, the older entries are left out.
    /// </summary>
    /// <param name="Progress">Called with the version of each block that is reached.</param>
    public static bool TryParseUpdateToDataMap(
        IReadOnlyList<string> strs,
        int startVersion,
        int minVersion,
        out List<VQ_DownloadFileData> dataList,
        Action<int>? Progress = null
    )
    {
        Dictionary<string, VQ_DownloadFileData> known = [];
        dataList = [];
        foreach (var (line, name, version) in Walk(strs, startVersion, Progress))
        {
            if (minVersion >= version)
                continue;
            if (known.TryGetValue(name, out VQ_DownloadFileData? data))
                data.CloneWith(line, version);
            else
            {
                known.Add(name, data = new(line, version));
                dataList.Add(data);
            }
        }
        if (FindReplaced(known, data => data.version) is { Count: > 0 } replaced)
            dataList.RemoveAll(replaced.Contains);
        return strs.Count > 0;
    }

    /// <summary>Returns the files that a newer file turns into a folder, and those in folders that it takes the place of.</summary>
    internal static HashSet<T> FindReplaced<T>(Dictionary<string, T> files, Func<T, int> versionOf)
    {
        HashSet<T> replaced = [];
        foreach (var (path, file) in files)
        foreach (string name in FoldersOf(path))
            if (files.TryGetValue(name, out T? folder))
                replaced.Add(versionOf(folder) > versionOf(file) ? file : folder);
        return replaced;
    }

    /// <summary>Returns the folders that a file lies in, as "Maps/south" and "Maps".</summary>
    private static IEnumerable<string> FoldersOf(string name)
    {
        for (int cut = name.LastIndexOf('/'); cut > 0; cut = name.LastIndexOf('/', cut - 1))
            yield return name[..cut];
    }

    /// <summary>
    /// Lists the zip files to extract, oldest first. One that several blocks name is listed several times.
    /// </summary>
    public static bool TryParseUpdateToZipDataList(
        IReadOnlyList<string> strs,
        out List<VQ_DownloadFileData> zipdataList
    )
    {
        zipdataList = [];
        foreach (var (line, _, version) in Walk(strs, 1))
        {
            VQ_DownloadFileData data = new(line, version);
            if (!data.IsZipToUnpack)
                continue;
            zipdataList.Add(data);
            DebugLog.Info($"zipCloneWith => Version {version}\n {line}\n");
        }
        return strs.Count > 0;
    }

    /// <summary>Like <see cref="TryParseUpdateToDataMap"/>, but returns download tasks.</summary>
    public static bool TryParseUpdateToDownDataMap(
        IReadOnlyList<string> strs,
        int startVersion,
        int minVersion,
        string packageVersion,
        string platformName,
        out List<VQ_DonwloadInfo> dataList
    )
    {
        Dictionary<string, VQ_DonwloadInfo> known = [];
        dataList = [];
        foreach (var (line, name, version) in Walk(strs, startVersion))
        {
            if (minVersion >= version)
                continue;
            if (known.TryGetValue(name, out VQ_DonwloadInfo? info))
                DebugLog.Info($"CloneWith => Version {version}\n {line}\n");
            else
            {
                known.Add(name, info = new());
                dataList.Add(info);
            }
            info.Describe(new VQ_DownloadFileData(line, version), packageVersion, platformName);
        }
        return strs.Count > 0;
    }

    public static bool TryParseDataMapToLuaNameList(
        IReadOnlyDictionary<string, VQ_DownloadFileData> dataMap,
        out List<string> luaNameList
    )
    {
        luaNameList = [.. dataMap.Values.Where(data => data.extersion == "stage3d").Select(data => data.name)];
        return dataMap.Count > 0;
    }

    /// <summary>Logs an error and returns false if the name escapes the data folder or is the folder itself.</summary>
    public static bool StaysInDataFolder(string name)
    {
        // No listed name contains "|", so none can leave this stand-in folder and re-enter it by name.
        const string folder = "/|";
        if (FileAddress.Within(folder, name.Trim()) is { } path && path != folder)
            return true;
        DebugLog.Error($"\"{name}\" leads out of the data folder and is left out.");
        return false;
    }

    /// <summary>Entries belong to the version after that of the header below them.</summary>
    private static IEnumerable<(string Line, string Name, int Version)> Walk(
        IReadOnlyList<string> lines,
        int version,
        Action<int>? progress = null
    )
    {
        for (int i = lines.Count - 1; i >= 0; i--)
        {
            string line = lines[i];
            if (line.Length == 0)
                continue;
            if (line.StartsWith(VQ_DownloadFileData.VersionMark, StringComparison.Ordinal))
            {
                version = VersionOf(line) + 1;
                progress?.Invoke(version);
                continue;
            }
            int end = line.IndexOf('|');
            string name = end < 0 ? line : line[..end];
            if (StaysInDataFolder(name))
                yield return (line, name, version);
        }
    }

    /// <summary>Returns the number after a header's last dot, or 0 if that is not a number.</summary>
    internal static int VersionOf(string header) =>
        int.TryParse(header.AsSpan(header.LastIndexOf('.') + 1), CultureInfo.InvariantCulture, out int number)
            ? number
            : 0;
}
