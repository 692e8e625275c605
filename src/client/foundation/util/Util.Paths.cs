namespace AppFrame;

// Where the program keeps its files, and whether it reaches the network.
public partial class Util
{
    /// <summary>The writable data root; ends with "/".</summary>
    public static string DataPath => Application.PersistentDataPath + "/hostdata/";

    /// <summary>The root of the packaged files; ends with "/".</summary>
    public static string AppContentPath() => Application.PackagedFilesPath + "/";

    public static string GetRelativePath() => "file:///" + DataPath;

    public static string GetFileText(string path) => File.ReadAllText(path);

    public static bool NetAvailable => Application.NetworkReach != NetworkReach.NotReachable;
    public static bool IsWifi => Application.NetworkReach == NetworkReach.LocalNetwork;
}
