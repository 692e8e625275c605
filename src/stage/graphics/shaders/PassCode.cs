using System.Globalization;
using System.Text.RegularExpressions;

namespace Stage.Graphics;

/// <summary>
/// Selects the lines of a shader's source that one pass can compile. It evaluates what conditions say about PASS, and
/// takes it that all else may or may not hold.
/// </summary>
internal static partial class PassCode
{
    /// <param name="IsOpen">Whether the current branch of an #if can be compiled.</param>
    /// <param name="IsElseOpen">Whether a later branch can be.</param>
    private readonly record struct Branches(bool IsOpen, bool IsElseOpen);

    public static IEnumerable<string> LinesOf(int pass, string source)
    {
        Stack<Branches> open = new([new(true, false)]);
        foreach (string line in source.Split('\n'))
        {
            if (Directive().Match(line) is { Success: true } directive)
            {
                string kind = directive.Groups[1].Value;
                bool isNested = kind.StartsWith("if", StringComparison.Ordinal);
                if (!isNested && open.Count == 1)
                    continue; // there is no #if, which the driver reports
                bool canBe = isNested ? open.Peek().IsOpen : open.Pop().IsElseOpen;
                string condition = kind is "if" or "elif" ? directive.Groups[2].Value : "";
                if (kind != "endif")
                    open.Push(
                        new(
                            canBe && Holds(condition, pass, unknown: true),
                            canBe && kind != "else" && !Holds(condition, pass, unknown: false)
                        )
                    );
            }
            if (open.Peek().IsOpen)
                yield return line;
        }
    }

    /// <param name="unknown">What to take for terms that are not about the pass.</param>
    private static bool Holds(string condition, int pass, bool unknown) =>
        condition.Replace("defined(", "").Contains('(')
            ? unknown
            : condition.Split("||").Any(all => all.Split("&&").All(term => TermHolds(term, pass) ?? unknown));

    private static bool? TermHolds(string term, int pass)
    {
        if (AboutPass().Match(term) is not { Success: true } about)
            return null;
        int number = int.Parse(about.Groups[2].Value, CultureInfo.InvariantCulture);
        return about.Groups[1].Value switch
        {
            "==" => pass == number,
            "!=" => pass != number,
            "<" => pass < number,
            "<=" => pass <= number,
            ">" => pass > number,
            _ => pass >= number,
        };
    }

    [GeneratedRegex(@"^\s*#\s*(if|ifdef|ifndef|elif|else|endif)\b(.*?)(//.*)?$")]
    private static partial Regex Directive();

    [GeneratedRegex(@"^\s*PASS\s*([=!<>]=|<|>)\s*(\d+)\s*$")]
    private static partial Regex AboutPass();
}
