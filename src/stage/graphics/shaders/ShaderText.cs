using System.Globalization;
using System.Text;
using System.Text.RegularExpressions;

namespace Stage.Graphics;

/// <summary>One pass of a shader.</summary>
/// <param name="LightMode">What the pass is drawn for: "Forward", "ShadowCaster" and so on.</param>
/// <param name="Lod">The level of detail that it belongs to; 0 means all levels.</param>
internal sealed record ShaderPass(string LightMode, PassStates States, int Lod = 0);

/// <summary>
/// The source of a shader: GLSL with pragmas that declare its name, properties, tags, keywords and passes. The same
/// text is compiled for every pass and both stages, with different VERTEX and PASS defines.
/// </summary>
internal sealed partial class ShaderText
{
    public string Name { get; private set; } = "";
    public string Code { get; }
    public string File { get; }

    /// <summary>True once any variant has failed to compile.</summary>
    public bool IsBroken { get; set; }
    public int Queue { get; private set; } = 2000;

    /// <summary>
    /// For a shader that covers all sub-meshes of a renderer, the property that holds its strength. It is not drawn
    /// while the material's value is zero.
    /// </summary>
    public int? CoatStrength { get; private set; }

    /// <summary>Makes a camera that sees this shader provide "_CameraOpaqueTexture".</summary>
    public bool NeedsOpaqueTexture { get; private set; }
    public ShaderKeywords Keywords { get; } = new();
    public List<ShaderPass> Passes { get; } = [];
    public Dictionary<string, string> Tags { get; } = [];

    /// <summary>
    /// The include files packed with this shader, by name. They take precedence over the standard ones.
    /// </summary>
    public Dictionary<string, string> Includes { get; } = [];

    /// <summary>
    /// The declared properties with their defaults. A texture's default is the name of a fallback texture.
    /// </summary>
    public Dictionary<int, (Vector4 Vector, string? Texture)> Properties { get; } = [];

    /// <summary>The declarations of <see cref="Properties"/>, in their order.</summary>
    public List<ShaderProperty> Declared { get; } = [];

    private HashSet<string>? names;
    private string? whole;

    public ShaderText(string code, string file)
    {
        (Code, File) = (code, file);
        ReadPragmas(code, file);
        if (Name.Length == 0)
            throw new FormatException($"{file} does not say its shader's name.");
        if (Passes.Count == 0)
            Passes.Add(new("Forward", new()));
    }

    private void ReadPragmas(string code, string file)
    {
        int line = 0;
        foreach (string text in code.Split('\n'))
        {
            line++;
            if (Pragma().Match(text) is not { Success: true } pragma)
                continue;
            try
            {
                Read(pragma.Groups[1].Value, pragma.Groups[2].Value.Trim());
            }
            catch (Exception error) when (error is FormatException or IndexOutOfRangeException or OverflowException)
            {
                throw new FormatException($"{file}:{line}: {error.Message}");
            }
        }
    }

    [GeneratedRegex(@"^\s*#pragma\s+(\w+)\s+(.+)$")]
    private static partial Regex Pragma();

    [GeneratedRegex("""^\s*#include\s+"([^"]+)"\s*$""")]
    private static partial Regex Include();

    private static readonly Dictionary<string, int> Queues = new()
    {
        ["Background"] = 1000,
        ["Geometry"] = 2000,
        ["AlphaTest"] = 2450,
        ["Transparent"] = 3000,
        ["Overlay"] = 4000,
    };

