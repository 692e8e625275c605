namespace LuaRuntime;

/// <summary>A script function. Calls are protected: an error is logged as "message => trace", reported, and the call returns the
/// default. A result of another type than asked for is a <see cref="LuaException"/>; so is, for a released function, the call itself
/// an <see cref="ObjectDisposedException"/>. After the state is closed a call does nothing.</summary>
public sealed class LuaFunction : LuaReference
{
    internal LuaFunction(LuaState state, int reference) : base(state, reference) { }

    /// <summary>The same function, to be released on its own.</summary>
    public LuaFunction Share() => new(State, HoldAgain());

    public void Call()
    {
        nint s = Begin(out int top);
        if (s != 0) End(s, top, 0);
    }

    public void Call<T1>(T1 a)
    {
        nint s = Begin(out int top);
        if (s == 0) return;
        Script.Push(s, a);
        End(s, top, 1);
    }

    public void Call<T1, T2>(T1 a, T2 b)
    {
        nint s = Begin(out int top);
        if (s == 0) return;
        Script.Push(s, a); Script.Push(s, b);
        End(s, top, 2);
    }

    public void Call<T1, T2, T3>(T1 a, T2 b, T3 c)
    {
        nint s = Begin(out int top);
        if (s == 0) return;
        Script.Push(s, a); Script.Push(s, b); Script.Push(s, c);
        End(s, top, 3);
    }

    public void Call<T1, T2, T3, T4>(T1 a, T2 b, T3 c, T4 d)
    {
        nint s = Begin(out int top);
        if (s == 0) return;
        Script.Push(s, a); Script.Push(s, b); Script.Push(s, c); Script.Push(s, d);
        End(s, top, 4);
    }

    public void Call<T1, T2, T3, T4, T5>(T1 a, T2 b, T3 c, T4 d, T5 e)
    {
        nint s = Begin(out int top);
        if (s == 0) return;
        Script.Push(s, a); Script.Push(s, b); Script.Push(s, c); Script.Push(s, d); Script.Push(s, e);
        End(s, top, 5);
    }

    public void Call<T1, T2, T3, T4, T5, T6>(T1 a, T2 b, T3 c, T4 d, T5 e, T6 f)
    {
        nint s = Begin(out int top);
        if (s == 0) return;
        Script.Push(s, a); Script.Push(s, b); Script.Push(s, c); Script.Push(s, d); Script.Push(s, e); Script.Push(s, f);
        End(s, top, 6);
    }

    public R Invoke<R>()
    {
        nint s = Begin(out int top);
        return s == 0 ? default! : End<R>(s, top, 0);
    }

    public R Invoke<T1, R>(T1 a)
    {
        nint s = Begin(out int top);
        if (s == 0) return default!;
        Script.Push(s, a);
        return End<R>(s, top, 1);
    }

    public R Invoke<T1, T2, R>(T1 a, T2 b)
    {
        nint s = Begin(out int top);
        if (s == 0) return default!;
        Script.Push(s, a); Script.Push(s, b);
        return End<R>(s, top, 2);
    }

    public R Invoke<T1, T2, T3, R>(T1 a, T2 b, T3 c)
    {
        nint s = Begin(out int top);
        if (s == 0) return default!;
        Script.Push(s, a); Script.Push(s, b); Script.Push(s, c);
        return End<R>(s, top, 3);
    }

    public R Invoke<T1, T2, T3, T4, R>(T1 a, T2 b, T3 c, T4 d)
    {
        nint s = Begin(out int top);
        if (s == 0) return default!;
        Script.Push(s, a); Script.Push(s, b); Script.Push(s, c); Script.Push(s, d);
        return End<R>(s, top, 4);
    }

    public R Invoke<T1, T2, T3, T4, T5, R>(T1 a, T2 b, T3 c, T4 d, T5 e)
    {
        nint s = Begin(out int top);
        if (s == 0) return default!;
        Script.Push(s, a); Script.Push(s, b); Script.Push(s, c); Script.Push(s, d); Script.Push(s, e);
        return End<R>(s, top, 5);
    }

    /// <summary>Any number of arguments and results; none when the call failed.</summary>
    public object?[]? CallAll(params object?[] arguments)
    {
        nint s = Begin(out int top);
        if (s == 0) return null;
        // The arguments travel in a table: a script may leave little room on its stack.
        State.Library.BeginSpread(s);
        Interpreter.NewTable(s, arguments.Length, 0);
        for (int i = 0; i < arguments.Length; i++)
        {
            Script.Push(s, arguments[i]);
            Interpreter.RawSet(s, -2, i + 1);
        }
        Interpreter.Push(s, arguments.Length);
        if (!Run(s, top, 3, 1)) return null;
        try
        {
            Interpreter.RawGet(s, -1, 0);
            var results = new object?[(int)Interpreter.ToNumber(s, -1)];
            Interpreter.Pop(s);
            for (int i = 0; i < results.Length; i++)
            {
                Interpreter.RawGet(s, -1, i + 1);
                results[i] = Script.To<object?>(s, -1);
                Interpreter.Pop(s);
            }
            return results;
        }
        finally { State.Leave(s, top); }
    }

    /// <summary>A call whose script error is neither logged nor reported, but raised as a <see cref="LuaException"/>.</summary>
    public void CallRaising(params ReadOnlySpan<float> numbers)
    {
        nint s = Begin(out int top);
        if (s == 0) return;
        foreach (float number in numbers) Script.Push(s, number);
        if (!State.Run(s, top, numbers.Length, 0, out LuaException? error)) throw error!;
        State.Leave(s, top);
    }

    /// <summary>The stack with the function on it; 0 after the state is closed.</summary>
    private nint Begin(out int top)
    {
        if (IsAlive) return State.Prepare(Reference, out top);
        top = 0;
        ObjectDisposedException.ThrowIf(State.IsOpen, this);
        return 0;
    }

    private bool Run(nint stack, int top, int arguments, int results)
    {
        if (State.Run(stack, top, arguments, results, out LuaException? error)) return true;
        LuaState.Report(error!);
        return false;
    }

    private void End(nint stack, int top, int arguments)
    {
        if (Run(stack, top, arguments, 0)) State.Leave(stack, top);
    }

    private R End<R>(nint stack, int top, int arguments) =>
        Run(stack, top, arguments, 1) ? State.Take<R>(stack, top) : default!;
}
