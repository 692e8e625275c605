using System.IO.Compression;
using System.Security.Cryptography;

namespace Storm;

/// <summary>
/// What a client of an update must have on its disk, worked out from what the server publishes: of each name the newest
/// file, whether it is listed itself or comes in an archive.
/// </summary>
internal sealed class ListedFiles
{
    private sealed record Listed(int Update, string Md5, string Source);

    private readonly SortedDictionary<string, Listed> files = new(StringComparer.Ordinal);
    private readonly string package;

    /// <param name="package">A file that equals the packaged one need not be downloaded.</param>
    public ListedFiles(string server, int update, string package)
    {
        this.package = package;
        if (update == 0)
            return; // only the package counts, and the game tells whether it runs the package's scripts
        string root = $"{server}/{Publication.Root}";
        Read(root, File.ReadAllLines($"{root}/1/SubUpdate.txt"), 0);
        Read(root, File.ReadAllLines($"{root}/{update}/update.txt"), update);
        // A newer file where an older folder was, or the reverse, takes its place.
        var all = files.ToArray();
        foreach (var (name, listed) in all)
            if (all.Any(other => other.Value.Update > listed.Update && Collide(other.Key, name)))
                files.Remove(name);
    }

    /// <summary>Whether one is a folder that the other lies in.</summary>
    public static bool Collide(string a, string b) => a.StartsWith(b + "/") || b.StartsWith(a + "/");

    /// <param name="newest">The update of the first block; 0 for files that come while the game runs.</param>
    private void Read(string root, string[] lines, int newest)
    {
        int update = newest;
        foreach (string line in lines)
        {
            if (line.StartsWith("#version"))
            {
                update = newest == 0 ? 0 : int.Parse(line[(line.LastIndexOf('.') + 1)..]);
                continue;
            }
            if (line.Split('|') is not [var name, var md5, _, _, var kind, ..])
                continue;
            if (kind != "zip")
                Take(name, new(update, md5, Source(update)));
            else
                ReadArchive($"{root}/{Math.Max(1, update)}/{name}", update);
        }
    }

    private void ReadArchive(string path, int update)
    {
        using ZipArchive archive = ZipFile.OpenRead(path);
        foreach (ZipArchiveEntry entry in archive.Entries)
        {
            using Stream content = entry.Open();
            string md5 = Convert.ToHexStringLower(MD5.HashData(content));
            Take(entry.FullName, new(update, md5, $"{Path.GetFileName(path)} of {Source(update)}"));
        }
    }

    private static string Source(int update) => update == 0 ? "the in-game list" : $"update {update}";

    private void Take(string name, Listed listed)
    {
        if (!files.TryGetValue(name, out Listed? known) || known.Update < listed.Update)
            files[name] = listed;
    }

    /// <summary>Compares a data folder with the lists, and gives a line for each difference.</summary>
    public IEnumerable<string> Compare(string data)
    {
        foreach (var (name, listed) in files)
        {
            string wanted = $"{listed.Source} says MD5 {listed.Md5}";
            if (Directory.Exists(data + name))
                yield return $"{name} is a folder; {wanted}";
            else if (!File.Exists(data + name))
            {
                if (!File.Exists($"{package}/files/{name}") || Md5($"{package}/files/{name}") != listed.Md5)
                    yield return $"{name} is missing; {wanted}";
            }
            else if (Md5(data + name) is var md5 && md5 != listed.Md5)
                yield return $"{name} has {new FileInfo(data + name).Length} bytes with MD5 {md5}; {wanted}";
        }
        foreach (string path in Directory.EnumerateFiles(data, "*", SearchOption.AllDirectories))
        {
            string name = Path.GetRelativePath(data, path);
            if (name.StartsWith("withdrawn/"))
                continue; // kept for an update that may come back
            if (Path.GetExtension(name) is ".tempvq" or ".versionvq" or ".new" or ".zip")
                yield return $"{name} was left behind";
        }
    }

    private static string Md5(string path)
    {
        using FileStream file = File.OpenRead(path);
        return Convert.ToHexStringLower(MD5.HashData(file));
    }
}
