namespace Stage;

/// <summary>Writes files so that a kill at any moment leaves either the old content or the new, never a part.</summary>
public static class WholeFile
{
    public static void Write(string path, ReadOnlySpan<byte> content)
    {
        Directory.CreateDirectory(Path.GetDirectoryName(Path.GetFullPath(path))!);
        string beside = path + ".new";
        try
        {
            File.WriteAllBytes(beside, content);
            File.Move(beside, path, true);
        }
        catch when (File.Exists(beside))
        {
            File.Delete(beside); // do not leave a partial file on a full disk
            throw;
        }
    }

    public static void Write(string path, string content) => Write(path, System.Text.Encoding.UTF8.GetBytes(content));
}
