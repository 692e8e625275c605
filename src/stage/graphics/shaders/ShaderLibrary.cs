using System.Reflection;
using System.Text.RegularExpressions;

namespace Stage.Graphics;

/// <summary>
/// Shaders by their own names. Content's come first; the standard ones travel inside the program, since nothing shows
/// without them.
/// </summary>
internal sealed partial class ShaderLibrary(string content)
{
    private const string Inside = "shaders/";
    private static readonly Assembly Program = typeof(ShaderLibrary).Assembly;
    private readonly string folder = Path.Combine(content, "shaders");
    private readonly Dictionary<string, Shader> known = [];
    private Dictionary<string, string>? files;

    /// <summary>Makes a shader known that came another way, such as out of an archive.</summary>
    public void Add(Shader shader) => known[shader.Name] = shader;

    public Shader? Find(string name)
    {
        if (known.TryGetValue(name, out Shader? shader) && shader != null)
            return shader;
        files ??= List();
        if (!files.TryGetValue(name, out string? file) || Include(file) is not { } text)
            return null;
        return known[name] = new Shader(text, file);
    }

    /// <summary>A standard shader that the frame itself needs.</summary>
    public Shader Need(string name)
    {
        Shader? shader = Find(name);
        return shader != null
            ? shader
            : throw new InvalidOperationException($"The standard shader \"{name}\" is missing.");
    }

    /// <summary>The text of a file beside the shaders.</summary>
    public string? Include(string file)
    {
        string path = Path.Combine(folder, file);
        if (File.Exists(path))
            return File.ReadAllText(path);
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
