namespace Packer;

/// <summary>
/// All source files by their content path. A file in a later folder hides files of the same path in earlier ones.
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

    /// <summary>Maps each content path to its file on disk, sorted by path.</summary>
    public IReadOnlyDictionary<string, string> Files => files;

    /// <summary>Returns the file of that path from every folder that has one, earliest folder first.</summary>
    public IEnumerable<string> Layers(string path) =>
        folders.Select(folder => Path.Combine(folder, path)).Where(File.Exists);

    /// <summary>Returns true if the other folder is inside the sources or contains some of them.</summary>
    public bool Overlaps(string other) =>
        folders.Any(folder =>
            Counts(Path.GetRelativePath(folder, other))
            || Stage.FileAddress.Within(other, Path.GetRelativePath(other, folder)) is not null
        );

    /// <summary>Hidden files, editor backups and files outside the folder are not sources.</summary>
    private static bool Counts(string path) => !path.Split('/').Any(part => part.StartsWith('.') || part.EndsWith('~'));

    public void LeaveOutFile(string path) => files.Remove(path);

    public void LeaveOut(string folder)
    {
        foreach (var (path, _) in Below(folder).ToList())
            files.Remove(folder + "/" + path);
    }

    /// <summary>Returns the sources in a folder, with paths relative to it.</summary>
    public IEnumerable<(string Path, string File)> Below(string folder) =>
        files
            .Where(f => f.Key.StartsWith(folder + "/", StringComparison.Ordinal))
            .Select(f => (f.Key[(folder.Length + 1)..], f.Value));
}

/// <summary>An error in a source file.</summary>
public sealed record SourceError(string File, int Line, string Message)
{
    public override string ToString() => Line > 0 ? $"{File}({Line}): {Message}" : $"{File}: {Message}";
}
