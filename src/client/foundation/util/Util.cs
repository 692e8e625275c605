using System.Security.Cryptography;
using System.Text;
using System.Text.RegularExpressions;
using VQ.IO;

namespace AppFrame;

/// <summary>
/// The small services that scripts call most, and through which the client calls the scripts by name.
/// </summary>
public partial class Util
{
    /// <summary>Rounds to the nearest integer, halves to even.</summary>
    public static int Int(object value) => Convert.ToInt32(value);

    public static long Long(object value) => Convert.ToInt64(value);

    /// <summary>Rounded to two places.</summary>
    public static float Float(object value) => (float)Math.Round(Convert.ToSingle(value), 2);

    public static float Random(float min, float max) => min + (max - min) * System.Random.Shared.NextSingle();

    /// <summary>
    /// Excludes <paramref name="max"/>. Hidden from scripts, which expect a fraction even for integer arguments.
    /// </summary>
    internal static int Random(int min, int max) => System.Random.Shared.Next(min, max);

    /// <summary>Returns the text after the last "_".</summary>
    public static string Uid(string uid) => uid[(uid.LastIndexOf('_') + 1)..];

    /// <summary>Milliseconds since 1970.</summary>
    public static long GetTime() => DateTimeOffset.UtcNow.ToUnixTimeMilliseconds();

    /// <summary>Finds a descendant by its path.</summary>
    public static SceneObject? Child(SceneObject go, string subnode) => Child(go.Node, subnode);

    public static SceneObject? Child(SceneNode go, string subnode)
    {
        SceneNode? found = go.Find(subnode);
        return found == null ? null : found.Owner;
    }

    /// <summary>Finds an object by its path from this object's parent.</summary>
    public static SceneObject? Peer(SceneObject go, string subnode) => Peer(go.Node, subnode);

    public static SceneObject? Peer(SceneNode go, string subnode) =>
        go.Parent == null ? null : Child(go.Parent, subnode);

    /// <summary>Finds a descendant by its path and returns its component.</summary>
    public static T? Get<T>(SceneObject? go, string subnode)
        where T : Component => go == null ? null : Get<T>(go.Node, subnode);

    public static T? Get<T>(Component? go, string subnode)
        where T : Component => go == null ? null : VQ_Base.FindProperty<T>(go.Node, subnode);

    /// <summary>Adds a component, replacing all existing components of this type.</summary>
    public static T? Add<T>(SceneObject? go)
        where T : Component
    {
        if (go == null)
            return null;
        foreach (T old in go.GetComponents<T>())
            StageObject.Destroy(old);
        return go.AddComponent<T>();
    }

    public static T? Add<T>(SceneNode? go)
        where T : Component => go == null ? null : Add<T>(go.Owner);

    public static string md5(string source) => Convert.ToHexStringLower(MD5.HashData(Encoding.UTF8.GetBytes(source)));

    /// <summary>Returns the file's MD5 hash, or "" if it cannot be read.</summary>
    public static string md5file(string file)
    {
        try
        {
            using FileStream bytes = File.OpenRead(file);
            return Convert.ToHexStringLower(MD5.HashData(bytes));
        }
        catch (Exception error)
        {
            DebugLog.Error("md5file() fail, error:" + error.Message);
            return "";
        }
    }

    public static void ClearChild(SceneNode? go)
    {
        if (go == null)
            return;
        for (int i = go.ChildCount - 1; i >= 0; i--)
            StageObject.Destroy(go.GetChild(i).Owner);
    }

    /// <summary>Runs garbage collection for both the client and the scripts.</summary>
    public static void ClearMemory()
    {
        GC.Collect();
        PackagedResources.UnloadUnusedAssets();
        Scripts?.LuaGC();
    }

    // Game scripts call these very often, so a release build discards the lines.
    public static void Log(string str) { }

    public static void LogWarning(string str) { }

    public static void LogError(string str) { }

    public static int CheckRuntimeFile() => 0;

    public static bool CheckEnvironment() => true;

    public static string[] CheckStringByRegex(string text, string pattern) =>
        Regex.Matches(text, pattern).Select(match => match.Value).ToArray();

    public static void CreateDirectory(string path) => VQ_Directory.CreateDirectory(path);

    public static void QuitApplication() => Application.Quit();
}
