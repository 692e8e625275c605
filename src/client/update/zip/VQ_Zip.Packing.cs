using System.IO.Compression;
using System.Text;
using VQ.Manager;

namespace VQ.IO;

// Packing, and unpacking to files. The game itself only unpacks for its update; tools use these.
public static partial class VQ_Zip
{
    /// <summary>As archives number them. Only the first two can be written.</summary>
    public enum CompressionMethodE
    {
        Stored = 0,
        Deflated = 8,
        Deflate64 = 9,
        BZip2 = 11,
        WinZipAES = 99,
    }

    /// <summary>The same content gives the same archive, whenever it is packed.</summary>
    private static readonly DateTimeOffset EntryTime = new(1980, 1, 1, 0, 0, 0, TimeSpan.Zero);

    /// <summary>Packs files under their paths below a folder.</summary>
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

    /// <param name="finish">Gets the archive's path on the worker's thread.</param>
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
    /// Packs into as many archives as it takes for none to hold more than so many bytes, unless one file alone has
    /// more.
    /// </summary>
    /// <returns>Their names, before they are written.</returns>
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

    /// <summary>Overwrites what is there.</summary>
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

    /// <param name="call">Gets the name of each entry that was written.</param>
    /// <param name="allUpdateFlieList">
    /// Without overwriting, files that it does not name are replaced all the same.
    /// </param>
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
            ZipFolder.Entries(archive, outBaseDir).Where(entry => overwrite || !entry.IsSpared(allUpdateFlieList)),
            "zip",
            entry => call?.Invoke(entry.Name)
        );
    }

    public static void UnZip(byte[] zipBuffer, string outBaseDir, Action<string>? call) =>
        UnZip(new MemoryStream(zipBuffer), outBaseDir, call, true, null);

    /// <param name="call">Comes at the end, on the main thread.</param>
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
