using System.IO.Compression;
using VQ.IO;

/// <summary>
/// Unpacks and packs whole archives, and the settings that say how the update does it. 1 is success, anything below 0 a
/// failure.
/// </summary>
public static partial class Native_Zip
{
    internal const int Success = 1;
    internal const int Failure = -1;

    /// <summary>Archives unpacked at once in a group that overwrites, and in one that spares.</summary>
    [PerHost]
    public static int commonThreadCount { get; set; } = 8;

    [PerHost]
    public static int lowConsumeThreadCount { get; set; } = 1;

    /// <summary>Groups above this version overwrite what is there.</summary>
    [PerHost]
    public static int OverwriteVersion { get; set; }

    /// <param name="succeed">
    /// Gets the path of each file that was written or, when all are, one name for the whole.
    /// </param>
    /// <param name="allUpdateFlieList">
    /// Files that came by themselves; an archive that spares leaves them as they are.
    /// </param>
    public static int UnZip(
        string zipFileName,
        string outBaseDir,
        Action<string>? succeed,
        bool overwrite,
        ICollection<string>? allUpdateFlieList
    )
    {
        if (!overwrite && allUpdateFlieList is null)
            return UnZipNotOverwrite(zipFileName, outBaseDir, succeed);
        if (!overwrite)
            return UnZipExcludeAllUpdateFiles(zipFileName, outBaseDir, allUpdateFlieList!, succeed);
        int code = Unpack(zipFileName, outBaseDir, _ => true, null, "UnZip");
        if (code == Success)
            succeed?.Invoke($"{outBaseDir}/{Path.GetFileNameWithoutExtension(zipFileName)}");
        return code;
    }

    /// <summary>Only what is missing.</summary>
    public static int UnZipNotOverwrite(string zipFileName, string outBaseDir, Action<string>? succeed) =>
        Unpack(zipFileName, outBaseDir, entry => !entry.IsSpared(null), succeed, "extract");

    public static int UnZipExcludeAllUpdateFiles(
        string zipFileName,
        string outBaseDir,
        ICollection<string> allUpdateFlieList,
        Action<string>? succeed
    ) => Unpack(zipFileName, outBaseDir, entry => !entry.IsSpared(allUpdateFlieList), succeed, "extract");

    /// <summary>An archive of which nothing is chosen is a success too: all its files are there.</summary>
    private static int Unpack(
        string zipFileName,
        string outBaseDir,
        Predicate<ZipFolder.Entry> choose,
        Action<string>? succeed,
        string what
    )
    {
        try
        {
            using ZipArchive archive = ZipFolder.Open(
                new FileStream(zipFileName, FileMode.Open, FileAccess.Read, FileShare.Read, 65536)
            );
            Directory.CreateDirectory(outBaseDir);
            List<ZipFolder.Entry> chosen = ZipFolder.Entries(archive, outBaseDir).FindAll(choose);
            ZipFolder.Write(chosen, Path.GetFileNameWithoutExtension(zipFileName));
            foreach (ZipFolder.Entry entry in chosen)
                succeed?.Invoke($"{outBaseDir}/{entry.Name}");
            return Success;
        }
        catch (Exception error)
            when (error is IOException or InvalidDataException or UnauthorizedAccessException or NotSupportedException)
        {
            DebugLog.Error($"{what} file error, file: {zipFileName} ---- error code: {Failure} {error.Message}");
            return Failure;
        }
    }

    /// <summary>Packs files under their paths below a folder, and completes the paths in the array.</summary>
    public static int ZipFileList(string dstFileName, string parentDir, string[] fileNames, int zipLevel)
    {
        string[] names = [.. fileNames.Select(file => file.Replace(parentDir + "/", ""))];
        for (int i = 0; i < names.Length; i++)
            fileNames[i] = $"{parentDir}/{names[i]}";
        return ZipFileList(dstFileName, fileNames, names, zipLevel);
    }

    public static int ZipFileList(string dstFileName, string[] inFilePaths, string[] filenames, int zipLevel) =>
        Pack(dstFileName, inFilePaths.Zip(filenames), zipLevel, "--- Error code");

    public static int ZipDir(string dstFileName, string srcFileDir, int level) =>
        Pack(dstFileName, FilesBelow(srcFileDir), level, "---- error code");

    private static IEnumerable<(string File, string Name)> FilesBelow(string folder)
    {
        foreach (
            string file in Directory
                .EnumerateFiles(folder, "*", SearchOption.AllDirectories)
                .Order(StringComparer.Ordinal)
        )
            yield return (file, Path.GetRelativePath(folder, file));
    }

    private static int Pack(string dstFileName, IEnumerable<(string File, string Name)> files, int level, string what)
    {
        try
        {
            VQ_Zip.Pack(dstFileName, files, level);
            return Success;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            DebugLog.Error($"Zip file error, dstFile: {dstFileName} {what}: {Failure}");
            return Failure;
        }
    }
}
