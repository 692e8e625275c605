using System.Runtime.CompilerServices;

namespace LuaRuntime;

/// <summary>
/// One protected call into the scripts: begun by <see cref="LuaFunction.Begin"/>, given its arguments one by one, and
/// ended. The default value is the call into a closed state, which does nothing.
/// </summary>
public readonly struct ScriptCall
{
    private readonly LuaState state;

    /// <summary>
    /// The height of the stack before the call. Above it lie the message handler, the function and the arguments.
    /// </summary>
    private readonly int top;
    private readonly int arguments;

    internal nint Stack { get; }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    internal ScriptCall(LuaState state, int function)
        : this(state)
    {
        state.Note(function);
        Interpreter.RawGet(Stack, Interpreter.Registry, function);
    }

    /// <summary>The caller pushes the function.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    internal ScriptCall(LuaState state)
        : this(state, state.Running, StackSlots.Count(state.Running), 0) =>
        Interpreter.RawGet(Stack, Interpreter.Registry, state.TraceHandler);

    private ScriptCall(LuaState state, nint stack, int top, int arguments)
    {
        this.state = state;
        this.top = top;
        this.arguments = arguments;
        Stack = stack;
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public ScriptCall With<T>(T argument)
    {
        if (Stack != 0)
            Script.Push(Stack, argument);
        return Pushed(1);
    }

    /// <summary>A script error is logged as "message => trace" and reported, and goes no further.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public void End()
    {
        if (RunOrReport(0))
            state.Leave(Stack, top);
    }

    /// <summary>
    /// The first result; the default after a script error. A result of another type is a <see cref="LuaException"/>.
    /// </summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public R End<R>() => RunOrReport(1) ? Results.Take<R>() : default!;

    /// <summary>A script error is a <see cref="LuaException"/> for the caller. A script that calls os.exit just ends.</summary>
    public void EndOrThrow()
    {
        if (Stack == 0)
            return;
        if (Run(0) is not { } error)
            state.Leave(Stack, top);
        else if (!error.IsExit)
            throw error;
    }

    /// <summary>Counts arguments that the caller has pushed itself.</summary>
    internal ScriptCall Pushed(int count) => new(state, Stack, top, arguments + count);

    /// <summary>Valid after a run without error.</summary>
    internal ScriptResults Results => new(state, Stack, top);

    /// <summary>
    /// Runs the call. Returns the script's error, which ends the call; or null, and then <see cref="Results"/> is
    /// valid.
    /// </summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    internal LuaException? Run(int results) => state.Run(Stack, top, arguments, results);

    internal ScriptResults RunOrThrow(int results) => Run(results) is { } error ? throw error : Results;

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    internal bool RunOrReport(int results)
    {
        if (Stack == 0)
            return false;
        if (Run(results) is not { } error)
            return true;
        LuaState.Report(error);
        return false;
    }
}

/// <summary>The results of a call. They stay on the stack until they are taken or disposed of.</summary>
internal readonly struct ScriptResults(LuaState state, nint stack, int top) : IDisposable
{
    public nint Stack => stack;

    /// <summary>The position of the first result; the others follow.</summary>
    public int First => top + 2;

    /// <summary>The first result, which must be of this type.</summary>
    public T Take<T>()
    {
        try
        {
            return Conversion<T>.Of.Read(stack, First, out T value) ? value : throw Unfit(Conversion<T>.Of.Name);
        }
        finally
        {
            Dispose();
        }
    }

    public void Dispose() => state.Leave(stack, top);

    private LuaException Unfit(string needed) =>
        new($"a script function gave back a {Script.KindName(stack, First)} where a {needed} is needed");
}
