namespace Packer;

/// <summary>All source files by the path that content gives them. A folder laid over another one hides files of the same path.</summary>
public sealed class Sources
{
    private readonly SortedDictionary<string, string> files = new(StringComparer.Ordinal);

    public Sources(params IEnumerable<string> folders)
    {
        foreach (string folder in folders)
            foreach (string file in Directory.EnumerateFiles(folder, "*", SearchOption.AllDirectories))
            {
                string path = Path.GetRelativePath(folder, file).Replace('\\', '/');
                if (!path.Split('/').Any(part => part.StartsWith('.') || part.EndsWith('~'))) files[path] = file;
            }
    }

    /// <summary>Path in the content, and the file that holds it; sorted.</summary>
    public IReadOnlyDictionary<string, string> Files => files;

    public void LeaveOut(string folder)
    {
        foreach (var (path, _) in Below(folder).ToList()) files.Remove(folder + "/" + path);
    }

    /// <summary>Those below a folder, by their path inside it.</summary>
    public IEnumerable<(string Path, string File)> Below(string folder) =>
        files.Where(f => f.Key.StartsWith(folder + "/", StringComparison.Ordinal)).Select(f => (f.Key[(folder.Length + 1)..], f.Value));
}

/// <summary>What is wrong in which file.</summary>
public sealed record SourceError(string File, int Line, string Message)
{
    public override string ToString() => Line > 0 ? $"{File}({Line}): {Message}" : $"{File}: {Message}";
}
