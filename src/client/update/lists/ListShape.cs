namespace VQ.Manager;

/// <summary>
/// Tells a server's list from what only comes in its place: a network's login page, or a list whose connection ended
/// early and that had no declared length. Lists carry no digest, and a saved one is never doubted again.
/// </summary>
public static class ListShape
{
    private const int Fields = 6;
    private const int Md5Digits = 32;

    /// <summary>What is wrong with the text; none when it can be a whole list, as the empty text can.</summary>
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

    /// <summary>
    /// The same for a list of all updates. Entries below the last header count as version 1, so that is the block they
    /// must stand in.
    /// </summary>
    public static string? FindFlawInUpdates(string text)
    {
        string[] lines = text.TrimEnd().Split('\n');
        int last = Array.FindLastIndex(lines, IsHeader);
        bool lacksOlderBlocks = last >= 0 && last < lines.Length - 1 && VQ_DownloadHelper.VersionOf(lines[last]) > 1;
        return FindFlaw(text) ?? (lacksOlderBlocks ? "The list ends before its first update" : null);
    }

    /// <summary>
    /// Some servers leave the last line end out. That looks just like a cut in a hash or in a header's number.
    /// </summary>
    public static bool MayBeCut(string text) => EndsInLine(text) && text.Contains('|');

    private static bool EndsInLine(string text) => text.Length > 0 && text[^1] != '\n';

    private static bool IsWhole(string line) =>
        IsHeader(line) ? line.Contains('.') && char.IsAsciiDigit(line[^1]) : line.Split('|').Length >= Fields;

    private static bool IsHeader(string line) =>
        line.StartsWith(VQ_DownloadFileData.VersionMark, StringComparison.Ordinal);

    private static bool IsEntry(string line) =>
        new VQ_DownloadFileData(line, 0).md5 is { Length: Md5Digits } md5 && md5.All(char.IsAsciiHexDigit);
}
