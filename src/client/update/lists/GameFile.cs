using System.Globalization;
using System.IO.Compression;
using System.IO.Hashing;
using VQ.IO;

namespace VQ.Manager;

/// <summary>
/// A file of the game, and the list entry that brings it. The lists do not tell what is inside an archive, so the client
/// records that when it extracts one.
/// </summary>
/// <param name="Checksum">The file's MD5 or, for one from an archive, its CRC-32 in decimal.</param>
/// <param name="Source">The name of the entry: the file's own, or that of its archive.</param>
/// <param name="Version">The version of the entry.</param>
internal sealed record GameFile(string Name, long Size, string Checksum, string Source, int Version)
{
    private const int Md5Digits = 32;

    public static GameFile Of(VQ_DownloadFileData data) => new(data.name, data.size, data.md5, data.name, data.version);

    public bool HasContentOf(GameFile? other) => (Size, Checksum) == (other?.Size, other?.Checksum);

    /// <summary>Returns true if the file's size is right and, if asked for, its content.</summary>
    public bool IsAt(FileInfo file, bool checkContent) =>
        file.Exists && file.Length == Size && (!checkContent || ReadChecksum(file.FullName) == Checksum);

    /// <summary>Returns null for a file that cannot be read, as on a damaged disk.</summary>
    private string? ReadChecksum(string path)
    {
        try
        {
            if (Checksum.Length == Md5Digits)
                return Md5Checker.GetMD5(path);
            using FileStream file = File.OpenRead(path);
            Crc32 checksum = new();
            checksum.Append(file);
            return Text(checksum.GetCurrentHashAsUInt32());
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            DebugLog.Error(error);
            return null;
        }
    }

    /// <summary>Returns the recorded files. One that several archives hold is there several times.</summary>
    public static List<GameFile> Read(string dataPath)
    {
        List<GameFile> files = [];
        foreach (string line in FileUtil.ReadLines(dataPath + ListNames.UnpackedList))
            if (
                line.Split('|') is [var name, var size, var checksum, var source, var version]
                && long.TryParse(size, CultureInfo.InvariantCulture, out long bytes)
                && int.TryParse(version, CultureInfo.InvariantCulture, out int number)
            )
                files.Add(new(name, bytes, checksum, source, number));
        return files;
    }

    public static void Write(string dataPath, IEnumerable<GameFile> files) =>
        WholeFile.Write(
            dataPath + ListNames.UnpackedList,
            string.Concat(
                files.Select(file => $"{file.Name}|{file.Size}|{file.Checksum}|{file.Source}|{file.Version}\n")
            )
        );

    /// <summary>Records what is inside archives. Call this before the first of their files is extracted.</summary>
    public static void Record(string dataPath, VQ_DownloadFileData[] zips)
    {
        List<GameFile> files = Read(dataPath);
        files.RemoveAll(file => Array.Exists(zips, zip => (zip.name, zip.version) == (file.Source, file.Version)));
        foreach (VQ_DownloadFileData zip in zips)
            DebugLog.Guard(() =>
            {
                using ZipArchive archive = ZipFolder.Open(File.OpenRead(dataPath + zip.name.Trim()));
                foreach (ZipFolder.Entry entry in ZipFolder.Entries(archive, dataPath).Where(entry => !entry.IsFolder))
                    files.Add(new(entry.Name, entry.Source.Length, Text(entry.Source.Crc32), zip.name, zip.version));
            });
        Write(dataPath, files);
        WholeFile.Flush(dataPath);
    }

    private static string Text(uint checksum) => checksum.ToString(CultureInfo.InvariantCulture);
}
