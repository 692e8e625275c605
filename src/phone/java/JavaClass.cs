namespace Phone;

/// <summary>
/// The static methods and fields of one class, or the methods of one object. See <see cref="JavaMethod"/> for the
/// signature format.
/// </summary>
internal class JavaClass(string name)
{
    private readonly List<JavaMethod> methods = [];
    private readonly Dictionary<string, JavaClass> fields = [];
    private readonly List<JavaClass> objects = [];

    public string Name => name;

    /// <summary>The name of the scene object that receives this class's messages.</summary>
    public string Listener { get; protected set; } = "";

    /// <summary>
    /// "Class.Method", with and without the package, for its own methods and those of the objects that it hands out.
    /// </summary>
    public IEnumerable<string> MethodNames =>
        methods
            .SelectMany(method => new[] { $"{name}.{method.Name}", $"{WithoutPackage(name)}.{method.Name}" })
            .Concat(objects.Concat(fields.Values).SelectMany(held => held.MethodNames));

    public static string WithoutPackage(string name) => name[(name.LastIndexOf('.') + 1)..];

    public JavaClass Field(string field) =>
        fields.GetValueOrDefault(field) ?? throw new JavaError($"NoSuchFieldError: {name}.{field}");

    /// <param name="result">The type that the caller expects, or null for a void call.</param>
    public JavaMethod Method(string method, object?[] arguments, Type? result)
    {
        JavaMethod found =
            methods.Find(known => known.Name == method && known.Takes(arguments))
            ?? throw new JavaError(
                $"NoSuchMethodError: {name}.{method}({string.Join(", ", arguments.Select(given => given?.GetType().Name ?? "null"))})"
            );
        return result is null || result == found.Result
            ? found
            : throw new JavaError($"NoSuchMethodError: {name}.{method} gives no {result.Name}");
    }

    protected void Holds(string field, JavaClass value) => fields[field] = value;

    /// <summary>Declares methods that do nothing except appear in the journal.</summary>
    protected void RecordsOnly(params string[] signatures) =>
        methods.AddRange(signatures.Select(signature => new JavaMethod(signature, null)));

    protected void Gives(string signature, Func<Invocation, object?> body) => methods.Add(new(signature, body));

    protected void HandsOut(string signature, JavaClass value)
    {
        objects.Add(value);
        Gives(signature, _ => value);
    }

    protected void Does(string signature, Action<Invocation> body) =>
        Gives(
            signature,
            call =>
            {
                body(call);
                return null;
            }
        );

    protected void Answers(string signature, string method, string text) =>
        Does(signature, call => call.Reply(method, text));

    /// <summary>Declares a method whose first argument is the name of the listener object.</summary>
    protected void SetsListener(string signature, Action<Invocation>? then = null) =>
        Does(
            signature,
            call =>
            {
                Listener = call.Text(0) ?? "";
                then?.Invoke(call);
            }
        );
}
