using System.Text.RegularExpressions;
using Stage.Web;

/// <summary>
/// Redacts logins, signatures and unredeemed codes in logs and error reports. Data sent to scripts and services is not
/// redacted.
/// </summary>
internal static partial class Secrets
{
    public static string Hide(string? secret) => string.IsNullOrEmpty(secret) ? "" : "***";

    /// <summary>
    /// Redacts addresses, and the values of secret keys in JSON (valid, malformed or nested in a JSON string) and form
    /// data.
    /// </summary>
    public static string HideIn(string? text) =>
        LoggedAddress.In(KeyAndValue().Replace(text ?? "", "${key}${quote}***${quote}"));

    /// <summary>
    /// Redacts the whole text unless it looks like a JSON object, since it may be a bare secret passed by mistake.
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
