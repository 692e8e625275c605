namespace VQ.Manager;

/// <summary>Deletes and makes what may or may not be there.</summary>
public static class FileUtil
{
    public static void DeleteFile(string filename)
    {
        if (File.Exists(filename)) File.Delete(filename);
    }

    public static void CreateDirectory(string dirName)
    {
        if (!Directory.Exists(dirName)) Directory.CreateDirectory(dirName);
    }
}
