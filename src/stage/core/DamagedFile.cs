namespace Stage;

/// <summary>Tells the program about files on disk that exist but cannot be read, so that it can fetch them again.</summary>
public static partial class DamagedFile
{
    /// <summary>Raised with the file's path on the thread that read it, perhaps several times for the same file.</summary>
    [PerHost]
    public static event Action<string>? Found;

    public static void Report(string path) => Listeners.Raise(Found, path, static (listener, path) => listener(path));
}
