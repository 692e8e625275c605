using System.Security.Cryptography;
using System.Text;
using System.Text.RegularExpressions;
using VQ.IO;

namespace AppFrame;

public partial class Util
{
    private static string CaptureFolder => DataPath + "tmpcapture/";

    /// <summary>Rounded to the nearest; halves go to the even neighbour.</summary>
    public static int Int(object value) => Convert.ToInt32(value);
    public static long Long(object value) => Convert.ToInt64(value);
    /// <summary>Rounded to two places.</summary>
    public static float Float(object value) => (float)Math.Round(Convert.ToSingle(value), 2);

    public static float Random(float min, float max) => min + (max - min) * System.Random.Shared.NextSingle();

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
    public static SceneObject? Peer(SceneNode go, string subnode) => go.Parent == null ? null : Child(go.Parent, subnode);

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
        if (go == null) return;
        for (int i = go.ChildCount - 1; i >= 0; i--) StageObject.Destroy(go.GetChild(i).Owner);
    }

    /// <summary>Frees what neither the client nor the scripts refer to.</summary>
    public static void ClearMemory()
    {
        GC.Collect();
        PackagedResources.UnloadUnusedAssets();
        LuaManager? scripts = Scripts;
        if (scripts != null) scripts.LuaGC();
    }

    // The game's own scripts call these all the time; a build for players stays silent.
    public static void Log(string str) { }
    public static void LogWarning(string str) { }
    public static void LogError(string str) { }

    public static int CheckRuntimeFile() => 0;
    public static bool CheckEnvironment() => true;

    public static string[] CheckStringByRegex(string text, string pattern) => Regex.Matches(text, pattern).Select(match => match.Value).ToArray();

    public static void CreateDirectory(string path) => VQ_Directory.CreateDirectory(path);

    /// <summary>Puts the source into the target, x from the left and y from the top, and writes the target as a PNG file.</summary>
    public static void CombineTexture(Texture2D target, Texture2D source, int x, int y, string fileName)
    {
        Color32[] to = target.GetPixels32(), from = source.GetPixels32();
        for (int j = 0; j < source.Height; j++)
            for (int i = 0; i < source.Width; i++)
            {
                int column = x + i, row = target.Height + j - y;
                if (column >= 0 && column < target.Width && row >= 0 && row < target.Height) to[row * target.Width + column] = from[j * source.Width + i];
            }
        target.SetPixels32(to);
        target.Apply();
        VQ_File.WriteAllBytes(CaptureFolder + fileName, target.EncodeToPng());
    }

    public static Texture2D CaptureScreen()
    {
        Texture2D shot = StageHost.Current.Graphics.Capture();
        VQ_File.WriteAllBytes(CaptureFolder + "screenshot.png", shot.EncodeToPng());
        return shot;
    }

    public static Texture2D CaptureUIScreen()
    {
        Texture2D shot = StageHost.Current.Graphics.Capture();
        shot.Name = "screenshot";
        VQ_File.WriteAllBytes(GetScreenShotPath(), shot.EncodeToJpg());
        return shot;
    }

    public static string GetScreenShotPath() => CaptureFolder + "screenshot.jpg";
    public static string GetTmpCapturePath() => CaptureFolder;

    /// <summary>The picture to share: the player's own, or the packaged one.</summary>
    public static string GetStaticSharePath()
    {
        string own = CaptureFolder + "staticshare.png";
        return File.Exists(own) ? own : AppContentPath() + "tmpcapture/staticshare.png";
    }

    public static void QuitApplication() => Application.Quit();

    /// <summary>Shows or hides the log viewer in the game.</summary>
    public static void EnableReportUI(bool show)
    {
        GameManager? game = ApplicationFrame.GetManager<GameManager>("GameManager");
        if (game != null) game.EnableReportUI = show;
    }
}
