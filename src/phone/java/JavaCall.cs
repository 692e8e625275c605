namespace Phone;

/// <summary>One call from the client, with its typed arguments. Calls are numbered from 1.</summary>
public sealed record JavaCall(int Number, string Class, string Method, bool IsStatic, object?[] Arguments, int Thread)
{
    /// <summary>
    /// Formats the call without its package and with literals that show the types: <c>Ads.Show("text", 3, 3L, True,
    /// null)</c>.
    /// </summary>
    public override string ToString() =>
        $"{JavaClass.WithoutPackage(Class)}.{Method}({string.Join(", ", Arguments.Select(Written))})";

    private static string? Written(object? argument) =>
        argument switch
        {
            null => "null",
            string text => $"\"{text}\"",
            long number => $"{number}L",
            _ => argument.ToString(),
        };
}
