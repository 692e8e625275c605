using Stage;
using Stage.Assets;
using Stage.Content;
using Stage.Graphics;

namespace Packer;

/// <summary>
/// Compiles a shader under the name that its text gives. A file without a name is only there to be included.
/// </summary>
internal static class ShaderCompiler
{
    public const string Folder = "shaders/";

    public static IEnumerable<PackedAsset> Compile(AssetCompiler compiler, SourceFile source)
    {
        if (!source.Path.StartsWith(Folder, StringComparison.Ordinal))
            throw new ContentException($"Shaders lie in \"{Folder}\".");
        string code = compiler.ReadText(source.Path);
        if (!code.Contains("#pragma shader"))
            return [];
        try
        {
            ShaderText text = new(code, source.Path);
            return
            [
                new(
                    text.Name,
                    typeof(Shader),
                    source.Path,
                    PackedAsset.Payload([], to => ShaderFile.Write(to, code, Included(compiler, text))),
                    []
                ),
            ];
        }
        catch (FormatException error)
        {
            throw new ContentException(error.Message);
        }
    }

    /// <summary>Returns a shader's code with all its includes.</summary>
    public static string Expand(AssetCompiler compiler, ShaderText shader) =>
        Expand(
            shader,
            name => compiler.Exists(Folder + name) ? compiler.ReadText(Folder + name) : ShaderLibrary.Standard(name)
        );

    private static string Expand(ShaderText shader, Func<string, string?> include) =>
        shader.ForStage(vertex: true, pass: 0, defines: [], include, files: []);

    /// <summary>
    /// The sources that a shader includes, at any depth, except those that the program carries itself.
    /// </summary>
    private static Dictionary<string, string> Included(AssetCompiler compiler, ShaderText shader)
    {
        Dictionary<string, string> found = [];
        string? Include(string name) =>
            compiler.Exists(Folder + name)
                ? found[name] = compiler.ReadText(Folder + name)
                : compiler.StandardShaders.Include(name);
        Expand(shader, Include);
        return found;
    }
}
