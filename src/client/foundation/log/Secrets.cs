using System.Text.RegularExpressions;

/// <summary>
/// Keeps logins, signatures and unredeemed codes out of logs and error reports. What goes to a script or a service
/// stays whole.
/// </summary>
internal static partial class Secrets
{
    public static string Hide(string? secret) => string.IsNullOrEmpty(secret) ? "" : "***";

    /// <summary>
    /// The text with the values of its secret keys hidden: in JSON, whether whole, broken or packed into another JSON
    /// text, and in a form or an address.
    /// </summary>
    public static string HideIn(string? text) => KeyAndValue().Replace(text ?? "", "${key}${quote}***${quote}");

    /// <summary>
    /// For a text that should be a JSON object. One that is none may be the bare secret, handed over by mistake.
    /// </summary>
    public static string UnlessRecord(string text) => text.Contains('{') ? text : Hide(text);

    [GeneratedRegex(
        """
            (?<key>
                (?: ^ | ["'{,&?] \s* )                      # not a word in a sentence
                (?: \w*token | cdkey | sign | nonce )
                \\* ["']? \s* [:=] \s* )
            (?: (?<quote> \\* ["'] ) .*?                    # each packing adds backslashes
                (?: (?<!\\) \k<quote> (?= \s* [,}\]] | \r?\n ) # a player may have typed a quote: only one that ends a member counts
                  | \z )
              | [^\s,&"'\\}\]]+ )
            """,
        RegexOptions.IgnoreCase | RegexOptions.Singleline | RegexOptions.IgnorePatternWhitespace
    )]
    private static partial Regex KeyAndValue();
}
