using Stage;

namespace Phone;

/// <summary>
/// One method. Its signature reads "Name(ISBL)R": the argument types int, String, boolean and long, and the type of the
/// result, if any; "O" is an object.
/// </summary>
internal sealed class JavaMethod
{
    private static readonly Dictionary<char, (Type Type, object? Neutral)> Types = new()
    {
        ['I'] = (typeof(int), 0),
        ['S'] = (typeof(string), ""),
        ['B'] = (typeof(bool), false),
        ['L'] = (typeof(long), 0L),
        ['O'] = (typeof(IJavaObject), null),
    };

    private readonly Type[] parameters;

    /// <param name="body">If null, the method returns 0, an empty string or false.</param>
    public JavaMethod(string signature, Func<Invocation, object?>? body)
    {
        string[] parts = signature.Split('(', ')');
        (Type? result, object? neutral) = parts[2] is [char letter] ? Types[letter] : default;
        Name = parts[0];
        parameters = [.. parts[1].Select(type => Types[type].Type)];
        Result = result;
        Body = body ?? (_ => neutral);
    }

    public string Name { get; }
    public Type? Result { get; }
    public Func<Invocation, object?> Body { get; }

    /// <summary>True if the arguments match the signature. Null matches a string.</summary>
    public bool Takes(object?[] arguments) =>
        arguments.Select(argument => argument?.GetType() ?? typeof(string)).SequenceEqual(parameters);
}
