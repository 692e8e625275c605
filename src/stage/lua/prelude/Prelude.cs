using System.Text;

namespace LuaRuntime;

/// <summary>The prelude's functions that C# calls, by their names there.</summary>
internal enum PreludeFunction
{
    Trace,
    BeginModule,
    Close,
    BeginClass,
    Register,
    Variable,
    Constant,
    Indexer,
    Items,
    Enumeration,
    Lazy,
    OpenLazy,
    Get,
    Set,
    Find,
    Spread,
    Require,
    OpenNative,
    Preload,
    Collect,
    Long,
    Ulong,
    Split,
    Vector2,
    Vector3,
    Vector4,
    Quaternion,
    Color,
    VectorClasses,
}

/// <summary>
/// The part of the runtime that is written in Lua, because it has to raise or may meet Lua errors: the chunks of this
/// folder. They run when a state is created.
/// </summary>
internal sealed unsafe class Prelude
{
    private readonly LuaState state;
    private readonly int[] functions;

    public Prelude(LuaState state)
    {
        this.state = state;
        nint stack = state.Handle;
        Interpreter.NewTable(stack, 0, 32);
        PreludeServices.Push(state, stack);
        foreach (string chunk in (ReadOnlySpan<string>)["classes", "values", "environment"])
            Open(stack, chunk);

        string[] names = Enum.GetNames<PreludeFunction>();
        functions = new int[names.Length];
        for (int i = 0; i < names.Length; i++)
        {
            Interpreter.Push(stack, char.ToLowerInvariant(names[i][0]) + names[i][1..]);
            Interpreter.RawGet(stack, 1);
            functions[i] = Interpreter.Hold(stack, Interpreter.Registry);
        }
        Interpreter.SetTop(stack, 0);
    }

    /// <summary>The function's registry index.</summary>
    public int this[PreludeFunction function] => functions[(int)function];

    /// <summary>Calls a function of the prelude. Its errors are thrown to the caller.</summary>
    public void Call(PreludeFunction function, params ReadOnlySpan<object?> arguments) =>
        Ask(function, 0, arguments).Dispose();

    /// <summary>Like <see cref="Call"/>, for a function with results.</summary>
    public ScriptResults Ask(PreludeFunction function, int results, params ReadOnlySpan<object?> arguments)
    {
        ScriptCall call = Begin(function);
        foreach (object? argument in arguments)
            Push(call.Stack, argument);
        return call.Pushed(arguments.Length).RunOrThrow(results);
    }

    public ScriptCall Begin(PreludeFunction function) => new(state, this[function]);

    /// <summary>
    /// Calls one of the functions that only build or split a value, with its arguments already on the stack.
    /// </summary>
    public static void Convert(nint stack, int arguments, int results)
    {
        if (Interpreter.Call(stack, arguments, results, 0) == 0)
            return;
        Interpreter.Pop(stack);
        throw new LuaException("no room left for a value: the scripts' stack or memory is full");
    }

    /// <summary>Lets scripts require another chunk of this folder.</summary>
    public void Preload(string module)
    {
        ScriptCall call = Begin(PreludeFunction.Preload).With(module);
        Load(call.Stack, module);
        call.Pushed(1).RunOrThrow(0).Dispose();
    }

    /// <summary>Handles only the few types that registration passes, so that it needs no conversions.</summary>
    private void Push(nint stack, object? argument)
    {
        switch (argument)
        {
            case string text:
                Interpreter.Push(stack, text);
                break;
            case nint wrapper:
                ManagedFunctions.Push(stack, (delegate* <nint, int>)wrapper);
                break;
            case int number:
                Interpreter.Push(stack, number);
                break;
            case double number:
                Interpreter.Push(stack, number);
                break;
            case bool flag:
                Interpreter.PushBoolean(stack, flag ? 1 : 0);
                break;
            case ScriptFunction function:
                state.Functions.Push(stack, function);
                break;
            default:
                Interpreter.PushNil(stack);
                break;
        }
    }

    /// <summary>
    /// Runs a chunk with the two tables at the bottom of the stack: the one that it fills with its functions, and the
    /// services of C#.
    /// </summary>
    private static void Open(nint stack, string chunk)
    {
        Load(stack, chunk);
        Interpreter.Copy(stack, 1);
        Interpreter.Copy(stack, 2);
        if (Interpreter.Call(stack, 2, 0, 0) != 0)
            throw Broken(stack);
    }

    private static void Load(nint stack, string chunk)
    {
        using Stream source = typeof(Prelude).Assembly.GetManifestResourceStream(chunk + ".lua")!;
        byte[] code = new byte[source.Length];
        source.ReadExactly(code);
        if (!Interpreter.Load(stack, code, $"@{chunk}.lua"))
            throw Broken(stack);
    }

    private static InvalidOperationException Broken(nint stack) =>
        new(Encoding.UTF8.GetString(Interpreter.Bytes(stack, -1)));
}
