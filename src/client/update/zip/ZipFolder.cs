using System.IO.Compression;
using System.Text;
using VQ.Manager;

namespace VQ.IO;

/// <summary>
/// Extracts archives into a folder. Entry names are UTF-8, with either kind of slash. An archive with an entry that
/// escapes the folder is rejected before anything is written.
/// </summary>
internal static class ZipFolder
{
    public sealed record Entry(ZipArchiveEntry Source, string Name, string Path)
    {
        public bool IsFolder => Name.EndsWith('/');

        /// <summary>
        /// Returns true if what exists must be kept: any file if there is no list, or else a listed one. It may also have
        /// taken the place of one of the entry's folders, or be inside a folder of the entry's name.
        /// </summary>
        public bool IsKept(ICollection<string>? names)
        {
            if (names is null)
                return File.Exists(Path);
            if (Directory.Exists(Path))
                return !IsFolder && names.Any(name => name.StartsWith(Name + "/", StringComparison.Ordinal));
            return FileUtil.FindFile(Path.TrimEnd('/')) is { } file
                && names.Contains(Name.TrimEnd('/')[..^(Path.TrimEnd('/').Length - file.Length)]);
        }
    }

    public static ZipArchive Open(Stream stream) => new(stream, ZipArchiveMode.Read, false, Encoding.UTF8);

    public static List<Entry> Entries(ZipArchive archive, string folder)
    {
        string root = Path.TrimEndingDirectorySeparator(Path.GetFullPath(folder));
        List<Entry> entries = new(archive.Entries.Count);
        foreach (ZipArchiveEntry source in archive.Entries)
        {
            string name = source.FullName.Replace('\\', '/');
            // An entry that names the folder itself would put its temporary file outside the folder.
            if (FileAddress.Within(root, name) is not { } path || (path == root && !name.EndsWith('/')))
                throw new InvalidDataException($"The entry \"{name}\" leads out of the folder.");
            entries.Add(new(source, name, path));
        }
        return entries;
    }

    /// <param name="mark">
    /// Part of the temporary files' names, so that parallel extractions of the same entry do not collide.
    /// </param>
    /// <param name="done">Called with each written file.</param>
    public static void Write(IEnumerable<Entry> entries, string mark, Action<Entry>? done = null)
    {
        HashSet<string> folders = [];
        foreach (Entry entry in entries)
        {
            string folder = entry.IsFolder ? entry.Path : Path.GetDirectoryName(entry.Path)!;
            if (folders.Add(folder))
                FileUtil.CreateFolderFor(folder + "/");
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
            FileUtil.Replace(entry.Path, beside);
        }
        catch
        {
            File.Delete(beside);
            throw;
        }
    }
}
