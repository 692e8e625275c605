using System.Text;
using System.Text.Encodings.Web;
using System.Text.Json;

namespace Phone;

/// <summary>One call from the client, with its typed arguments. Calls are numbered from 1.</summary>
public sealed record JavaCall(int Number, string Class, string Method, bool IsStatic, object?[] Arguments, int Thread)
{
    /// <summary>
    /// Formats the call without its package and with literals that show the types: <c>Ads.Show("text", 3, 3L, True,
    /// null)</c>.
    /// </summary>
    public override string ToString() => Format(text => text);

    /// <summary>The same on one line, with texts escaped as in JSON so that they can be read back.</summary>
    public string ToEscapedString() =>
        Format(text =>
            JsonEncodedText.Encode(Encoding.UTF8.GetBytes(text), JavaScriptEncoder.UnsafeRelaxedJsonEscaping).Value
        );

    private string Format(Func<string, string> escape) =>
        $"{JavaClass.WithoutPackage(Class)}.{Method}({string.Join(", ", Arguments.Select(argument => Literal(argument, escape)))})";

    private static string? Literal(object? argument, Func<string, string> escape) =>
        argument switch
        {
            null => "null",
            string text => $"\"{escape(text)}\"",
            long number => $"{number}L",
            _ => argument.ToString(),
        };
}
