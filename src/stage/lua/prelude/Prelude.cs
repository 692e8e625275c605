using System.Text;

namespace LuaRuntime;

/// <summary>The functions of the prelude that the program calls, under their names there.</summary>
internal enum Offer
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
/// The part of the runtime that is written in Lua, because it has to raise script errors or may meet them: the chunks
/// of this folder. They run when a state is made.
/// </summary>
internal sealed unsafe class Prelude
{
    private readonly LuaState state;
    private readonly int[] offers;

    public Prelude(LuaState state)
    {
        this.state = state;
        nint stack = state.Handle;
        Interpreter.NewTable(stack, 0, 32);
        PreludeServices.Push(state, stack);
        foreach (string chunk in (ReadOnlySpan<string>)["classes", "values", "environment"])
            Open(stack, chunk);

        string[] names = Enum.GetNames<Offer>();
        offers = new int[names.Length];
        for (int i = 0; i < names.Length; i++)
        {
            Interpreter.Push(stack, char.ToLowerInvariant(names[i][0]) + names[i][1..]);
            Interpreter.RawGet(stack, 1);
            offers[i] = Interpreter.Hold(stack, Interpreter.Registry);
        }
        Interpreter.SetTop(stack, 0);
    }

    /// <summary>The number under which the function is held.</summary>
    public int this[Offer offer] => offers[(int)offer];

    /// <summary>Its errors are the caller's.</summary>
    public void Call(Offer offer, params ReadOnlySpan<object?> arguments) => Ask(offer, 0, arguments).Dispose();

    /// <summary>The same for a function with results.</summary>
    public ScriptResults Ask(Offer offer, int results, params ReadOnlySpan<object?> arguments)
    {
        ScriptCall call = Begin(offer);
        foreach (object? argument in arguments)
            Push(call.Stack, argument);
        return call.Pushed(arguments.Length).RunOrThrow(results);
    }

    public ScriptCall Begin(Offer offer) => new(state, this[offer]);

    /// <summary>
    /// Runs one of the functions that only make or take apart a value, with its arguments above it on the stack.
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
        ScriptCall call = Begin(Offer.Preload).With(module);
        Load(call.Stack, module);
        call.Pushed(1).RunOrThrow(0).Dispose();
    }

    /// <summary>Only the few kinds that registration hands over, so that it needs no conversions.</summary>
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
    /// Each chunk gets the two tables at the bottom of the stack: the offers, to fill, and the program's services.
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
