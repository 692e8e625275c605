using System.Text.RegularExpressions;

namespace Player;

/// <summary>
/// Shortens a script error to what concerns the game's author: the message, and their own lines in the trace.
/// </summary>
internal static partial class ScriptErrors
{
    private const string TraceHeading = "stack traceback:";
    private const string ExceptionHeading = "LuaRuntime.LuaException: ";

    public static bool Is(string text) =>
        text.Contains(TraceHeading, StringComparison.Ordinal)
        || text.StartsWith(ExceptionHeading, StringComparison.Ordinal);

    /// <summary>The result begins with the script's name and line, if the message or the trace has them.</summary>
    public static string Shorten(string error)
    {
        string text = string.Join('\n', OwnLines(error));
        if (WrongArguments().IsMatch(text))
            text += "\nIs there a '.' in place of a ':', or a misspelt name, which reads as nil?";
        return Place().IsMatch(text) ? text : PlaceIn(error) + text;
    }

    /// <summary>
    /// Returns the trace's innermost line of a game script, as "Logic/Bag:12: ", or "" if it has none.
    /// </summary>
    public static string PlaceIn(string trace) =>
        OwnLines(trace)
            .Where(line => line[0] == '\t')
            .Select(line => Place().Match(line[1..]).Value)
            .FirstOrDefault(place => place.Length > 0)
        ?? "";

    private static IEnumerable<string> OwnLines(string error) =>
        error
            .Replace(ExceptionHeading, "")
            .Replace($" => {TraceHeading}", "")
            .Split('\n')
            .Where(line => line is not ("" or TraceHeading) && !RuntimeFrame().IsMatch(line));

    /// <summary>
    /// A frame of C#, of a native function, of the prelude, or of the boot content's beats and routines.
    /// </summary>
    [GeneratedRegex(@"^(   (at|of) |\t(\[C\]|\[builtin#\d+\]|(classes|environment|values|pb)\.lua|Beats|Routines):)")]
    private static partial Regex RuntimeFrame();

    [GeneratedRegex(@"^[^:\n]+:\d+: ")]
    private static partial Regex Place();

    [GeneratedRegex(@"^(no overload for method takes|bad argument #\d+ \(.*, got nil\)$)", RegexOptions.Multiline)]
    private static partial Regex WrongArguments();
}
