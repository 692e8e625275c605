namespace VQ.Manager;

/// <summary>File operations that tolerate a missing file or an existing folder.</summary>
public static class FileUtil
{
    public static void DeleteFile(string filename)
    {
        if (File.Exists(filename))
            File.Delete(filename);
    }

    public static void CreateDirectory(string dirName)
    {
        if (!Directory.Exists(dirName))
            Directory.CreateDirectory(dirName);
    }

    /// <summary>
    /// Creates the folder for a file. A file in its place is deleted, since an update may turn a file into a folder.
    /// </summary>
    internal static void CreateFolderFor(string path)
    {
        string folder = Path.GetDirectoryName(path)!;
        if (FindFile(folder) is { } file)
            File.Delete(file);
        Directory.CreateDirectory(folder);
    }

    /// <summary>Moves a file to its destination, in place of any file or folder there.</summary>
    internal static void Replace(string path, string from)
    {
        if (Directory.Exists(path))
            Directory.Delete(path, true);
        File.Move(from, path, true);
    }

    /// <summary>Returns the part of a path that is a file: the whole path, a folder in it, or null.</summary>
    internal static string? FindFile(string? path)
    {
        while (!string.IsNullOrEmpty(path) && !Directory.Exists(path))
        {
            if (File.Exists(path))
                return path;
            path = Path.GetDirectoryName(path);
        }
        return null;
    }

    /// <summary>A list that is missing or cannot be read counts as empty.</summary>
    internal static string[] ReadLines(string path) => Read(path, File.ReadAllLines) ?? [];

    internal static string ReadText(string path) => Read(path, File.ReadAllText) ?? "";

    private static T? Read<T>(string path, Func<string, T> read)
        where T : class
    {
        try
        {
            return File.Exists(path) ? read(path) : null;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            DebugLog.Error(error);
            return null;
        }
    }
}
