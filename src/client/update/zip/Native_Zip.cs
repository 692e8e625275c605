using System.IO.Compression;
using VQ.IO;

/// <summary>
/// Extracts and creates zip files, and holds the update's extraction settings. Methods return 1 for success and a
/// negative number for failure.
/// </summary>
public static partial class Native_Zip
{
    internal const int Success = 1;
    internal const int Failure = -1;

    /// <summary>
    /// How many zip files are extracted in parallel: in a group that overwrites files, and in one that keeps them.
    /// </summary>
    [PerHost]
    public static int commonThreadCount { get; set; } = 8;

    [PerHost]
    public static int lowConsumeThreadCount { get; set; } = 1;

    /// <summary>Groups above this version overwrite existing files.</summary>
    [PerHost]
    public static int OverwriteVersion { get; set; }

    /// <param name="succeed">
    /// Called with the path of each written file or, if all files are extracted, once for the whole archive.
    /// </param>
    /// <param name="allUpdateFlieList">
    /// Files that were downloaded individually. A non-overwriting extraction leaves them unchanged.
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

    /// <summary>Extracts only the files that do not exist yet.</summary>
    public static int UnZipNotOverwrite(string zipFileName, string outBaseDir, Action<string>? succeed) =>
        Unpack(zipFileName, outBaseDir, entry => !entry.IsKept(null), succeed, "extract");

    public static int UnZipExcludeAllUpdateFiles(
        string zipFileName,
        string outBaseDir,
        ICollection<string> allUpdateFlieList,
        Action<string>? succeed
    ) => Unpack(zipFileName, outBaseDir, entry => !entry.IsKept(allUpdateFlieList), succeed, "extract");

    /// <summary>Succeeds even if no entry is selected, because all the files are then present.</summary>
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

    /// <summary>
    /// Zips files under their paths relative to a folder, and replaces the array's items with the full paths.
    /// </summary>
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
