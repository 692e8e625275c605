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

    /// <summary>A list that is missing or cannot be read counts as empty.</summary>
    internal static string[] ReadLines(string path)
    {
        try
        {
            return File.Exists(path) ? File.ReadAllLines(path) : [];
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            DebugLog.Error(error);
            return [];
        }
    }
}
