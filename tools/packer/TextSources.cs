namespace Packer;

/// <summary>Decides which sources without a compiler become text assets, and explains why the others do not.</summary>
internal static class TextSources
{
    private const string Json = ".json";

    private static readonly string[] Extensions =
    [
        "",
        ".txt",
        ".bytes",
        Json,
        ".xml",
        ".yaml",
        ".yml",
        ".ini",
        ".csv",
        ".tsv",
        ".md",
        ".html",
        ".lua",
        ".proto",
        ".pb",
    ];

    private static IEnumerable<string> CompiledEndings =>
        AssetKinds.All.SelectMany(kind => kind.Endings).Append(AssetCompiler.DataEnding);

    /// <summary>Returns why this source is probably not meant as text, or null if it is.</summary>
    public static string? Objection(string path)
    {
        string extension = Path.GetExtension(path).ToLowerInvariant();
        if (!Extensions.Contains(extension))
        {
            string known = string.Join(' ', CompiledEndings.Where(ending => !ending.EndsWith(Json)).Distinct().Order());
            return $"There is no compiler for \"{extension}\" files, only for {known}. "
                + "To pack the file as it is, add \".bytes\" to its name or move it to \"files\".";
        }
        if (extension != Json)
            return null;
        string described = path[..^Json.Length];
        if (AssetKinds.OfFile(described) is not null)
            return $"These are settings for \"{described}\", which does not exist.";
        string written = Path.GetExtension(described).ToLowerInvariant() + Json;
        string? meant = CompiledEndings
            .Where(ending => ending.EndsWith(Json) && EditDistance(ending, written) <= (ending.Length > 10 ? 2 : 1))
            .MinBy(ending => EditDistance(ending, written));
        return meant is null ? null : $"Is \"{meant}\" meant? To pack the file as text, add \".txt\" to its name.";
    }

    /// <summary>The Levenshtein distance: how many letters must be inserted, deleted or replaced.</summary>
    private static int EditDistance(string a, string b)
    {
        int[] above = [.. Enumerable.Range(0, b.Length + 1)];
        foreach (char letter in a)
        {
            int[] row = new int[above.Length];
            row[0] = above[0] + 1;
            for (int i = 1; i < row.Length; i++)
                row[i] = Math.Min(Math.Min(above[i], row[i - 1]) + 1, above[i - 1] + (letter == b[i - 1] ? 0 : 1));
            above = row;
        }
        return above[^1];
    }
}