    private void Read(string what, string rest)
    {
        string[] words = rest.Split(' ', StringSplitOptions.RemoveEmptyEntries);
        switch (what)
        {
            case "shader":
                Name = rest.Trim('"');
                break;
            case "extends":
                string own = Name;
                string standard = rest.Trim('"');
                ReadPragmas(
                    ShaderLibrary.Standard(standard) ?? throw new FormatException($"{rest} is no standard shader."),
                    standard
                );
                Name = own;
                break;
            case "queue":
                string[] parts = rest.Split('+');
                Queue =
                    (
                        Queues.TryGetValue(parts[0], out int start)
                            ? start
                            : int.Parse(parts[0], CultureInfo.InvariantCulture)
                    ) + (parts.Length > 1 ? int.Parse(parts[1], CultureInfo.InvariantCulture) : 0);
                break;
            case "tag":
                Tags[words[0]] = words[1];
                break;
            case "coat":
                CoatStrength = Shader.PropertyToId(words[0]);
                break;
            case "needs":
                NeedsOpaqueTexture = rest == "OpaqueTexture" ? true : throw new FormatException($"There is no {rest}.");
                break;
            case "keywords":
                Keywords.Declare(words);
                break;
            case "property":
                float Number(int i) => words.Length > i ? float.Parse(words[i], CultureInfo.InvariantCulture) : 0f;
                bool isTexture = words[0] == "texture";
                Properties[Shader.PropertyToId(words[1])] = isTexture
                    ? (default, words.ElementAtOrDefault(2) ?? "white")
                    : (new(Number(2), Number(3), Number(4), Number(5)), null);
                Declared.RemoveAll(property => property.Name == words[1]);
                Declared.Add(new(words[1], KindOf(words[0]), Properties[Shader.PropertyToId(words[1])].Vector));
                if (isTexture)
                    Properties.TryAdd(Shader.PropertyToId(words[1] + "_ST"), (new(1, 1, 0, 0), null));
                break;
            case "pass":
                ShaderPass pass = new(words[0], new());
                foreach (string[] state in words.Skip(1).Select(word => word.Split('=', 2)))
                    if (state[0] == "lod")
                        pass = pass with { Lod = int.Parse(state[1], CultureInfo.InvariantCulture) };
                    else
                        pass.States.Read(state[0], state[1]);
                Passes.Add(pass);
                break;
        }
    }

    private static ShaderPropertyKind KindOf(string word) =>
        word switch
        {
            "texture" => ShaderPropertyKind.Texture,
            "color" => ShaderPropertyKind.Color,
            "vector" => ShaderPropertyKind.Vector,
            _ => ShaderPropertyKind.Float,
        };

    /// <summary>Whether the name occurs in the code or in what it includes.</summary>
    public bool Mentions(string name, ShaderLibrary library) => (names ??= Names(library)).Contains(name);

    private HashSet<string> Names(ShaderLibrary library) =>
        [.. Word().Matches(WithIncludes(library)).Select(word => word.Value)];

    /// <summary>The code with all that it includes.</summary>
    public string WithIncludes(ShaderLibrary library) =>
        whole ??= ForStage(vertex: true, pass: 0, defines: [], file => library.Include(file) ?? "", files: []);

    [GeneratedRegex(@"\b[A-Za-z_]\w*")]
    private static partial Regex Word();

    /// <summary>Returns the bits of the keywords that occur in the code of a pass.</summary>
    public ulong KeywordsOf(int pass, ShaderLibrary library) =>
        Keywords.Named([
            .. PassCode
                .LinesOf(pass, WithIncludes(library))
                .SelectMany(line => Word().Matches(line))
                .Select(word => word.Value),
            .. ShaderKeywords.OfEveryShader,
        ]);

    /// <summary>
    /// Builds the source for one stage. The driver's messages use the original line numbers, and indices into <paramref
    /// name="files"/> as source numbers.
    /// </summary>
    public string ForStage(
        bool vertex,
        int pass,
        IEnumerable<string> defines,
        Func<string, string?> include,
        List<string> files
    )
    {
        StringBuilder text = new("#version 330 core\n");
        text.Append(vertex ? "#define VERTEX\n" : "#define FRAGMENT\n")
            .Append(CultureInfo.InvariantCulture, $"#define PASS {pass}\n");
        text.Append(vertex ? "#define VARY out\n" : "#define VARY in\n");
        foreach (string define in defines)
            text.Append("#define ").Append(define).Append(define.Contains(' ') ? "\n" : " 1\n");
        files.Clear();
        Append(text, Code, File, name => Includes.GetValueOrDefault(name) ?? include(name), files);
        return text.ToString();
    }

    private static void Append(
        StringBuilder text,
        string code,
        string file,
        Func<string, string?> include,
        List<string> files
    )
    {
        int number = files.Count;
        int line = 0;
        files.Add(file);
        text.Append(CultureInfo.InvariantCulture, $"#line 1 {number}\n");
        foreach (string row in code.Split('\n'))
        {
            line++;
            if (Include().Match(row) is not { Success: true } found)
            {
                // Our pragmas are removed, because strict drivers reject their quotes.
                text.Append(Pragma().IsMatch(row) ? "" : row).Append('\n');
                continue;
            }
            string name = found.Groups[1].Value;
            if (!files.Contains(name))
                Append(
                    text,
                    include(name) ?? throw new FormatException($"{file}:{line}: there is no \"{name}\" to include."),
                    name,
                    include,
                    files
                );
            text.Append(CultureInfo.InvariantCulture, $"#line {line + 1} {number}\n");
        }
    }
}
