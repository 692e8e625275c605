namespace Tests;

/// <summary>Files of the source tree that tests read as they are.</summary>
public static class Repository
{
    private static readonly string Root = Find();

    public static string File(string path) => Path.Combine(Root, path);

    private static string Find()
    {
        string folder = AppContext.BaseDirectory;
        while (!System.IO.File.Exists(Path.Combine(folder, "Client.slnx")))
            folder = Path.GetDirectoryName(folder)!;
        return folder;
    }
}
