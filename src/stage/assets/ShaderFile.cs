using System.Text;

namespace Stage.Assets;

/// <summary>
/// A shader as an archive holds it: its text, and the files that it includes as they were when it was packed. So a
/// shader of an update never meets the older files of the package.
/// </summary>
internal static class ShaderFile
{
    public static void Write(BinaryWriter to, string code, IReadOnlyDictionary<string, string> includes)
    {
        to.Write(code);
        to.Write7BitEncodedInt(includes.Count);
        foreach (var (file, text) in includes)
        {
            to.Write(file);
            to.Write(text);
        }
    }

    public static Shader Read(string name, byte[] bytes)
    {
        using BinaryReader from = new(new MemoryStream(bytes), Encoding.UTF8);
        Shader shader = new(from.ReadString(), name + ".glsl");
        for (int left = from.Read7BitEncodedInt(); left > 0; left--)
            shader.Text?.Includes[from.ReadString()] = from.ReadString();
        return shader;
    }
}
