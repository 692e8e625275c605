using Stage;

namespace LuaRuntime;

/// <summary>Finds script files. The instance can be replaced. Names use "/" as their separator.</summary>
public class LuaFileUtils
{
    [PerProcess]
    public static LuaFileUtils instance { get; set; } = new();

    /// <summary>Returns the file's bytes, or null if it does not exist.</summary>
    public virtual byte[]? ReadFile(string name) => null;

    public virtual string FindFileError(string name) => $"\n\tno file '{name}'";
}
