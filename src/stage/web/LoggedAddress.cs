using System.Text.RegularExpressions;

namespace Stage.Web;

/// <summary>
/// Redacts what a web address may carry in secret: the user's part, and the values of the query whatever their names.
/// </summary>
public static partial class LoggedAddress
{
    private const string Secret = "***";

    /// <param name="address">A whole address, which may lack its scheme and contain blanks.</param>
    public static string Of(string? address)
    {
        if (address is null)
            return "";
        int scheme = address.IndexOf("://", StringComparison.Ordinal);
        int start = scheme < 0 ? 0 : scheme + 3;
        return address[..start] + Redact(address[start..]);
    }

    /// <summary>
    /// Redacts the addresses in a text. Each ends at a blank, a quotation mark or, as Chinese has no blanks, at full-width
    /// punctuation.
    /// </summary>
    public static string In(string text) =>
        Addresses()
            .Replace(
                text,
                found => found.Groups["scheme"].Value + Redact(found.Value[found.Groups["scheme"].Length..])
            );

    private static string Redact(string rest)
    {
        rest = User().Replace(rest, Secret + "@");
        int query = rest.AsSpan().IndexOfAny('?', '#') + 1;
        if (query == 0)
            return rest;
        IEnumerable<string> fields = rest[query..]
            .Split('&')
            .Select(field => field.Length == 0 ? "" : field[..(field.IndexOf('=') + 1)] + Secret);
        return rest[..query] + string.Join('&', fields);
    }

    /// <summary>In JSON, slashes and other characters may stand behind backslashes.</summary>
    [GeneratedRegex(
        """
            (?: (?<scheme> : \\* / \\* / ) | \? (?= [\w.%[\]-]+ = ) )
            # Full-width punctuation in a password, or in a value that another one follows, does not end the address.
            (?: (?: [^\s"'<>\\] | \\+ [^\s"'\\] )* [@&] )?
            (?: [^\s"'<>\\-[\p{P}-[\x00-\x7F]]] | \\+ [^\s"'\\] )*
            """,
        RegexOptions.IgnorePatternWhitespace
    )]
    private static partial Regex Addresses();

    /// <summary>A password may contain a "/" by mistake; what follows the colon is then no port.</summary>
    [GeneratedRegex(@"^(?:[^/?#]*|[^/?#:[]*:(?!\d*(?:[/?#]|$)).*)@", RegexOptions.Singleline)]
    private static partial Regex User();
}
