using System.Security.Cryptography;
using System.Text;
using Stage;
using Stage.Assets;
using Stage.Content;

namespace Packer;

/// <summary>Turns folders of content sources into packaged content: "scripts/" into script archives, "files/" as it stands, everything else
/// into packaged resources. Nothing is written while there is an error, and nothing is done when nothing changed.</summary>
public static class ContentPacker
{
    private const string StateName = ".packed", FilesFolder = "files", ListName = "files.txt";

    /// <param name="folders">Later ones lie over earlier ones.</param>
    /// <param name="runtimeScripts">Scripts that every program has beside its own, by their path below "scripts/".</param>
    public static IReadOnlyList<SourceError> Pack(IEnumerable<string> folders, string target, IEnumerable<(string Path, byte[] Script)>? runtimeScripts = null)
    {
        Sources sources = new(folders);
        string state = State(sources), stateFile = Path.Combine(target, StateName);
        if (File.Exists(stateFile) && File.ReadAllText(stateFile) == state) return [];

        AssetCompiler compiler = new(sources);
        List<PackedAsset> assets = compiler.Compile();
        List<(string Path, byte[] Bytes)> archives = [];
        PackSettings settings = new([]);
        try
        {
            settings = PackSettings.Read(sources);
            Dictionary<string, byte[]> scripts = (runtimeScripts ?? []).ToDictionary(s => s.Path, s => s.Script);
            foreach (var (path, file) in sources.Below("scripts").Where(s => s.Path.EndsWith(".lua", StringComparison.Ordinal))) scripts[path] = File.ReadAllBytes(file);
            archives.AddRange(ScriptArchives.Build(scripts.Select(s => (s.Key, s.Value))));
        }
        catch (ContentException error) { compiler.Errors.Add(new SourceError(error.Line > 0 ? PackSettings.FileName : "scripts", error.Line, error.Message)); }
        if (compiler.Errors.Count > 0) return compiler.Errors;

        Directory.CreateDirectory(Path.Combine(target, FilesFolder));
        File.Delete(stateFile); // a run that is killed half way must not count
        WriteResources(Path.Combine(target, ContentStore.PackName), assets, settings);
        WriteFiles(Path.Combine(target, FilesFolder), sources, archives);
        WholeFile.Write(stateFile, state);
        return [];
    }

    /// <summary>Changes with any source, and with the classes that content is checked against.</summary>
    private static string State(Sources sources)
    {
        StringBuilder all = new();
        foreach (var assembly in AppDomain.CurrentDomain.GetAssemblies().Where(a => !a.IsDynamic).OrderBy(a => a.FullName, StringComparer.Ordinal))
            if (assembly.GetReferencedAssemblies().Any(r => r.Name == "Stage") || assembly == typeof(StageObject).Assembly) all.Append(assembly.ManifestModule.ModuleVersionId).Append('\n');
        foreach (var (path, file) in sources.Files)
        {
            FileInfo info = new(file);
            all.Append(path).Append('|').Append(info.Length).Append('|').Append(info.LastWriteTimeUtc.Ticks).Append('\n');
        }
        return Convert.ToHexStringLower(SHA256.HashData(Encoding.UTF8.GetBytes(all.ToString())));
    }

    private static void WriteResources(string file, List<PackedAsset> assets, PackSettings settings)
    {
        int order(PackedAsset asset) => asset.Type is not null ? int.MaxValue : Array.IndexOf(settings.Scenes, asset.Path) is >= 0 and var place ? place : settings.Scenes.Length;
        using MemoryStream pack = new();
        PackFile.Write(pack, [.. assets.OrderBy(order).Select(asset => asset.Entry)]);
        WholeFile.Write(file, pack.GetBuffer().AsSpan(0, (int)pack.Length));
    }

    private static void WriteFiles(string folder, Sources sources, List<(string Path, byte[] Bytes)> archives)
    {
        HashSet<string> written = [ListName];
        foreach (var (path, file) in sources.Below(FilesFolder))
        {
            string to = Path.Combine(folder, path);
            written.Add(path);
            if (File.Exists(to) && new FileInfo(to).Length == new FileInfo(file).Length && File.GetLastWriteTimeUtc(to) == File.GetLastWriteTimeUtc(file)) continue;
            Directory.CreateDirectory(Path.GetDirectoryName(to)!);
            File.Copy(file, to, true);
        }
        foreach (var (path, bytes) in archives)
        {
            written.Add(path);
            WholeFile.Write(Path.Combine(folder, path), bytes);
        }
        foreach (string old in Directory.EnumerateFiles(folder, "*", SearchOption.AllDirectories))
            if (!written.Contains(Path.GetRelativePath(folder, old).Replace('\\', '/'))) File.Delete(old);
        WholeFile.Write(Path.Combine(folder, ListName), string.Concat(written.Where(path => path != ListName).Order(StringComparer.Ordinal).Select(path => Line(folder, path))));
    }

    /// <summary>name|md5|size|batch|extension|hash</summary>
    private static string Line(string folder, string path)
    {
        byte[] bytes = File.ReadAllBytes(Path.Combine(folder, path));
        return $"{path}|{Convert.ToHexStringLower(MD5.HashData(bytes))}|{bytes.Length}|1|{Path.GetExtension(path).TrimStart('.')}|\n";
    }
}
