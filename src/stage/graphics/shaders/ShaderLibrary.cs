using System.Reflection;
using System.Text.RegularExpressions;
using Stage.Profiling;

namespace Stage.Graphics;

/// <summary>
/// Finds shaders by their declared names: first in the open archives, which an update may have brought, and then in the
/// package. The standard ones are embedded in the program, because nothing can be drawn without them.
/// </summary>
internal sealed partial class ShaderLibrary(string content)
{
    private const string Inside = "shaders/";
    private static readonly Assembly Program = typeof(ShaderLibrary).Assembly;
    private readonly string folder = Path.Combine(content, "shaders");
    private readonly Dictionary<string, Shader> known = [];

    /// <summary>The names of shaders in archives that have opened since those names were last looked up.</summary>
    private readonly HashSet<string> archived = [];
    private Dictionary<string, string>? files;

    /// <summary>
    /// Registers a shader that was loaded another way, such as from an archive. It often has the same text as that of the
    /// package.
    /// </summary>
    public void Add(Shader shader)
    {
        if (known.TryGetValue(shader.Name, out Shader? earlier) && earlier != null)
            shader.ShareVariants(earlier, this);
        known[shader.Name] = shader;
        archived.Remove(shader.Name);
    }

    /// <summary>Call this when an archive has opened: what it has replaces the package's shader of the same name.</summary>
    public void Expect(IEnumerable<string> names) => archived.UnionWith(names);

    public Shader? Find(string name)
    {
        bool isArchived = archived.Remove(name);
        if (known.TryGetValue(name, out Shader? shader) && shader != null && !isArchived)
            return shader;
        using var _ = SlowFrames.Measure("shader", name);
        Shader? newer = AssetArchive.FindShader(name);
        if (newer != null)
            return newer;
        if (shader != null)
            return shader;
        files ??= List();
        if (!files.TryGetValue(name, out string? file) || Include(file) is not { } text)
            return null;
        return known[name] = new Shader(text, file);
    }

    /// <summary>Returns a standard shader that the pipeline depends on, and throws if it is missing.</summary>
    public Shader Need(string name)
    {
        Shader? shader = Find(name);
        return shader != null
            ? shader
            : throw new InvalidOperationException($"The standard shader \"{name}\" is missing.");
    }

    /// <summary>Returns the text of a file in the shader folder, or null if it does not exist.</summary>
    public string? Include(string file)
    {
        string path = Path.Combine(folder, file);
        return File.Exists(path) ? File.ReadAllText(path) : Standard(file);
    }

    /// <summary>Returns the text of a file that is embedded in the program, or null if it does not exist.</summary>
    public static string? Standard(string file)
    {
        using Stream? stream = Program.GetManifestResourceStream(Inside + file);
        return stream is null ? null : new StreamReader(stream).ReadToEnd();
    }

    private Dictionary<string, string> List()
    {
        Dictionary<string, string> found = [];
        IEnumerable<string> names = Program
            .GetManifestResourceNames()
            .Where(n => n.StartsWith(Inside, StringComparison.Ordinal))
            .Select(n => n[Inside.Length..]);
        if (Directory.Exists(folder))
            names = names.Concat(
                Directory
                    .EnumerateFiles(folder, "*.glsl", SearchOption.AllDirectories)
                    .Select(f => Path.GetRelativePath(folder, f))
            );
        foreach (string file in names)
            if (Name().Match(Include(file) ?? "") is { Success: true } name)
                found[name.Groups[1].Value] = file;
        return found;
    }

    [GeneratedRegex("""^\s*#pragma\s+shader\s+"([^"]+)""", RegexOptions.Multiline)]
    private static partial Regex Name();
}
