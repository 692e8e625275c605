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
    /// <summary>Rounded to the nearest; halves go to the even neighbour.</summary>
    public static int Int(object value) => Convert.ToInt32(value);

    public static long Long(object value) => Convert.ToInt64(value);

    /// <summary>Rounded to two places.</summary>
    public static float Float(object value) => (float)Math.Round(Convert.ToSingle(value), 2);

    public static float Random(float min, float max) => min + (max - min) * System.Random.Shared.NextSingle();

    /// <summary>Below <paramref name="max"/>. Not for scripts: their whole numbers ask for a fraction too.</summary>
    internal static int Random(int min, int max) => System.Random.Shared.Next(min, max);

    /// <summary>What stands after the last "_".</summary>
    public static string Uid(string uid) => uid[(uid.LastIndexOf('_') + 1)..];

    /// <summary>Milliseconds since 1970.</summary>
    public static long GetTime() => DateTimeOffset.UtcNow.ToUnixTimeMilliseconds();

    /// <summary>The object that a path of names leads to, from this one.</summary>
    public static SceneObject? Child(SceneObject go, string subnode) => Child(go.Node, subnode);

    public static SceneObject? Child(SceneNode go, string subnode)
    {
        SceneNode? found = go.Find(subnode);
        return found == null ? null : found.Owner;
    }

    /// <summary>The same, from the object above.</summary>
    public static SceneObject? Peer(SceneObject go, string subnode) => Peer(go.Node, subnode);

    public static SceneObject? Peer(SceneNode go, string subnode) =>
        go.Parent == null ? null : Child(go.Parent, subnode);

    /// <summary>The component on the object that a path of names leads to.</summary>
    public static T? Get<T>(SceneObject? go, string subnode)
        where T : Component => go == null ? null : Get<T>(go.Node, subnode);

    public static T? Get<T>(Component? go, string subnode)
        where T : Component => go == null ? null : VQ_Base.FindProperty<T>(go.Node, subnode);

    /// <summary>A new component, in place of all that the object has of this type.</summary>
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

    /// <summary>"" for a file that cannot be read.</summary>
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

    /// <summary>Frees what neither the client nor the scripts refer to.</summary>
    public static void ClearMemory()
    {
        GC.Collect();
        PackagedResources.UnloadUnusedAssets();
        Scripts?.LuaGC();
    }

    // The game's own scripts call these all the time; a build for players stays silent.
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
