using System.Runtime.CompilerServices;

namespace LuaRuntime;

/// <summary>
/// A Lua function. Calls are protected: an error is logged as "message => trace" and reported, and the call returns the
/// default value. A result of the wrong type throws <see cref="LuaException"/>; calling a released function throws
/// <see cref="ObjectDisposedException"/>. After the state is closed, a call does nothing.
/// </summary>
public sealed class LuaFunction : LuaReference
{
    internal LuaFunction(LuaState state, int reference)
        : base(state, reference) { }

    /// <summary>A new reference to the same function, which must be disposed of separately.</summary>
    public LuaFunction Share() => new(State, HoldAgain());

    public void Call() => Begin().End();

    public void Call<T1>(T1 a) => Begin().With(a).End();

    public void Call<T1, T2>(T1 a, T2 b) => Begin().With(a).With(b).End();

    public void Call<T1, T2, T3>(T1 a, T2 b, T3 c) => Begin().With(a).With(b).With(c).End();

    public void Call<T1, T2, T3, T4>(T1 a, T2 b, T3 c, T4 d) => Begin().With(a).With(b).With(c).With(d).End();

    public void Call<T1, T2, T3, T4, T5>(T1 a, T2 b, T3 c, T4 d, T5 e) =>
        Begin().With(a).With(b).With(c).With(d).With(e).End();

    public void Call<T1, T2, T3, T4, T5, T6>(T1 a, T2 b, T3 c, T4 d, T5 e, T6 f) =>
        Begin().With(a).With(b).With(c).With(d).With(e).With(f).End();

    public R Invoke<R>() => Begin().End<R>();

    public R Invoke<T1, R>(T1 a) => Begin().With(a).End<R>();

    public R Invoke<T1, T2, R>(T1 a, T2 b) => Begin().With(a).With(b).End<R>();

    public R Invoke<T1, T2, T3, R>(T1 a, T2 b, T3 c) => Begin().With(a).With(b).With(c).End<R>();

    public R Invoke<T1, T2, T3, T4, R>(T1 a, T2 b, T3 c, T4 d) => Begin().With(a).With(b).With(c).With(d).End<R>();

    /// <summary>Calls with any number of arguments and returns all results, or null if the call failed.</summary>
    public object?[]? CallAll(params object?[] arguments)
    {
        if (!CanCall())
            return null;
        // Arguments and results are passed in a table, because the Lua stack may have little room left.
        ScriptCall call = State.Prelude.Begin(PreludeFunction.Spread).With(this).With(arguments.Length);
        State.Note(Reference);
        Interpreter.NewTable(call.Stack, arguments.Length, 0);
        for (int i = 0; i < arguments.Length; i++)
        {
            Script.Push(call.Stack, arguments[i]);
            Interpreter.RawSet(call.Stack, -2, i + 1);
        }
        if (!call.Pushed(1).RunOrReport(2))
            return null;
        using ScriptResults results = call.Results;
        return Items.Read<object?>(call.Stack, results.First + 1, Script.To<int>(call.Stack, results.First));
    }

    /// <summary>Every call that is begun must be ended before the next begins.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public ScriptCall Begin() => CanCall() ? new(State, Reference) : default;

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private bool CanCall()
    {
        if (!State.IsOpen)
            return false;
        ObjectDisposedException.ThrowIf(Reference == 0, this);
        State.CheckThread();
        return true;
    }
}
