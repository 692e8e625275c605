namespace VQ.IO;

/// <summary>Makes, tests and removes folders.</summary>
public static class VQ_Directory
{
    /// <summary>Creates the folder and any missing parent folders.</summary>
    public static void CreateDirectory(string path)
    {
        if (!string.IsNullOrEmpty(path))
            Directory.CreateDirectory(path);
    }

    /// <summary>Only an empty folder can be deleted.</summary>
    public static void Delete(string path)
    {
        if (Directory.Exists(path))
            Directory.Delete(path);
    }

    public static bool Exists(string path) => Directory.Exists(path);
}
