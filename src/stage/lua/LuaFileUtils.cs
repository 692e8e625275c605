using Stage;

namespace LuaRuntime;

/// <summary>How script files are found; one instance can be replaced. Names arrive with "/".</summary>
public class LuaFileUtils
{
    [PerProcess]
    public static LuaFileUtils instance { get; set; } = new();

    /// <summary>The file's bytes, or none.</summary>
    public virtual byte[]? ReadFile(string name) => null;

    public virtual string FindFileError(string name) => $"\n\tno file '{name}'";
}
