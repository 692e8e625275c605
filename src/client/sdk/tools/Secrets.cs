using System.Text.RegularExpressions;

namespace VQ.SDK;

/// <summary>Keeps logins, signatures and unredeemed codes out of the log. Only logged texts pass through here.</summary>
internal static partial class Secrets
{
    public static string Hide(string? secret) => string.IsNullOrEmpty(secret) ? "" : "***";

    /// <summary>A JSON text with the values of its secret keys hidden, whether the text is whole or cut.</summary>
    public static string HideIn(string? json) => Values().Replace(json ?? "", "$1\"***\"");

    [GeneratedRegex("""("(?:token|cdkey|sign|nonce)"\s*:\s*)(?:"(?:[^"\\]|\\.)*(?:"|\\?$)|[^",\s}\]]+)""", RegexOptions.IgnoreCase | RegexOptions.Singleline)]
    private static partial Regex Values();
}
