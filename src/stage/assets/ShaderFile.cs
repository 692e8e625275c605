using System.Text;

namespace Stage.Assets;

/// <summary>
/// The packed form of a shader: its text and the files that it included when it was packed. An updated shader therefore
/// never uses the package's older includes.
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
