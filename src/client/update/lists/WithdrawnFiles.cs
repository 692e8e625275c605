namespace VQ.Manager;

/// <summary>
/// Keeps what had arrived of an update that the server no longer offers, as partial downloads in a folder of their own.
/// The server's answer may have come from an old cache, and the next one may offer the update again.
/// </summary>
internal static class WithdrawnFiles
{
    private const string Folder = "withdrawn";

    /// <summary>No cache is as old as this.</summary>
    private static readonly TimeSpan Longest = TimeSpan.FromDays(1);

    /// <summary>Takes a file, or the part of it that has arrived, out of the game.</summary>
    public static void Take(string dataPath, VQ_DownloadFileData data)
    {
        VQ_DownloadFile file = FileIn(dataPath, data);
        VQ_DownloadFile kept = FileIn(dataPath + Folder, data);
        bool hasArrived = file.CheckMD5();
        try
        {
            if (hasArrived || IsUnderWay(file))
                Move(hasArrived ? file.DownloadFileName : file.DownloadFileTempFileName, kept);
        }
        finally
        {
            // On a full disk nothing can be kept, but the game must not read it either.
            if (hasArrived)
                FileUtil.DeleteFile(file.DownloadFileName);
            FileUtil.DeleteFile(file.DownloadFileTempFileName);
            FileUtil.DeleteFile(file.DownloadFileVersionFileName); // after a power cut it may be there alone
        }
    }

    public static bool Exist(string dataPath) => Directory.Exists(dataPath + Folder);

    /// <summary>Returns the files that are wanted again. The update completes and verifies them as its own.</summary>
    public static void GiveBack(string dataPath, IEnumerable<VQ_DownloadFileData> wanted)
    {
        foreach (VQ_DownloadFileData data in wanted)
        {
            VQ_DownloadFile file = FileIn(dataPath, data);
            VQ_DownloadFile kept = FileIn(dataPath + Folder, data);
            if (!IsUnderWay(kept) || IsUnderWay(file))
                continue;
            Move(kept.DownloadFileTempFileName, file);
            FileUtil.DeleteFile(kept.DownloadFileVersionFileName);
        }
    }

    /// <summary>Deletes what nobody has wanted for a day.</summary>
    public static void Expire(string dataPath)
    {
        if (Exist(dataPath) && DateTime.UtcNow - Directory.GetCreationTimeUtc(dataPath + Folder) > Longest)
            Delete(dataPath);
    }

    public static void Delete(string dataPath) => Directory.Delete(dataPath + Folder, true);

    private static VQ_DownloadFile FileIn(string folder, VQ_DownloadFileData data) =>
        new(new VQ_DonwloadInfo { SaveRootPath = Path.TrimEndingDirectorySeparator(folder) }.Describe(data, "", ""));

    private static bool IsUnderWay(VQ_DownloadFile file) =>
        File.Exists(file.DownloadFileTempFileName) && file.CheckVersion();

    private static void Move(string from, VQ_DownloadFile to)
    {
        FileUtil.CreateFolderFor(to.DownloadFileTempFileName);
        to.WriteVersion();
        File.Move(from, to.DownloadFileTempFileName, true);
    }
}
