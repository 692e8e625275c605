/// <summary>Where packaged and written files lie, as paths and as addresses. Each ends with "/".</summary>
public static class PathUtil
{
    public static string StreamingFilePath => FileAddress.PackagedRoot;
    public static string StreamingURLPath => StreamingFilePath;
    public static string PersistentDataFilePath => Application.PersistentDataPath + "/";
    public static string PersistentDataURLPath => "file://" + PersistentDataFilePath;
}
