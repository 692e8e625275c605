using System.Text.RegularExpressions;

namespace Stage.Tests;

/// <summary>What graphics cards need of every shader in the project, and the software driver does not show.</summary>
public sealed partial class ShaderFileTests
{
    private static readonly string[] Derivatives = ["texture", "dFdx", "dFdy", "fwidth"];

    /// <summary>
    /// A texture's mipmap level comes from the neighbouring pixels, where it is undefined once one of them was discarded.
    /// </summary>
    [Fact]
    public void Pixels_are_discarded_only_after_all_textures_were_read()
    {
        List<string> wrong = [];
        foreach (string folder in (string[])["content", "sample", "starter", "tools/workshop"])
        foreach (
            string file in Directory.EnumerateFiles(Repository.File(folder), "*.glsl", SearchOption.AllDirectories)
        )
        {
            (string Name, string Body)[] functions =
            [
                .. Function().Matches(WithIncludes(file, [])).Select(f => (f.Groups[1].Value, f.Groups[2].Value)),
            ];
            Regex reads = CallsOf(Derivatives, functions);
            Regex discards = CallsOf(["discard"], functions);
            foreach (var (name, body) in functions)
                if (
                    discards.Match(body) is { Success: true } first
                    && reads.Match(body, body.IndexOf(';', first.Index)) is { Success: true } late
                )
                    wrong.Add($"{file}: {name} calls {late} after {first}");
        }
        Assert.True(wrong.Count == 0, string.Join('\n', wrong));
    }

    /// <summary>Finds these names, and calls of the functions that use them, directly or not.</summary>
    private static Regex CallsOf(string[] names, (string Name, string Body)[] functions)
    {
        HashSet<string> found = [.. names];
        while (true)
        {
            Regex calls = new($@"\b({string.Join('|', found)})(?=\(|;)");
            int before = found.Count;
            found.UnionWith(functions.Where(f => calls.IsMatch(f.Body)).Select(f => f.Name));
            if (found.Count == before)
                return calls;
        }
    }

    private static string WithIncludes(string file, HashSet<string> seen) =>
        Include()
            .Replace(
                Comment().Replace(File.ReadAllText(file), ""),
                include =>
                    seen.Add(include.Groups[1].Value)
                        ? WithIncludes(Repository.File("content/boot/shaders/" + include.Groups[1].Value), seen)
                        : ""
            );

    [GeneratedRegex(@"//.*")]
    private static partial Regex Comment();

    [GeneratedRegex("""^#include "(.*)"$""", RegexOptions.Multiline)]
    private static partial Regex Include();

    /// <summary>A function on one line, or one whose closing brace begins a line.</summary>
    [GeneratedRegex(@"^\w[\w ]* (\w+)\([^;{}]*\)\s*(\{.*\}$|\{\n(?s:.*?)^\})", RegexOptions.Multiline)]
    private static partial Regex Function();
}
