namespace Stage;

/// <summary>
/// Turns every way in which the client names a file into a plain path: a path, "file://" and a path, or "jar:file://",
/// the package, "!/assets/" and a packaged file's name.
/// </summary>
public static class FileAddress
{
    private const string Local = "file://";
    private const string Packaged = "jar:file://";
    private const string Assets = "!/assets/";

    /// <summary>The prefix of the address of every packaged file.</summary>
    public static string PackagedRoot => Packaged + Application.PackagePath + Assets;

    /// <summary>The file need not exist. A packaged name that leads out of the package gives an empty path.</summary>
    public static string Resolve(string address)
    {
        if (address.StartsWith(Packaged, StringComparison.OrdinalIgnoreCase))
        {
            int assets = address.IndexOf(Assets, StringComparison.Ordinal);
            return assets < 0 ? "" : Within(Application.PackagedFilesPath, address[(assets + Assets.Length)..]) ?? "";
        }
        // The prefix is stripped as plain text: some callers put three slashes before an absolute path, which a URI
        // parser would read as a host name.
        return address.StartsWith(Local, StringComparison.OrdinalIgnoreCase)
            ? "/" + address[Local.Length..].TrimStart('/')
            : address;
    }

    /// <summary>
    /// Combines a folder and an untrusted name. Returns null if the result would lie outside the folder.
    /// </summary>
    public static string? Within(string folder, string name)
    {
        if (name.Contains('\0'))
            return null;
        string root = Path.TrimEndingDirectorySeparator(Path.GetFullPath(folder));
        string path = Path.GetFullPath(root + "/" + name.Replace('\\', '/').TrimStart('/'));
        return path == root || path.StartsWith(root + "/", StringComparison.Ordinal) ? path : null;
    }
}
