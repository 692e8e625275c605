using System.IO.Compression;
using System.Text;

namespace VQ.IO;

/// <summary>
/// Unpacks archives below a folder. Entry names are UTF-8, with either kind of slash. An archive with an entry that
/// leads out of the folder is an error before anything of it is written.
/// </summary>
internal static class ZipFolder
{
    public sealed record Entry(ZipArchiveEntry Source, string Name, string Path)
    {
        public bool IsFolder => Name.EndsWith('/');

        /// <summary>The file is there and stays: any file without a list, else one that the list names.</summary>
        public bool IsSpared(ICollection<string>? names) => names?.Contains(Name) != false && File.Exists(Path);
    }

    public static ZipArchive Open(Stream stream) => new(stream, ZipArchiveMode.Read, false, Encoding.UTF8);

    public static List<Entry> Entries(ZipArchive archive, string folder)
    {
        string root = Path.TrimEndingDirectorySeparator(Path.GetFullPath(folder));
        List<Entry> entries = new(archive.Entries.Count);
        foreach (ZipArchiveEntry source in archive.Entries)
        {
            string name = source.FullName.Replace('\\', '/');
            // A file that is the folder itself would be written beside it.
            if (FileAddress.Within(root, name) is not { } path || (path == root && !name.EndsWith('/')))
                throw new InvalidDataException($"The entry \"{name}\" leads out of the folder.");
            entries.Add(new(source, name, path));
        }
        return entries;
    }

    /// <param name="mark">
    /// Names the half-written files, so that archives with the same entry do not meet while several are unpacked.
    /// </param>
    /// <param name="done">Gets each file that was written.</param>
    public static void Write(IEnumerable<Entry> entries, string mark, Action<Entry>? done = null)
    {
        HashSet<string> folders = [];
        foreach (Entry entry in entries)
        {
            string folder = entry.IsFolder ? entry.Path : Path.GetDirectoryName(entry.Path)!;
            if (folders.Add(folder))
                Directory.CreateDirectory(folder);
            if (entry.IsFolder)
                continue;
            Write(entry, $"{entry.Path}.{mark}.new");
            done?.Invoke(entry);
        }
    }

    private static void Write(Entry entry, string beside)
    {
        try
        {
            using (Stream from = entry.Source.Open())
            using (FileStream to = new(beside, FileMode.Create, FileAccess.Write, FileShare.None, 0))
                from.CopyTo(to);
            File.Move(beside, entry.Path, true);
        }
        catch
        {
            File.Delete(beside);
            throw;
        }
    }
}
