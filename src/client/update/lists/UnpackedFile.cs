using System.Globalization;
using System.IO.Compression;
using System.IO.Hashing;
using VQ.IO;

namespace VQ.Manager;

/// <summary>
/// A file that was extracted from an archive. The lists name only the archive, so the client keeps a list of its own: it
/// tells which archive to fetch again when a file is lost.
/// </summary>
/// <param name="Zip">The name of the archive.</param>
/// <param name="Version">The version of the archive's list entry.</param>
internal sealed record UnpackedFile(string Name, long Size, uint Checksum, string Zip, int Version)
{
    /// <summary>Returns true if the file's size is right and, if asked for, its content.</summary>
    public bool IsAt(FileInfo file, bool checkContent) =>
        file.Exists
        && file.Length == Size
        && (!checkContent || Crc32.HashToUInt32(File.ReadAllBytes(file.FullName)) == Checksum);

    public static List<UnpackedFile> Read(string dataPath)
    {
        List<UnpackedFile> files = [];
        foreach (string line in FileUtil.ReadLines(dataPath + ListNames.UnpackedList))
            if (
                line.Split('|') is [var name, var size, var checksum, var zip, var version]
                && long.TryParse(size, CultureInfo.InvariantCulture, out long bytes)
                && uint.TryParse(checksum, CultureInfo.InvariantCulture, out uint crc)
                && int.TryParse(version, CultureInfo.InvariantCulture, out int number)
            )
                files.Add(new(name, bytes, crc, zip, number));
        return files;
    }

    /// <summary>Adds the files of archives that have just been extracted and still exist.</summary>
    public static void Record(string dataPath, IEnumerable<VQ_DownloadFileData> zips)
    {
        Dictionary<string, UnpackedFile> files = Read(dataPath).ToDictionary(file => file.Name);
        foreach (VQ_DownloadFileData zip in zips)
        {
            foreach (UnpackedFile old in files.Values.Where(file => file.Zip == zip.name).ToArray())
                files.Remove(old.Name);
            using ZipArchive archive = ZipFolder.Open(File.OpenRead(dataPath + zip.name.Trim()));
            foreach (ZipArchiveEntry entry in archive.Entries)
            {
                string name = entry.FullName.Replace('\\', '/');
                UnpackedFile file = new(name, entry.Length, entry.Crc32, zip.name, zip.version);
                // The extraction keeps some files that came from elsewhere.
                if (!name.EndsWith('/') && file.IsAt(new(dataPath + name), checkContent: false))
                    files[name] = file;
            }
        }
        WholeFile.Write(
            dataPath + ListNames.UnpackedList,
            string.Concat(
                files.Values.Select(file => $"{file.Name}|{file.Size}|{file.Checksum}|{file.Zip}|{file.Version}\n")
            )
        );
    }
}
