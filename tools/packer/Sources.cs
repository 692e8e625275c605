namespace Packer;

/// <summary>
/// All source files by the path that content gives them. A folder laid over another one hides files of the same path.
/// </summary>
public sealed class Sources
{
    private readonly SortedDictionary<string, string> files = new(StringComparer.Ordinal);
    private readonly string[] folders;

    public Sources(params IEnumerable<string> layers)
    {
        folders = [.. layers];
        foreach (string folder in folders)
        foreach (string file in Directory.EnumerateFiles(folder, "*", SearchOption.AllDirectories))
        {
            string path = Path.GetRelativePath(folder, file).Replace('\\', '/');
            if (Counts(path))
                files[path] = file;
        }
    }

    /// <summary>Path in the content, and the file that holds it; sorted.</summary>
    public IReadOnlyDictionary<string, string> Files => files;

    /// <summary>The file of that path in every folder that has one, hidden ones first.</summary>
    public IEnumerable<string> Layers(string path) =>
        folders.Select(folder => Path.Combine(folder, path)).Where(File.Exists);

    /// <summary>What lies in that folder would count as sources, or some of the sources lie in it.</summary>
    public bool Overlaps(string other) =>
        folders.Any(folder =>
            Counts(Path.GetRelativePath(folder, other))
            || Stage.FileAddress.Within(other, Path.GetRelativePath(other, folder)) is not null
        );

    /// <summary>Hidden files, an editor's copies and what lies outside are no sources.</summary>
    private static bool Counts(string path) => !path.Split('/').Any(part => part.StartsWith('.') || part.EndsWith('~'));

    public void LeaveOut(string folder)
    {
        foreach (var (path, _) in Below(folder).ToList())
            files.Remove(folder + "/" + path);
    }

    /// <summary>Those below a folder, by their path inside it.</summary>
    public IEnumerable<(string Path, string File)> Below(string folder) =>
        files
            .Where(f => f.Key.StartsWith(folder + "/", StringComparison.Ordinal))
            .Select(f => (f.Key[(folder.Length + 1)..], f.Value));
}

/// <summary>What is wrong in which file.</summary>
public sealed record SourceError(string File, int Line, string Message)
{
    public override string ToString() => Line > 0 ? $"{File}({Line}): {Message}" : $"{File}: {Message}";
}
