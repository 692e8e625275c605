using System.IO.Compression;
using System.Text;
using VQ.Manager;

namespace VQ.IO;

// Creates zip files and extracts them to disk. These methods are for tools; the game only extracts updates.
public static partial class VQ_Zip
{
    /// <summary>The method numbers of the zip format. Only the first two can be written.</summary>
    public enum CompressionMethodE
    {
        Stored = 0,
        Deflated = 8,
        Deflate64 = 9,
        BZip2 = 11,
        WinZipAES = 99,
    }

    /// <summary>A fixed time stamp makes archives reproducible.</summary>
    private static readonly DateTimeOffset EntryTime = new(1980, 1, 1, 0, 0, 0, TimeSpan.Zero);

    /// <summary>Zips files under their paths relative to a folder.</summary>
    /// <param name="zipLevel">0 to 9.</param>
    public static void Zip(
        string dstFileName,
        string parentDir,
        IEnumerable<string> filenames,
        int zipLevel,
        CompressionMethodE compressionMethodE = CompressionMethodE.Deflated
    )
    {
        if (compressionMethodE is not (CompressionMethodE.Stored or CompressionMethodE.Deflated))
            throw new NotSupportedException($"{compressionMethodE} archives cannot be written.");
        string above = VQ_Path.NormalizePathLinux(parentDir) + "/";
        Pack(
            dstFileName,
            filenames.Select(file => (file, VQ_Path.NormalizePathLinux(file).Replace(above, ""))),
            compressionMethodE == CompressionMethodE.Stored ? 0 : zipLevel
        );
    }

    internal static void Pack(string dstFileName, IEnumerable<(string File, string Name)> files, int zipLevel)
    {
        Directory.CreateDirectory(Path.GetDirectoryName(Path.GetFullPath(dstFileName))!);
        string beside = dstFileName + ".new";
        CompressionLevel level = zipLevel switch
        {
            <= 0 => CompressionLevel.NoCompression,
            < 4 => CompressionLevel.Fastest,
            < 9 => CompressionLevel.Optimal,
            _ => CompressionLevel.SmallestSize,
        };
        using (ZipArchive archive = new(File.Create(beside), ZipArchiveMode.Create, false, Encoding.UTF8))
            foreach (var (file, name) in files)
            {
                ZipArchiveEntry entry = archive.CreateEntry(name, level);
                entry.LastWriteTime = EntryTime;
                using Stream from = File.OpenRead(file);
                using Stream to = entry.Open();
                from.CopyTo(to);
            }
        File.Move(beside, dstFileName, true);
    }

    /// <param name="finish">Called on the worker thread with the archive's path.</param>
    public static void AsyncZip(
        string dstFileName,
        string parentDir,
        IEnumerable<string> filenames,
        int zipLevel,
        CompressionMethodE compressionMethodE,
        Action<string>? finish
    ) =>
        Task.Run(() =>
            DebugLog.Guard(() =>
            {
                Zip(dstFileName, parentDir, filenames, zipLevel, compressionMethodE);
                finish?.Invoke(dstFileName);
            })
        );

    /// <summary>
    /// Splits the files over as many archives as the size limit requires. A file above the limit gets an archive of its
    /// own.
    /// </summary>
    /// <returns>The archives' names. They may not have been written yet.</returns>
    public static string[] Zip(
        string dstFileName,
        string parentDir,
        string[] filenames,
        long maxSize,
        int zipLevel,
        CompressionMethodE compressionMethodE
    )
    {
        List<string> archives = [];
        List<string> group = [];
        string start =
            $"{VQ_Path.GetDirectoryName(VQ_Path.NormalizePathLinux(dstFileName))}/{Path.GetFileNameWithoutExtension(dstFileName)}";
        long sum = 0;
        foreach (string file in filenames)
        {
            long size = new FileInfo(file).Length;
            sum += size;
            if (sum > maxSize && group.Count > 0)
            {
                Close();
                sum = size;
            }
            group.Add(file);
            if (sum > maxSize)
                Close();
        }
        if (group.Count > 0)
            Close();
        return [.. archives];

        void Close()
        {
            string archive = $"{start}_{archives.Count}_{sum / 1024f / 1024f}.zip";
            archives.Add(archive);
            AsyncZip(
                archive,
                parentDir,
                group.ToArray(),
                zipLevel,
                compressionMethodE,
                name => DebugLog.Error("完成| " + name)
            );
            group.Clear();
            sum = 0;
        }
    }

    /// <summary>Extracts an archive, overwriting existing files.</summary>
    public static void UnZip(string zipFileName, string outBaseDir, Action<string>? succeed, Action<string>? fail)
    {
        try
        {
            using FileStream file = File.OpenRead(zipFileName);
            UnZip(file, outBaseDir, succeed, true, null);
        }
        catch (Exception error)
        {
            DebugLog.Error("Zip " + error.Message);
            throw;
        }
    }

    /// <param name="call">Called with the name of each written entry.</param>
    /// <param name="allUpdateFlieList">Even when not overwriting, files that are not in this list are replaced.</param>
    public static void UnZip(
        Stream zipInputStream,
        string outBaseDir,
        Action<string>? call,
        bool overwrite,
        ICollection<string>? allUpdateFlieList
    )
    {
        Directory.CreateDirectory(outBaseDir);
        using ZipArchive archive = ZipFolder.Open(zipInputStream);
        ZipFolder.Write(
            ZipFolder.Entries(archive, outBaseDir).Where(entry => overwrite || !entry.IsKept(allUpdateFlieList)),
            "zip",
            entry => call?.Invoke(entry.Name)
        );
    }

    public static void UnZip(byte[] zipBuffer, string outBaseDir, Action<string>? call) =>
        UnZip(new MemoryStream(zipBuffer), outBaseDir, call, true, null);

    /// <param name="call">Called on the main thread at the end.</param>
    public static void AsyncUnZip(byte[] zipBuffer, string outBaseDir, Action? call) =>
        VQ_LoomManager
            .GetInstance()
            .RunAsync(() =>
            {
                lock (zipBuffer)
                    UnZip(zipBuffer, outBaseDir, null);
                if (call is not null)
                    VQ_LoomManager.GetInstance().QueueOnMainThread(call);
            });
}
