namespace Phone;

/// <summary>One call from the client, with its arguments as they were typed. Calls are numbered from 1.</summary>
public sealed record JavaCall(int Number, string Class, string Method, bool IsStatic, object?[] Arguments, int Thread)
{
    /// <summary>Without the package; the types show: <c>Ads.Show("text", 3, 3L, True, null)</c>.</summary>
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
