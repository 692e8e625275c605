namespace FaceShaping;

/// <summary>The settings of the face-shaping tool that joins textures. The client does nothing with them.</summary>
public class TextureCombine : ScriptComponent
{
    public record struct RectInt(int x, int y, int width, int height);

    public string CombinePath = PathCombine("Assets", "SubAssets", "Editor", "FaceShaping");
    public int ImageCount;
    public List<Texture2D?> Tex = [];

    public static string PathCombine(params string[] parts) => Path.Combine(Array.ConvertAll(parts, ReplaceSeparator));

    public static string ReplaceSeparator(string path) => path.Replace('\\', '/');
}
