namespace VQ.IO;

/// <summary>Cuts and joins paths, which are written with "/" everywhere.</summary>
public static class VQ_Path
{
    public static char Separator => '/';

    public static string[] SplitPath(string path) => path.Split(Separator);

    public static string CombinePath(params string[] parts) => string.Join(Separator, parts);

    /// <summary>Returns the text before the last "/", or "".</summary>
    public static string GetDirectoryName(string path) => path[..Math.Max(0, path.LastIndexOf(Separator))];

    public static string NormalizePath(string path) =>
        Path.DirectorySeparatorChar == '\\' ? path.Replace('/', '\\') : NormalizePathLinux(path);

    public static string NormalizePathLinux(string path) => path.Replace('\\', '/');

    /// <summary>Returns the text after the last "/".</summary>
    public static string GetCurrentFolder(string path) => path[(path.LastIndexOf(Separator) + 1)..];

    public static string GetFileName(string file) => GetCurrentFolder(file);
}
