namespace Phone;

/// <summary>An error that the Java side raises. It reaches the caller of that very call.</summary>
public sealed class JavaError(string message) : Exception(message);

/// <summary>The methods of one class. A signature reads "Name(ISBL)R": the argument types int, String, boolean and long, and the type of
/// the result, if any; "O" is an object. A method without a body only gets noted.</summary>
internal sealed class JavaClass(string name)
{
    private sealed record Method(string Name, string Arguments, char Result, Func<object?[], object?>? Body)
    {
        public bool Takes(object?[] given) => given.Length == Arguments.Length && given.Zip(Arguments, Fits).All(fits => fits);
    }

    private readonly List<Method> methods = [];
    private readonly Dictionary<string, JavaClass> statics = [];

    public string Name => name;
    /// <summary>The object that a bridge named; answers go to it.</summary>
    public string Listener { get; set; } = "";

    /// <summary>Methods that are only noted; those with a result give 0, an empty text or false.</summary>
    public JavaClass Has(params string[] signatures)
    {
        foreach (string signature in signatures) Add(signature, null);
        return this;
    }

    public JavaClass Has(string signature, Action<object?[]> body) => Add(signature, a => { body(a); return null; });
    public JavaClass Has(string signature, Func<object?[], object?> body) => Add(signature, body);

    private JavaClass Add(string signature, Func<object?[], object?>? body)
    {
        int open = signature.IndexOf('('), close = signature.IndexOf(')');
        methods.Add(new(signature[..open], signature[(open + 1)..close], close + 1 < signature.Length ? signature[close + 1] : 'V', body));
        return this;
    }

    /// <summary>A method whose first argument names the object to answer to.</summary>
    public JavaClass HasListener(string signature) => Has(signature, a => { Listener = (string?)a[0] ?? ""; });

    public JavaClass HasStatic(string field, JavaClass value) { statics[field] = value; return this; }

    public JavaClass Static(string field) => statics.GetValueOrDefault(field) ?? throw new JavaError($"NoSuchFieldError: {name}.{field}");

    /// <param name="result">The type that the caller expects; none for a call without result.</param>
    public object? Call(string method, object?[] arguments, Type? result)
    {
        Method found = methods.Find(m => m.Name == method && m.Takes(arguments))
            ?? throw new JavaError($"NoSuchMethodError: {name}.{method}({string.Join(", ", arguments.Select(a => a?.GetType().Name ?? "null"))})");
        if (result is not null && result != ResultType(found.Result)) throw new JavaError($"NoSuchMethodError: {name}.{method} gives no {result.Name}");
        return found.Body is not null ? found.Body(arguments) : found.Result switch { 'I' => 0, 'S' => "", 'B' => false, _ => null };
    }

    private static bool Fits(object? value, char type) => type switch
    {
        'I' => value is int,
        'L' => value is long,
        'B' => value is bool,
        _ => value is null or string,
    };

    private static Type? ResultType(char type) => type switch
    {
        'I' => typeof(int),
        'S' => typeof(string),
        'B' => typeof(bool),
        'O' => typeof(Stage.IJavaObject),
        _ => null,
    };
}
