/// <summary>The folders of packaged and writable files, as paths and as URLs. Each ends with "/".</summary>
public static class PathUtil
{
    public static string StreamingFilePath => FileAddress.PackagedRoot;
    public static string StreamingURLPath => StreamingFilePath;
    public static string PersistentDataFilePath => Application.PersistentDataPath + "/";
    public static string PersistentDataURLPath => "file://" + PersistentDataFilePath;
}
