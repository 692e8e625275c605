using System.Text;

namespace VQ.Base;

/// <summary>Small helpers that the client and the scripts share.</summary>
public static class VQ_Base
{
    /// <summary>
    /// Returns the component on the node at this "/"-separated path, or null if there is no such node or component.
    /// </summary>
    public static Component? FindProperty(SceneNode root, string path, string component)
    {
        SceneNode? node = Descend(root, path);
        return node == null ? null : node.GetComponent(component);
    }

    public static Component? FindProperty(SceneNode root, string path, Type component)
    {
        SceneNode? node = Descend(root, path);
        return node == null ? null : node.GetComponent(component);
    }

    public static Component? FindProperty(SceneObject root, string path, string component) =>
        FindProperty(root.Node, path, component);

    public static T? FindProperty<T>(SceneNode root, string path)
        where T : class
    {
        SceneNode? node = Descend(root, path);
        return node == null ? null : node.GetComponent<T>();
    }

    /// <summary>
    /// If several children share a name, only the first is searched, even if the rest of the path is under another.
    /// </summary>
    private static SceneNode? Descend(SceneNode root, string path)
    {
        SceneNode? node = root;
        foreach (string name in path.Split('/'))
        {
            node = node.Find(name);
            if (node == null)
                return null;
        }
        return node;
    }

    /// <summary>Returns the file URL of a packaged file.</summary>
    public static string GetStreamingAssetsFilePath(string filename, string? subfolderName = "") =>
        "file://" + Application.PackagedFilesPath + "/" + (subfolderName == "" ? "" : subfolderName + "/") + filename;

    /// <summary>Returns true and deletes nothing, because scripts call it on folders that must be kept.</summary>
    public static bool DeleteDir(string path) => true;

    /// <summary>Deletes nothing, like <see cref="DeleteDir"/>.</summary>
    public static void SystemDeleteFolder(string folder) { }

    /// <summary>
    /// Copies a folder recursively, except entries whose full path contains one of the filter strings. The copy may lie
    /// inside the folder.
    /// </summary>
    public static void SystemCopyDirectory(string sourcePath, string destinationPath, string[] filterPrefix) =>
        CopyDirectory(sourcePath, destinationPath, filterPrefix, null);

    private static void CopyDirectory(string sourcePath, string destinationPath, string[] filterPrefix, string? copy)
    {
        try
        {
            Directory.CreateDirectory(destinationPath);
            copy ??= Path.TrimEndingDirectorySeparator(Path.GetFullPath(destinationPath));
            foreach (string entry in Directory.GetFileSystemEntries(sourcePath))
            {
                if (filterPrefix.Any(entry.Contains) || Path.GetFullPath(entry) == copy)
                    continue;
                string target = Path.Combine(destinationPath, Path.GetFileName(entry));
                if (Directory.Exists(entry))
                    CopyDirectory(entry, target, filterPrefix, copy);
                else
                    File.Copy(entry, target, true);
            }
        }
        catch (Exception error)
        {
            DebugLog.Error("目录拷贝失败 " + error);
        }
    }

    public static byte[] ConsolidationByteArray(params byte[][] arrays) => [.. arrays.SelectMany(bytes => bytes)];

    /// <summary>The code points of a text in decimal, joined with ".".</summary>
    public static string C2N(string? text)
    {
        List<int> points = [];
        for (int i = 0; i < text?.Length; i++)
            points.Add(char.IsSurrogatePair(text, i) ? char.ConvertToUtf32(text, i++) : text[i]);
        return string.Join(".", points);
    }

    /// <summary>The inverse of <see cref="C2N"/>. Pieces that are not valid code points are skipped.</summary>
    public static string N2C(string number)
    {
        StringBuilder text = new();
        foreach (string piece in number.Split('.'))
        {
            if (int.TryParse(piece, out int point) && Rune.TryCreate(point, out Rune character))
                text.Append(character.ToString());
            else
                D.LogForce(piece);
        }
        return text.ToString();
    }

    /// <summary>
    /// Whether the target lies nearer than the radius and within half the angle, in degrees, to either side of straight
    /// ahead.
    /// </summary>
    public static bool SectorDetection(SceneObject self, SceneObject target, float radius, float angle)
    {
        if (radius <= 0f || angle <= 0f)
            return false;
        Vector3 way = target.Node.Position - self.Node.Position;
        if (way.Length >= radius)
            return false;
        float dot = Maths.Clamp(Vector3.Dot(self.Node.Forward.Normalized, way.Normalized), -1f, 1f);
        return MathF.Acos(dot) * Maths.RadToDeg < angle / 2f;
    }

    public static bool RectDetection(Vector2 position, Vector2 size, Vector3 target) =>
        new Rect(position, size).Contains(new(target.X, target.Y));

    /// <summary>Degrees from a to b around the axis n, above 0 and up to 360: parallel vectors give 360.</summary>
    public static float SignedAngleBetween(Vector3 a, Vector3 b, Vector3 n)
    {
        float angle = Vector3.Angle(a, b) * (Vector3.Dot(n, Vector3.Cross(a, b)) < 0f ? -1f : 1f);
        return angle <= 0f ? angle + 360f : angle;
    }

    /// <summary>Returns whether the number is a power of two. Zero counts as one.</summary>
    public static bool is2Pow(int v) => (v & (v - 1)) == 0;

    public static int GetNearest2Pow(int v)
    {
        if (is2Pow(v))
            return v;
        for (int shift = 1; shift <= 16; shift *= 2)
            v |= v >> shift;
        return v + 1;
    }

    // These do nothing because script files are plain text. A build that encrypts its scripts would implement them.
    public static void LuaEncryp(string fileName, string destName) { }

    public static void LuaDecode(string fileName) { }

    public static byte[] LuaDecode(byte[] bytes) => bytes;
}
