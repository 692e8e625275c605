namespace VQ.Manager;

/// <summary>
/// Checks that a response is a complete list, and not a captive portal's page or a truncated body without
/// Content-Length. Lists have no checksum, and a saved list is never checked again.
/// </summary>
public static class ListShape
{
    private const int Fields = 6;
    private const int Md5Digits = 32;

    /// <summary>
    /// Returns what is wrong with the text, or null if it can be a complete list. A play list may be empty.
    /// </summary>
    public static string? FindFlaw(string text)
    {
        string[] lines = text.Split('\n', StringSplitOptions.RemoveEmptyEntries | StringSplitOptions.TrimEntries);
        if (lines is not [var first, ..])
            return null;
        if (!IsHeader(first) && !IsEntry(first))
            return "The answer is no list";
        bool isCutInLine = EndsInLine(text) && !IsWhole(lines[^1]);
        return isCutInLine ? "The list ends in the middle of a line" : null;
    }

    /// <summary>Checks a cumulative update list.</summary>
    /// <param name="version">The update that the list is of.</param>
    public static string? FindFlawInUpdates(string text, int version)
    {
        if (string.IsNullOrWhiteSpace(text))
            return "The list is empty";
        string[] lines = text.TrimEnd().Split('\n');
        return FindFlaw(text)
            ?? (EndsInLine(text) && EndsInHeader(lines, version) ? "The list ends in the middle of a header" : null);
    }

    /// <summary>The blocks are one version apart, so a last header without its end names a wrong version.</summary>
    private static bool EndsInHeader(string[] lines, int version)
    {
        string[] headers = Array.FindAll(lines, IsHeader);
        int expected = headers is [.., var above, _] ? VQ_DownloadHelper.VersionOf(above) - 1 : version;
        return IsHeader(lines[^1]) && VQ_DownloadHelper.VersionOf(lines[^1]) != expected;
    }

    /// <summary>
    /// Some servers omit the final line break, which cannot be told from a truncated hash or version number, and some the
    /// oldest updates.
    /// </summary>
    public static bool MayBeCut(string text) => (EndsInLine(text) && text.Contains('|')) || OldestUpdate(text) > 1;

    /// <summary>Returns the version of the last header, or 0 if there is none.</summary>
    public static int OldestUpdate(string text)
    {
        int start = text.LastIndexOf(VQ_DownloadFileData.VersionMark, StringComparison.Ordinal);
        return start < 0 ? 0 : VQ_DownloadHelper.VersionOf(text[start..].Split('\n')[0].Trim());
    }

    private static bool EndsInLine(string text) => text.Length > 0 && text[^1] != '\n';

    private static bool IsWhole(string line) =>
        IsHeader(line) ? line.Contains('.') && char.IsAsciiDigit(line[^1]) : line.Split('|').Length >= Fields;

    private static bool IsHeader(string line) =>
        line.StartsWith(VQ_DownloadFileData.VersionMark, StringComparison.Ordinal);

    private static bool IsEntry(string line) =>
        new VQ_DownloadFileData(line, 0).md5 is { Length: Md5Digits } md5 && md5.All(char.IsAsciiHexDigit);
}
